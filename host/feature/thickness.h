// How thick a plate is at one of its edges or faces: what its attributes tell, or else what is measured straight
// through its metal, whatever a weld has cut off there. 0: it has no two sides. Also which faces are these sides, and
// which its ends.
#pragma once
#include "host/geometry/objects.h"
#include "host/kernel/entity.h"

// In the units of the part that shows the plate. Of a face, near the curve, if there is one.
double PLATE_ask_thickness(tag_t edge_or_face, tag_t curve = 0);
double PLATE_measure_thickness(tag_t edge_or_face, tag_t curve = 0); // whatever the attributes tell
double PLATE_told_thickness(tag_span faces, tag_t part);             // by attributes alone, in the units of `part`

// Of these bodies, and of their part when there is one only, those that tell their thickness as it is. When that has
// changed, they tell the new one: the last is answered, or 0.
struct PLATE_teller {
    tag_t bearer, body;
};
std::vector<PLATE_teller> PLATE_ask_true_tellers(tag_span bodies);
double PLATE_tell_again(std::span<const PLATE_teller>);

double BVP_EDGE_measure_thickness(BV_ENTITY_t edge);                     // of the plate there, in metres
double BVP_BODY_measure_thickness(BV_ENTITY_t body, const Point3& near); // in metres
BV_list BVP_FACE_ask_long_edges(BV_ENTITY_t face); // that run along a narrow face; the longest first
double BVP_FACE_ask_breadth(BV_ENTITY_t face);     // 0 of a hollow ball or ring, which has no edge and is no side
BV_ENTITY_t BVP_FACE_ask_far_side(BV_ENTITY_t side, BV_ENTITY_t edge); // of the wall beside the edge
bool BVP_FACE_is_end_of_plate(BV_ENTITY_t face);                       // or of a bar, and none of its sides
