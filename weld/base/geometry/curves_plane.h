// The plane that fits some curves or edges best.
// They need not lie in it: the outline of a gently curved face has a plane, too.
#pragma once
#include "host/geometry/objects.h"
#include "host/kernel/entity.h"

namespace KYR::Weld {
// The unit normal of the plane in which the curves lie; nothing when they all lie in one line.
std::optional<Vector3> ComputeCurvesPlane(tag_span curves);
std::optional<Vector3> ComputeCurvesPlane(BV_span curves);
} // namespace KYR::Weld
