// How two plates meet, and what is due between them.
#pragma once
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/plate_search.h"

namespace KYR::Weld::Needed {
std::vector<PlatePair> met_by(PlateSearch&, const Plate&, const Plate& other); // none: they don't meet
PlatePair parted(PlateSearch&, const Plate&, const Plate& other, double gap);
bool ends_short(PlateSearch&, const Plate&, const Plate& other, const BV_range_r& gap);
} // namespace KYR::Weld::Needed
