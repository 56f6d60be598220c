// How two plates meet, and what is due between them.
#pragma once
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/plate_search.h"

namespace KYR::Weld::Needed {
std::vector<PlatePair> met_by(PlateSearch&, const Plate&, const Plate& other); // none: they don't meet
PlatePair parted(PlateSearch&, const Plate&, const Plate& other, double gap);
bool ends_short(PlateSearch&, const Plate&, const Plate& other, const BV_range_r& gap);
// The edge of a plate between two others has a seam along either border, and each groove takes half of it.
void ShareNarrowSides(std::vector<PlatePair>&, const std::vector<Plate>&);
} // namespace KYR::Weld::Needed
