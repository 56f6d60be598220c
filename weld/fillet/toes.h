// The toes: lines on the plates, one leg away from the root.
#pragma once
#include "weld/fillet/construction.h"

namespace KYR::Weld::Fillet {
struct Beside { // one edge of the root and its toes; none where a plate is too narrow
    Rail root;
    BV_ENTITY_t edge;
    double at; // length of the path up to here
    std::array<std::optional<Rail>, 2> toe;
    bool corner = false;          // the root bends before this edge,
    std::array<bool, 2> inside{}; // and on this plate towards the weld: the toes cut each other short
};
std::vector<Beside> lay_toes(const Task&, const Joint&, const Path&);

// Leads toes together that should meet at the corner between the edges, and answers the strand that turns about it
// where they lie apart.
std::optional<Strand> turn_corner(const Task&, const Joint&, Beside& before, Beside& after);
} // namespace KYR::Weld::Fillet
