// Which corners between two plates are open, and what is due in each. This is told from the solids alone.
#pragma once
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/walk.h"

namespace KYR::Weld::Needed {
struct Judged {               // what all corners tell together
    int standing = -1;        // the plate that stands or lies on the other; -1: neither
    bool has_outside = false; // that has corners, open or welded, not only within the holes of its foot
    Corner bevelled{};        // the sides of plates in line that touch with a nose between their bevels only
};
Judged TellCorners(PlatePair&, PlateSearch&, const Plates&, Border&);
// That decided in each run, where that is asked for.
std::vector<std::string> RulesOf(const Border&, const Plates&, double to_kernel);
} // namespace KYR::Weld::Needed
