// The toes of one smooth run of the root: lines on the plates, one leg away from it.
#pragma once
#include "weld/fillet/construction.h"

namespace KYR::Weld::Fillet {
struct Beside { // one edge of the root and its toes; none where a plate is too narrow
    Rail root;
    std::array<std::optional<Rail>, 2> toe;
    BV_ENTITY_t edge;
    double at; // length of the path up to here
};
using Run = std::vector<Beside>;
std::vector<Run> lay_toes(const Task&, const Joint&, const Path&);

// Between the last edge of one run and the first of the next: cuts toes off where they cross, leads them together where
// they should meet, and answers the strand that turns about the corner where they lie apart.
std::optional<Strand> turn_corner(const Task&, const Joint&, Run& before, Run& after);
} // namespace KYR::Weld::Fillet
