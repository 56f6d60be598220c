// From a curve to a row of samples, and from the row to a curve again. In units of the work part.
#pragma once
#include "weld/kinds/bead/data.h"

namespace KYR::Weld::Bead {
inline double mm(double length) { return OPTCRV_convert_mm_to_part_units(length); }

Samples SamplesOf(tag_t curve); // without normals
// Through their points, with a corner where they have one. Null for fewer than two that are apart.
ScratchCurve FitSplineThruPoints(Samples, double tol);
// Each moved along normal × tangent. Those go that a corner or a tight bend of the curve swallows.
Samples MovedSideways(const Samples&, double by, double tol);
} // namespace KYR::Weld::Bead
