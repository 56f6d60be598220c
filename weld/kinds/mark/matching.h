// Which old mark goes to which new place, when a row is laid anew.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"
#include <span>
#include <vector>

namespace KYR::Weld {
struct MatchTolerances {
    double same_centre; // rows whose centres are nearer have not moved as a whole
    double hit;         // a place that is nearer to an old mark counts as that mark's
};
MatchTolerances UsualMatchTolerances(tag_t part);

// For each old place the index of a new one, or -1 when none is left. The nearest pairs come first, however far apart;
// a row that has moved as a whole is moved back before.
std::vector<int> MapFeaturesToIndices(std::span<const Point3> now, std::span<const Point3> old, const MatchTolerances&);
} // namespace KYR::Weld
