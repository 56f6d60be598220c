// Where plates touch each other and a weld would have room: the border of their contact, as far as it lies open.
#pragma once
#include "host/geometry/objects.h"

struct OpenRim { // a stretch of an edge that lies against another plate
    tag_t edge;
    double from, to;   // lengths along the edge
    tag_t side, other; // the faces of its own plate and of the other one between which it is open
    double angle;      // between these, in DEGREES
};
struct RimSizes {
    double reach; // how far round an edge to look
    double gap;   // plates that lie less than that apart touch
    double least; // shorter stretches are left out
};
std::vector<OpenRim> PLATE_ask_open_rims(tag_span edges, tag_span plates, tag_span welds,
                                         const RimSizes&); // welds fill them
