// Which of many bodies touch, or nearly do.
#pragma once
#include "host/geometry/objects.h"
#include <array>

// A data set names the bodies to be compared, and keeps the pairs that were found as objects of its own. Neither is
// ever written to a file.
tag_t CLEAR_create_dataset(tag_t part, const std::string& name);
void CLEAR_delete_dataset(tag_t);
void CLEAR_set_default_clear_zone(tag_t, double gap); // in units of the part; bodies no farther apart interfere
void CLEAR_set_obj_list(tag_t, tag_span bodies);      // or occurrences of bodies
void CLEAR_set_unit_set(tag_t, tag_span bodies_or_components); // what lies in it is not compared with each other
void CLEAR_do_clearance_analysis(tag_t);
std::vector<tag_t> CLEAR_ask_interferences(tag_t); // in the order of the bodies
std::pair<tag_t, tag_t> CLEAR_ask_interf_pair(tag_t interference);

// Where two bodies face each other within the gap, 5 mm apart; in metres.
struct ContactPair {
    Point3 on_first, on_second;
    std::array<int, 2> faces; // as the bodies list them
};
std::vector<ContactPair> FACET_ask_objects_interfere_obb(tag_t body_a, tag_t body_b, double gap);
