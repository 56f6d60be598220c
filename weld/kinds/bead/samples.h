// From a curve to a row of samples, and from the row to a curve again. In units of the bead's part.
#pragma once
#include "weld/kinds/bead/data.h"

namespace KYR::Weld::Bead {
Samples SamplesOf(tag_t curve); // without normals
// Through their points, with a corner where they have one. Null for fewer than two that are apart.
ScratchCurve FitSplineThruPoints(Samples, const Record&);
// Each moved along normal × tangent. Those go that a corner or a tight bend of the curve swallows.
Samples MovedSideways(const Samples&, double by, const Record&);
} // namespace KYR::Weld::Bead
