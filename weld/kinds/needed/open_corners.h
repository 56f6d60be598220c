// Which corners between two plates are open, and what is due in each. This is told from the solids alone.
#pragma once
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/plate_search.h"

namespace KYR::Weld::Needed {
struct OpenCorners {
    std::vector<Corner> open{};
    int standing = -1;        // the plate that stands or lies on the other; -1: neither
    bool has_outside = false; // that has corners, open or welded, not only within the holes of its foot
    FILLWELD_joint type = FILLWELD_joint::corner;
    std::vector<std::string> rules{}; // of each run, under --check 2
    Corner bevelled{};                // the sides of plates in line that touch with a nose between their bevels only
};
struct Standing { // of two plates that touch the one that rests on the other, if there is more of it than a scrap
    int plate;
    bool is_upright; // on its end, and doesn't lie there
};
struct Butted { // end to end, as for a groove weld
    bool are_in_line = false;
    tag_list ends{}; // where that is a joint
};
OpenCorners CornersBetween(PlateSearch&, const Plates&, const Standing&, const Butted&);
} // namespace KYR::Weld::Needed
