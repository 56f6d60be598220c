// Spaces spot welds on one overlap sheet: along its centre line, or along both edges where it is wide.
#pragma once
#include "weld/kinds/autopoint/interference.h"
#include "weld/kinds/autopoint/neighbours.h"

namespace KYR::Weld {
// Gives the sheet its points and guides; one that is too narrow gets none. `bodies`: the two on top.
void CreateWeldLocations(OverlapSheet&, const std::array<tag_t, 2>& bodies, const PlacementRules&,
                         const Neighbours* = nullptr);
void RemovePointsTooCloseToOverlapSheetEdges(OverlapSheet&, const PlacementRules&);
} // namespace KYR::Weld
