// Patches for the openings of a sheet: new sheets that fit into a stretch of its border. In metres.
//
// A rim that does not close is a notch; the patch ends at a mouth from one end of the rim to the other. Faces of a
// patch carry the attributes of the faces that they continue. The sheet stays as it is: sewing is left to the caller.
#pragma once
#include "host/kernel/entity.h"

struct RimPiece {
    BV_ENTITY_t edge; // of the border
    double from, to;  // parameters on it, in the order of walking
};
using Rim = std::vector<RimPiece>;

// The faces around the opening go on over it, and so do the edges between them: as if it had never been cut. None when
// their surfaces do not reach that far, or do not meet.
BV_list ContinueFacesOver(const Rim&, double tol);
// One face spanned within the rim. Its mouth leaves the sheet smoothly at both ends, and is straight on a flat one.
// Null when there is none.
BV_ENTITY_t SpanFaceOver(const Rim&, double tol);
