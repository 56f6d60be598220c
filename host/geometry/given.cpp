// Checks what scripts give.
#include "host/geometry/given.h"
#include "host/om/undo.h"
#include "host/part/in_part.h"

namespace KYR::Given {
double number(double v) {
    if (!std::isfinite(v)) ERROR_raise(Fault::wrong_argument, "A number is not finite");
    return v;
}
Point3 point(const Point3& p) { return Point3{} + vector(p - Point3{}); }
Vector3 vector(const Vector3& v) {
    number(dot(v, v));
    return v;
}
Vector3 direction(const Vector3& v) {
    Vector3 unit = vector(v);
    if (VEC3_unitize(unit) <= 1e-10) ERROR_raise(Fault::wrong_argument, "A direction needs a length");
    return unit;
}
Matrix3 axes(const Vector3& x_given, const Vector3& y) {
    const Vector3 x = direction(x_given);
    Vector3 z = cross(x, direction(y));
    if (VEC3_unitize(z) < 1e-9) ERROR_raise(Fault::wrong_argument, "The X and the Y axis are parallel");
    return {x, cross(z, x), z};
}
Matrix3 axes(const Matrix3& m) {
    if (!(length(cross(m.y, m.z)) > 1e-10)) ERROR_raise(Fault::wrong_argument, "The Y and the Z axis are parallel");
    return MTX3_init_y_z(m.y, m.z);
}
Matrix4 placement(const Point3& origin, const Vector3& x, const Vector3& y) {
    const Matrix3 m = axes(x, y);
    return MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, point(origin), m.x, m.y);
}

tag_t make_in(tag_t part, const std::function<tag_t()>& make) {
    PART_ask(part);
    const InPartOf own(part);
    UNDO_scope undo("Create");
    const tag_t made = make();
    undo.keep();
    return made;
}
} // namespace KYR::Given
