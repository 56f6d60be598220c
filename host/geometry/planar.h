// Whether several curves lie in one plane.
#pragma once
#include "host/geometry/curve.h"

std::vector<Point3> CMP_sample_curves(std::span<const CurveEvaluator>); // enough to tell their form
// Nothing when they leave every plane by more than `tol`, or lie in one line.
std::optional<Vector3> CMP_find_planar_normal(std::span<const CurveEvaluator>, double tol);
