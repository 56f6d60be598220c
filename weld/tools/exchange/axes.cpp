// Completes given axes: Z keeps its direction, then X, then Y.
#include "weld/tools/exchange/axes.h"

namespace KYR::Weld::Exchange {
// Puts default axes in for those not given, brings all to unit length, and builds a square system
// from the result unless Z is parallel to X or Y; then one given axis alone decides.
static Matrix3 filled(const GivenAxes& given) {
    const Matrix3 own;
    Matrix3 m{given.x.value_or(own.x), given.y.value_or(own.y), given.z.value_or(own.z)};
    for (Vector3* axis : {&m.x, &m.y, &m.z}) VEC3_unitize(*axis);
    // Without this, a default X that lies along the given Z would count as parallel.
    if (given.z && given.y && !given.x) m.x = cross(m.y, m.z);
    if (given.z && given.x && !given.y) m.y = cross(m.z, m.x);
    return m;
}

bool GivenAxes::AreParallel() const {
    const Matrix3 m = filled(*this);
    return length(cross(m.z, m.x)) <= 1e-10 || length(cross(m.z, m.y)) <= 1e-10;
}

Matrix3 GivenAxes::Completed() const {
    const Matrix3 m = filled(*this);
    // When X and Y are both given with Z, X wins and Y is made from Z and X.
    if (!AreParallel()) return MTX3_init_y_z(y && !x ? m.y : cross(m.z, m.x), m.z);
    if (z) return MTX3_init_z(m.z);
    if (x) return MTX3_init_y_z(VEC3_ask_perpendicular(m.x), cross(m.x, VEC3_ask_perpendicular(m.x)));
    return MTX3_init_y_z(m.y, cross(VEC3_ask_perpendicular(m.y), m.y));
}
} // namespace KYR::Weld::Exchange
