// Where along its path a body gets a profile. In metres.
#pragma once
#include "weld/base/geometry/placed_profile.h"

namespace KYR::Weld {
using Stations = std::vector<PlacedStation>;
// In the order of the path. For a loft round a closed path the last one repeats the first.
Stations ChooseStations(const PathBodyInput&, const CurveEvaluator& path, const ProfilePlacer&);
} // namespace KYR::Weld
