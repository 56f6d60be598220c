// Whether two bodies touch. For the sources of this folder only.
#pragma once
#include "host/geometry/clearance.h"
#include "host/kernel/closest.h"

struct PlacedBody { // in its own frame: all copies and occurrences of a body share its triangles
    const KYR::Kernel::Pieces* body;
    gp_Trsf place;
};
PlacedBody placed_body(tag_t body); // in metres, as the assembly shows it

using KYR::Kernel::Placement;

// No farther apart than the gap; or one in the other.
bool are_touching(const PlacedBody&, const PlacedBody&, double gap);
