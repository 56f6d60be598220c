// Beside the end of a profile, or of a plate that is cut away below, a flared groove keeps to one level. In metres.
#pragma once
#include "weld/kinds/groove/bottom_line.h"

namespace KYR::Weld::Groove {
// Part of a straight joint in which both flanks are as high as the groove is deep, from one level on.
struct LevelStretch {
    Station within;
    std::array<Point3, 2> toe;
    std::array<Vector3, 2> way; // of each flank's border along the joint, from which it may turn away by a hair
    double from = 0, to = 0;    // along it, seen from there
    std::array<Point3, 2> places(const std::array<Point3, 2>& on, double along) const {
        return {on[0] + way[0] * along, on[1] + way[1] * along};
    }
    double length() const { return to - from; }
    Station at(double share) const { // up to its toes
        const double along = std::lerp(from, to, share);
        return {{places(toe, along), within.above.normal},
                {places(within.bottom.on, along), within.bottom.normal},
                within.along};
    }
};

// The border of a flank is no straight line along the joint.
bool HasToBeLevel(const std::deque<Station>& line);
// As long as both flanks have room for the groove; none where it is too deep for them.
std::optional<LevelStretch> LongestLevel(const Flanks&, std::deque<Station> line, double depth);
// The depth that fits, of those below this one. Beside the end of a tube that is its wall, which reaches higher in the
// roundings.
double DeepestAlong(const Flanks&, const std::deque<Station>& line, double depth, bool one_sided);
} // namespace KYR::Weld::Groove
