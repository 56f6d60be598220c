// The two sides of a weld as its set tells them: the edges and faces of the parts that it was built between.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"

using WELD_sides = std::array<tag_list, 2>;

struct WELD_sweep_s {              // of a named groove or edge weld
    std::array<tag_t, 3> guides{}; // 0: none
    std::vector<FEATURE_RECORD*> members;
    WELD_sides edges; // where its guides are trimmed edges,
    WELD_sides faces; // where they are intersections
    tag_t body = 0;
};
WELD_sweep_s WELD__grv_edg_edit_get_data(FEATURE_RECORD& weld_set);

// Of a named fillet weld: the sources of the linked faces whose intersection it follows.
WELD_sides WELD__ask_sel_faces_from_feature(FEATURE_RECORD& weld_set);

std::array<tag_t, 2> WELD__get_sewn_sheets(FEATURE_RECORD& tape_set); // between which it measures; 0: none
WELD_sides WELD__get_tape_faces(FEATURE_RECORD& tape_set);            // the sources of those sheets

struct WELD_groove_faces {
    WELD_sides faces; // of all its groove welds, each once
    tag_t body = 0;   // of its first member
};
WELD_groove_faces WELD_new_grv_ask_faces(FEATURE_RECORD& weld_set);
