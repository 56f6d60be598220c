// What other commands ask of the advisor: links for the faces that a weld point takes, and where all weld points are.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

struct WELD_ADV_linked_face {
    FEATURE_RECORD* feature = nullptr;
    tag_t face = 0;
    bool is_new = false;
};
// A face of the weld's part, on the construction layer, that follows a face of another component. A sound link of the
// same face in the weld's own set is used again. Nothing for a 0.
WELD_ADV_linked_face WELD_ADV_link_face_to_work_part(tag_t source_face, tag_t weld);
// The links come before the weld and all of its set, and join the set.
void WELD_ADV_reorder_linked_faces(FEATURE_RECORD& weld, std::span<FEATURE_RECORD* const> links);

struct WELD_ADV_weld_point {
    tag_t point;
    Point3 centre; // in its own part
};
std::vector<WELD_ADV_weld_point> WELD_ADV_ask_assembly_weld_points(); // point marks too
