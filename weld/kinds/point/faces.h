// The faces of the sheets that a discrete weld joins, sheet by sheet, as the assembly shows them.
#pragma once
#include "weld/base/sheet/face_sets.h"

struct WELD_face_sets {
    std::vector<tag_list> faces{}; // of a sheet without faces its curves; 0: the source of a linked face is gone
    bool all_valid = false;        // there are sets, and each linked face led to its source
    tag_t body = 0;                // that stands for the weld, where there is one
};

enum class WELD_linked_faces { to_sources, to_source_parts, stay };
WELD_face_sets WELD_SPOT_ask_face_set_info(const WELDPT_face_set_info_s&,
                                           WELD_linked_faces = WELD_linked_faces::to_sources);
// Of the weld point behind a feature, point or body.
WELD_face_sets WELD_get_new_spot_weld_faces(tag_t weld_point, WELD_linked_faces = WELD_linked_faces::to_sources);
// Of points that only name their faces, in attributes of the points that they follow; those of all of them merged. The
// body is that of the overlap.
WELD_face_sets WELD_get_spot_weld_faces_from_attributes(tag_span points);

// Of a weld set: those of its first point; of a named one what its points or its measured sheets tell.
// Empty for what is no feature; raises 875004 for one that is no set.
WELD_face_sets WELD__ask_weld_faces(tag_t weld);
