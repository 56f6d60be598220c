// Spheres, cylinders, cones and prisms round a point.
#include "weld/base/geometry/display_solid.h"
#include "host/feature/bref.h"
#include "host/kernel/modify.h"
#include "host/math/unit.h"
#include "host/part/part.h"

namespace KYR::Weld {
BV_ENTITY_t CreateDisplaySolid(const FEATURE_RECORD& f, const PointSolid& d, const Point3& point,
                               const Vector3& direction) {
    const double scale = scale_of(f.ask_part()).to_kernel;
    const Vector3 axis = unit(direction), ref = VEC3_ask_perpendicular(axis);
    const Point3 base = (point - axis * d.below) * scale;
    const double r = d.radius * scale, height = (d.above + d.below) * scale;
    BV_ENTITY_t solid = BV_ENTITY_null;
    switch (d.shape) {
    case SolidShape::none:
        return solid;
    case SolidShape::sphere:
        solid = BV_BODY_create_solid_sphere(point * scale, {0, 0, 1}, {1, 0, 0}, r);
        break;
    case SolidShape::cylinder:
        solid = BV_BODY_create_solid_cyl(base, axis, ref, r, height);
        break;
    case SolidShape::cone:
        solid = BV_BODY_create_solid_cone(base, axis, ref, 0, height, std::atan2(r, height));
        break;
    case SolidShape::prism:
        solid = BV_BODY_create_solid_prism(base, axis, ref, r, height, d.sides);
        break;
    }
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(solid))
        FREF_set_face_label_of_face(face, {f.ask_tag(), display_solid_label});
    return solid;
}
} // namespace KYR::Weld
