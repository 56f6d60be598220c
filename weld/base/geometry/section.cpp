// Outlines of welds.
#include "weld/base/geometry/section.h"
#include "host/kernel/curve.h"
#include "host/math/unit.h"
#include "weld/base/terms/faults.h"

namespace KYR::Weld {
Owned ContourCurve(Contour contour, double height, const Point3& a, const Point3& b, const Point3& root) {
    if (IsStraight(contour)) return Owned(BVP_BCURVE_create_line_segment(a, b));
    const Point3 middle = KYR::Math::middle(a, b);
    const Vector3 chord = b - a, outward = middle - root;
    Vector3 up = outward - chord * (dot(outward, chord) / dot(chord, chord));
    if (VEC3_unitize(up, 1e-12) <= 1e-12 || height <= 1e-9)
        ERROR_raise(Fault::contour_does_not_fit,
                    ERROR_for_log("FILLWELD__build_cross_section: Cannot create arc section"));
    const double half = length(chord) / 2, depth = dot(outward, up);
    // A hollow down to the root leaves nothing of the weld; a bulge wider than a ball between the toes runs into the
    // plates.
    if (contour == Contour::concave ? height >= depth : height > 2 * half)
        ERROR_raise(Fault::contour_does_not_fit, "The contour is too high for the size of the weld");
    if (contour == Contour::concave) up = -up;
    // The circle through both toes whose arc rises by the height.
    const double radius = (half * half + height * height) / (2 * height);
    const Point3 centre = middle + up * (height - radius);
    const Vector3 x = (a - centre) / radius;
    const Vector3 axis = -unit(cross(chord, up)); // from the first toe over the top to the second
    const Owned circle(BV_CIRCLE_create(centre, axis, x, radius));
    const double opening = 2 * std::atan2(half, radius - height);
    return Owned(BV_CURVE_make_bcurve(circle, {0, opening}, 1e-9));
}
} // namespace KYR::Weld
