// Numbers and objects as a script hands them to a command. Each check raises 670156 and says what is wrong.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"
#include <functional>

namespace KYR::Given {
double number(double);
Point3 point(const Point3&);
Vector3 vector(const Vector3&);
Vector3 direction(const Vector3&);                // with unit length
Matrix3 axes(const Vector3& x, const Vector3& y); // x stays; y is turned in their plane until it stands square on it
Matrix3 axes(const Matrix3&);                     // likewise, by its Z and then its Y
Matrix4 placement(const Point3& origin, const Vector3& x, const Vector3& y); // takes the absolute system there

// Runs `make` with the part as the work part. When it raises, nothing was made.
tag_t make_in(tag_t part, const std::function<tag_t()>& make);
} // namespace KYR::Given
