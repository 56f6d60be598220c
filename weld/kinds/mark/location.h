// Where a mark lies and how it is turned. The preview of a builder and the update of a feature both ask here, so that
// they agree.
#pragma once
#include "weld/kinds/mark/element.h"

namespace KYR::Weld {
// Where the source lies and how it is turned, mirrored or translated. A mirror keeps Y and Z, so X changes its side.
std::optional<PointAndFrame> ImageOf(const SourceMark&, const Matrix4& change);
constexpr double MirroredAngle(double angle) { return (angle >= 0 ? 180 : -180) - angle; }

MarkProjection PrincipalAxisOf(const Vector3& normal); // x, y or z; of two that are equally near the later
// Brought onto the faces; one that lies on them stays. Nothing when it misses them.
std::optional<Point3> ProjectedLocation(const Point3&, MarkProjection, tag_span faces, double tolerance);

Matrix3 FinishedAxes(const Matrix3& input, double angle, bool reverse);
// A new curve of the work part; 0 when the definition is no curve. That lies about the origin of its part.
tag_t PlacedSymbol(tag_t definition, const Point3&, const Matrix3& axes);
} // namespace KYR::Weld
