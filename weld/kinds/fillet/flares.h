// Where a rounded profile lies along another plate, or bears one as wide as itself, its roundings leave flares. They
// take groove welds.
#pragma once
#include "weld/kinds/fillet/hollows.h"
#include "weld/kinds/fillet/plate_pairs.h"
#include "weld/kinds/fillet/plate_sides.h"

namespace KYR::Weld::Fillet {
std::vector<Corner> FlaresBeside(const Plate&, const Plate& other, const Neighbours& beside, const Fit&, Torch&);
} // namespace KYR::Weld::Fillet
