// The outline of a weld across the joint.
#pragma once
#include "weld/base/geometry/contour.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld {
// The middle of an arc from toe to toe that lies `height` beyond the straight line, away from the root when it is
// convex. Raises 3630016 when there is no such arc.
Point3 CrestOf(Contour, double height, const Point3& toe1, const Point3& toe2, const Point3& root);
// Of an arc between these toes: a deeper one would dip into the plates beside them.
double DeepestHollow(const Point3& toe1, const Point3& toe2, const Point3& root);
// No deeper than that.
Owned ContourCurve(Contour, double height, const Point3& toe1, const Point3& toe2, const Point3& root); // or a line
Owned ArcThrough(const Point3& start, const Point3& between, const Point3& end); // a line where these lie in one
constexpr bool IsStraight(Contour c) { return c == Contour::none || c == Contour::flush; }
} // namespace KYR::Weld
