// The sheets that a weld point or a weld sheet joins: for each one its faces and curves, and the links that brought
// them into the part.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

struct WELDPT_face_set_s {                   // one sheet
    std::vector<FEATURE_RECORD*> features{}; // links, when it lies in another component
    tag_list faces{}, curves{};              // of the part itself: those that the links have made
    bool empty() const { return features.empty() && faces.empty() && curves.empty(); }
    bool operator==(const WELDPT_face_set_s&) const = default;
};
struct WELDPT_face_set_info_s {
    std::vector<WELDPT_face_set_s> face_sets{};
    tag_list AllFaces() const; // set after set
    bool operator==(const WELDPT_face_set_info_s&) const = default;
};
WELDPT_face_set_info_s WELDPT_copy_face_set_info_t(WELDPT_face_set_info_s); // without sets that have no face or curve

// ---- in the items 0 to 5 of a feature: how many features each set has, and they; the same for faces and curves

// What was deleted since is left out; its set stays, if need be empty.
WELDPT_face_set_info_s WELDPT_read_item_facesets(const KYR::DieDesItems&);
void WELDPT_write_item_facesets(KYR::DieDesItems&, const WELDPT_face_set_info_s&);
void WELDPT_clear_facesets(KYR::DieDesItems& items);

// ---- from what was picked

// Curves, datums and faces among the objects, links among the features; the rest is left out. Raises 690034 for an
// occurrence: it has to be linked first.
WELDPT_face_set_s WELDPT_classify_face_set_objects(tag_span objects, tag_span features = {});
bool WELDPT_is_face_set_curve(tag_t);
// The faces as the work part has them: each of another component gets a linked face.
WELDPT_face_set_s WELDPT_link_faces_to_work_part(tag_span faces);
