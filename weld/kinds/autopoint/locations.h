// Spaces spot welds on one overlap sheet: along its centre line, or along both edges where it is wide.
#pragma once
#include "weld/kinds/autopoint/interference.h"
#include "weld/kinds/autopoint/rules.h"

namespace KYR::Weld {
// Gives the sheet its points and guides; one that is too narrow gets none. `bodies`: the two on top.
void CreateWeldLocations(OverlapSheet&, const std::array<tag_t, 2>& bodies, const PlacementRules&);
// A third sheet that ends beside a weld leaves no room for the electrode there: the weld moves straight away from it.
void KeepOffBorder(OverlapSheet&, const OverlapSheet& of_third_sheet, const PlacementRules&);
void RemovePointsTooCloseToOverlapSheetEdges(OverlapSheet&, const PlacementRules&);
} // namespace KYR::Weld
