// The sheets that close a weld: its own face between the toes, and its ends.
#pragma once
#include "weld/kinds/fillet/construction.h"

namespace KYR::Weld::Fillet {
// One sheet for each strand. Raises 3630016 when the contour would cut into a plate, 3630007 when even a flat one
// would.
std::vector<Owned> weld_sheets(const Task&, const Joint&, const Course&);

enum class Side { start, end };
struct End {
    OwnedList on_plates; // where it cuts them: from the root to either toe
    Owned sheet;
};
End close_end(const Task&, const Joint&, const Section&, Side);
} // namespace KYR::Weld::Fillet
