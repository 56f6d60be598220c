// How thick plates are, straight through them, whatever a weld has cut off their edges. In the units of the part that
// shows them; 0 where they have no two sides.
#pragma once
#include "host/system/tag.h"

double PLATE_ask_thickness(tag_t edge);                    // at one of its edges
double PLATE_ask_thickness_below(tag_t side, tag_t curve); // of a flat side below the curve; else in its middle
double PLATE_ask_thickness_over(tag_t foot);               // of the plate that stands on this narrow face of its own
