// What annotation, inspection and manufacturing ask of a set of spot or seam welds: where each point meets each sheet.
// Objects and places are as the displayed assembly shows them.
#pragma once
#include "weld/kinds/point/faces.h"

struct QD_WELD_spot_face_s {
    tag_t face = 0; // 0: the line through the point misses this sheet
    Point3 position{};
    Vector3 normal{};
};
struct QD_WELD_spot_info_s {
    tag_t point;
    // One for each face set. The first: its nearest face, with the point itself; the others: where the normal of that
    // one meets their sheet.
    std::vector<QD_WELD_spot_face_s> faces;
};
std::vector<QD_WELD_spot_info_s> WELD_ask_spot_face_data(tag_t weld);

struct QD_WELD_spot_face_data_s : QD_WELD_spot_face_s {
    std::string face_handle{}; // of what a linked face comes from, which is told in place of the face
};
struct QD_WELD_spot_data_s {
    tag_t point;
    std::vector<QD_WELD_spot_face_data_s> faces;
};
std::vector<QD_WELD_spot_data_s> WELD_ask_spot_face_info(tag_t weld);

struct WELD_weld_info {
    tag_list bodies; // of weld points: the points
    WELD_face_sets sheets;
};
WELD_weld_info WELD_ask_spot_weld_info(tag_t weld);
WELD_weld_info WELD_ask_seam_weld_info(tag_t weld); // the same
