// The outline of a weld across the joint.
#pragma once
#include "weld/base/geometry/contour.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld {
// From toe to toe, as a new kernel curve: straight, or an arc whose middle lies `height` beyond the straight line, away
// from the root when it is convex. Raises 3630016 when there is no such arc.
Owned ContourCurve(Contour, double height, const Point3& toe1, const Point3& toe2, const Point3& root);
constexpr bool IsStraight(Contour c) { return c == Contour::none || c == Contour::flush; }
} // namespace KYR::Weld
