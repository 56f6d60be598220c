// Curves through points and out of other curves, in metres. For the sources of this folder only.
#pragma once
#include "host/geometry/make_curve.h"
#include "host/geometry/shapes.h"

// A line, an arc or a circle when the points lie on one within `tol`, else a spline through them. A closed run repeats
// its first point at the end. No curve for fewer than two different points.
std::optional<BoundedCurve> fit_curve(std::span<const gp_Pnt>, double tol);
// Through all points, smoothly; without the first one repeated when it is closed.
std::optional<BoundedCurve> interpolate(std::span<const gp_Pnt>, std::span<const Slope>, bool closed);

BoundedCurve line_between(const gp_Pnt&, const gp_Pnt&);
// One curve along the chain; a line or an arc when all members lie on one.
BoundedCurve join_curves(const std::vector<BoundedCurve>&, const ChainOrder&, double tol);
// From one parameter to the other, in this sense; across the start of a closed curve when `to` is not beyond `from`.
std::optional<BoundedCurve> stretch(const BoundedCurve&, double from, double to, double tol);
