// The faces of the sheets that a set of discrete welds joins, sheet by sheet, as the assembly shows them.
#pragma once
#include "host/geometry/objects.h"

struct WELD_face_sets {
    std::vector<tag_list> faces{}; // of a sheet without faces its curves; 0: the source of a linked face is gone
    bool all_valid = false;        // there are sets, and each linked face led to its source
    tag_t body = 0;                // that stands for the weld, where there is one
};

// Of points that only name their faces, in attributes of the points that they follow; those of all of them merged. The
// body is that of the overlap.
WELD_face_sets WELD_get_spot_weld_faces_from_attributes(tag_span points);

// Of a weld set: those of its first point; of a named one what its points or its measured sheets tell.
// Empty for what is no feature; raises 875004 for one that is no set.
WELD_face_sets WELD__ask_weld_faces(tag_t weld);
