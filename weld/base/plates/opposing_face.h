// The other side of a sheet, across from a place on it.
#pragma once
#include "host/geometry/faces.h"

// Where the line through the point meets the bodies nearest to it, other than on that face; nothing unless it meets
// them twice. The point and the direction are those of the work part; the hit is as the assembly shows it.
std::optional<RayHit> WELD_ADV_FindOpposingFace(const Point3&, tag_t face, const Vector3& direction, tag_span bodies);
