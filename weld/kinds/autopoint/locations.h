// Spaces spot welds on one overlap sheet: along its centre line, or along both edges where it is wide.
#pragma once
#include "weld/kinds/autopoint/neighbours.h"

namespace KYR::Weld {
// Gives a sheet of the region its points and guides, or more points; one that is too narrow gets none.
void CreateWeldLocations(OverlapSheet&, const ClearanceBrowserInterference&, const PlacementRules&,
                         const Neighbours* = nullptr);
bool LiesOn(const OverlapSheet&, const Point3& place, double reach); // in metres
void RemovePointsTooCloseToOverlapSheetEdges(OverlapSheet&, const PlacementRules&);
} // namespace KYR::Weld
