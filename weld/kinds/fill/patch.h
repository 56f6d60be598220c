// The surface that a fill lies on: what its outline cuts out of the placement faces. In metres.
#pragma once
#include "host/geometry/faces.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/fill/record.h"

namespace KYR::Weld::Layer {
struct Fence { // a solid prism of the outline, from below all faces to above them
    Owned outline, prism;
    FillFrame frame;
    double height, tol;
    double steeper = 0; // DEGREES by which ramps stand up from their usual lean
};
Fence FenceOf(Owned outline, const FillFrame&, double height, double tol);
OwnedList TrimBodyToSheet(BV_ENTITY_t sheet, const Fence&); // copies of what lies within, each of one piece
// What lies within the fence, without pieces on other ribs or folds of the panel: those hold nothing of the picked
// faces, but only of their smooth neighbours. When no piece holds any, all stay.
OwnedList PatchOfSheet(BV_ENTITY_t sheet, BV_span picked, const Fence&);

// One surface over sheets that lie on each other, as seen from above: a ramp leads from each free edge down to the
// sheet below it. Holes count as free edges where one of the points lies on their border. Raises 3630108.
OwnedList BlendPlacementPieces(BV_span sheets, BV_span picked, std::span<const Point3> on_holes, const Fence&);

// Ramps from those free edges of a sheet that lie above another one; they reach below that.
OwnedList RampsOf(BV_span free_edges, BV_span others, const Fence&);

std::vector<PointNormal> PlacesOver(BV_ENTITY_t face, int n); // n by n on its surface; some may lie beside the face

struct Span {
    double low = 1e300, high = -1e300;
};
Span SpanAlong(BV_span bodies, const Vector3& direction); // of their boxes
} // namespace KYR::Weld::Layer
