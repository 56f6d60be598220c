// Whether a part or component holds welds, found out without loading or building any of them.
#pragma once
#include "host/system/tag.h"

// A part with weld preferences, or one of a design feature.
bool WELD_are_there_welds_in_part(tag_t part_or_occurrence);

struct WeldSearch {
    bool found = false;
    bool limit_reached = false; // `found` is a guess then: nobody looked further
};
// Looks for bodies and points that carry the type of a weld, a datum or a measurement.
WeldSearch Weld_HasWeldObjects(tag_t part_or_occurrence, int limit);
