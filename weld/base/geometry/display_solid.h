// The small solids that show where a weld point, a point mark or a datum is.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld {
enum class SolidShape { none, sphere, cylinder, cone, prism };
// In units of the feature's part. It reaches from `below` under the point to `above` over it; a cone has its tip
// below, and a sphere only its radius. All faces get the feature's label 100. Null for no shape.
BV_ENTITY_t CreateDisplaySolid(const FEATURE_RECORD&, SolidShape, const Point3&, Vector3 axis, double radius,
                               double above = 0, double below = 0, int sides = 0);
inline constexpr int display_solid_label = 100;
} // namespace KYR::Weld
