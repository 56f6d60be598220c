// The row of a flange on which other sheets lie, too.
#pragma once
#include "weld/kinds/autopoint/clearance.h"

namespace KYR::Weld {
// The stations of a row that keeps off their borders, and goes on from the welds through them. Where nothing is in its
// way it stays `even`, in which welds are `spacing` apart. Where those of other flanges are too near everywhere, one
// weld goes as far from them as it can.
std::vector<double> RowBeside(const Line&, int side, const std::vector<double>& even, double spacing, const Neighbours&,
                              const Clearance&, const PlacementRules&);
// Beside the border of another sheet a weld may leave the middle, not below that sheet.
std::optional<Line::Place> PlaceBeside(const Line&, int side, double station, const Neighbours&, const Clearance&,
                                       const PlacementRules&);
} // namespace KYR::Weld
