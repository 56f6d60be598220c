// Curves that lie in a row with gaps between them, such as an edge that a notch has parted, become one.
#pragma once
#include "host/math/math.h"
#include "weld/base/geometry/owned.h"
#include <functional>

namespace KYR::Weld {
// Straight lines lead over the gaps, from the longest curve to the end that is nearest each time. None where one of
// them would lead where it may not.
using MayBridge = std::function<bool(const Point3& from, const Point3& to)>;
ScratchCurve BridgedCurve(ScratchCurves, double tol, const MayBridge& = {});
} // namespace KYR::Weld
