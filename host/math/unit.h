// Directions as values: VEC3_unitize changes the vector that it is given.
#pragma once
#include "host/math/math.h"

namespace KYR::Math {
inline Vector3 unit(Vector3 v, double tol = 1e-10) { // one no longer than `tol` stays as it is
    VEC3_unitize(v, tol);
    return v;
}
inline Vector3 square_to(const Vector3& axis, const Vector3& v) { return unit(v - axis * dot(v, axis), 1e-14); }
} // namespace KYR::Math
