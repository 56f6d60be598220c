// Outlines of welds.
#include "weld/base/geometry/section.h"
#include "host/kernel/curve.h"
#include "host/math/unit.h"
#include "weld/base/terms/faults.h"
#include <numbers>

namespace KYR::Weld {
// Builds the curve that closes a weld section between its two toes. ContourCurve takes a line for
// straight contours; otherwise CrestOf gives a third point, ArcThrough lays a circle through all
// three, and the arc becomes a B-curve. Heights that cannot work are raised as errors by CrestOf,
// not returned.
Point3 CrestOf(Contour contour, double height, const Point3& a, const Point3& b, const Point3& root) {
    const Point3 middle = KYR::Math::middle(a, b);
    const Vector3 chord = b - a, outward = middle - root;
    // Only the part square to the chord counts: toes (0,0) and (4,0) with root (1,-3) give outward
    // (1,3) and up (0,3).
    Vector3 up = outward - chord * (dot(outward, chord) / dot(chord, chord));
    if (VEC3_unitize(up, 1e-12) <= 1e-12 || height <= 1e-9)
        ERROR_raise(Fault::contour_does_not_fit,
                    ERROR_for_log("FILLWELD__build_cross_section: Cannot create arc section"));
    // A hollow down to the root leaves nothing of the weld; a bulge wider than a ball between the toes runs into the
    // plates.
    if (contour == Contour::concave ? height >= dot(outward, up) : height > length(chord))
        ERROR_raise(Fault::contour_does_not_fit, "The contour is too high for the size of the weld");
    return middle + up * (contour == Contour::concave ? -height : height);
}

Owned ArcThrough(const Point3& a, const Point3& between, const Point3& b) {
    const auto circle = LSFIT_circle_to_points_3d(std::array{a, between, b});
    if (!circle) return Owned(BVP_BCURVE_create_line_segment(a, b));
    const Vector3 axis = unit(cross(between - a, b - between), 1e-14), from = a - circle->centre;
    // The axis follows the order of the points, so the arc runs the positive way; an angle of -90
    // degrees means 270.
    const double angle = VEC3_angle_between(from, b - circle->centre, axis);
    const Owned whole(BV_CIRCLE_create(circle->centre, axis, from, circle->radius));
    return Owned(BV_CURVE_trim(whole, {0, angle < 0 ? angle + 2 * std::numbers::pi : angle}));
}

double DeepestHollow(const Point3& a, const Point3& b, const Point3& root) {
    constexpr double above = 0.99; // else it runs into them
    const Vector3 chord = b - a;
    const auto angle = [&](const Point3& toe, const Vector3& along) {
        return std::acos(std::clamp(dot(root - toe, along) / (distance(root, toe) * length(along)), -1., 1.));
    };
    // An arc that leaves the chord at angle t is length / 2 * tan(t / 2) deep. A chord of 10 with
    // 45 degrees at both toes allows 0.99 * 2.07 = 2.05.
    return above * length(chord) / 2 * std::tan(std::min(angle(a, chord), angle(b, -chord)) / 2);
}

Owned ContourCurve(Contour contour, double height, const Point3& a, const Point3& b, const Point3& root) {
    if (IsStraight(contour)) return Owned(BVP_BCURVE_create_line_segment(a, b));
    Point3 crest = CrestOf(contour, height, a, b, root);
    // The first call has judged the height as asked: with that chord 3 is reduced to 2.05, but 5,
    // the depth of the root, raises.
    if (contour == Contour::concave) crest = CrestOf(contour, std::min(height, DeepestHollow(a, b, root)), a, b, root);
    const Owned arc = ArcThrough(a, crest, b);
    return Owned(BV_CURVE_make_bcurve(arc, BV_CURVE_ask_interval(arc), 1e-9));
}
} // namespace KYR::Weld
