// Which corners between two plates are open for a fillet.
#pragma once
#include "weld/kinds/fillet/feet.h"
#include "weld/kinds/fillet/plate_pairs.h"

namespace KYR::Weld::Fillet {
struct Around {                       // two plates, where they meet
    Neighbours beside;                // what fills or blocks the corners
    std::vector<Neighbour> grooves{}; // the groove welds between the two
};
struct OpenCorners {
    std::vector<Corner> corners{}, lands{}; // lands: behind those of grooves
    bool is_at_border = false;              // an upright plate has the other one on one side only
};
OpenCorners corners_round(const Standing&, const Around&, const Fit&);
// Where edges of both run along each other, flat sides may meet in an inner corner: in that of a mitre, or where two
// bars touch beside the post that both stand on.
std::vector<Corner> corners_along_edges(const Plate&, const Plate& other, const Around&, const Fit&);
// The straight end of a lug touches a pipe along a line, and its sides rise a little beside that.
std::vector<Corner> corners_on_rounds(const Plate&, const Plate& other, const Around&, const Fit&);
// Where a rounded profile lies along the other plate, or bears one as wide as itself, its roundings leave flares. They
// take groove welds.
std::vector<Corner> flares_beside(const Plate&, const Plate& other, const Around&, const Fit&);
} // namespace KYR::Weld::Fillet
