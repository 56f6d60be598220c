// Where a rounded profile lies along another plate, or bears one as wide as itself, its roundings leave flares. They
// take groove welds.
#pragma once
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/plate_search.h"

namespace KYR::Weld::Needed {
std::vector<Corner> FlaresBeside(PlateSearch&, const Plates&);
// Along which a round bar touches a plate or another bar, as both legs of an angle. There is a flare on either side;
// the wall tells how deep both are where they are a leg wide, or the bar is round. None where more corners are open
// than those at its ends, or beside it at the edge of the plate. Leaves those that no groove closes.
std::vector<Corner> LinesOfBar(const Plates&, std::vector<Corner>& corners, const Fit&);
} // namespace KYR::Weld::Needed
