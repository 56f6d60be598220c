// The axes of a mark: Z is the normal of the face that it lies on. All in the space of the work part.
#pragma once
#include "host/geometry/join.h"

namespace KYR::Weld {
std::optional<Join::RangeHit> NearestFace(const Point3&, tag_span faces); // those of components too
// Y as near to the hint as can be. Without one, or with one along the normal, the axes nearest to those of the part.
Matrix3 FrameFromNormal(const Vector3& normal, std::optional<Vector3> y_hint);
std::optional<Vector3> DirectionOf(tag_t direction); // nothing for 0
Matrix3 TurnedAboutZ(const Matrix3&, double angle);  // DEGREES
inline Matrix3 TurnedOver(const Matrix3& m) { return {m.x, -m.y, -m.z}; }

struct AxesOnFace {
    Matrix3 axes;
    tag_t face;
};
// For a smart point on a face or an edge, also a linked one. For any other the nearest face of the displayed assembly
// counts, if that is asked for.
std::optional<AxesOnFace> GetWeldPointMatrixForExistingPoint(tag_t point, tag_t y_direction, bool search_assembly);
} // namespace KYR::Weld
