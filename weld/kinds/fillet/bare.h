// What is left open between plates that touch. This is told from the solids alone, whatever the search for joints takes
// them for, so that no corner falls through its rules.
#pragma once
#include "weld/kinds/fillet/plate_pairs.h"

namespace KYR::Weld::Fillet {
struct BareCorner {
    tag_t plate = 0, other = 0;
    Corner faces{}; // of the one and of the other
    Place place{};
    bool is_in_hole = false; // of one of them, such as a bolt hole
    // Nobody welds there unasked: on a narrow side, as below a wall that stands over the border of a plate, or along
    // the inside of a tube.
    bool is_awkward = false;
    std::string fault{}; // the kernel could not judge the two plates, and nothing else is known
};
// Where a fillet of that leg would lie: not at the thin ends of plates, nor within tubes. What lies farther apart than
// the leg bridges doesn't touch.
std::vector<BareCorner> FindBareCorners(const tag_list& plates, double leg);
} // namespace KYR::Weld::Fillet
