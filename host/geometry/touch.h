// Whether two bodies touch. For the sources of this folder only.
#pragma once
#include "host/geometry/clearance.h"
#include "host/kernel/closest.h"
#include <unordered_map>

// Bodies that are copies of each other share one shape, wherever they are. Each is kept in its own frame, with the
// triangles that are made when somebody first asks for them.
struct FacetCache::Bodies {
    std::unordered_map<const void*, KYR::Kernel::Pieces> by_shape;
};

struct PlacedBody {
    const KYR::Kernel::Pieces* body;
    gp_Trsf place;
};
PlacedBody placed_body(tag_t body, FacetCache&); // in metres, as the assembly shows it

using KYR::Kernel::Placement;

// No farther apart than the gap; or one in the other.
bool are_touching(const PlacedBody&, const PlacedBody&, double gap);
