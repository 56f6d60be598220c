// A coordinate system from those of its axes that another program has given.
#pragma once
#include "host/math/math.h"
#include <optional>

namespace KYR::Weld::Exchange {
struct GivenAxes { // none of them is without length
    std::optional<Vector3> x, y, z;

    bool AreEnough() const { return z && (x || y); }
    bool AreParallel() const;  // Z and another one, the part's own standing in for those that are missing
    Matrix3 Completed() const; // square and of unit length; from one axis alone when they are parallel
};
} // namespace KYR::Weld::Exchange
