// The small solids that show where a weld point, a point mark or a datum is.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld {
enum class SolidShape { none, sphere, cylinder, cone, prism };
struct PointSolid { // in units of the feature's part
    SolidShape shape;
    double radius;
    double above = 0, below = 0; // how far it reaches over and under the point; a cone has its tip below
    int sides = 0;               // of a prism
};
// All faces get the feature's label 100. Null for no shape.
BV_ENTITY_t CreateDisplaySolid(const FEATURE_RECORD&, const PointSolid&, const Point3&, const Vector3& direction);
inline constexpr int display_solid_label = 100;
} // namespace KYR::Weld
