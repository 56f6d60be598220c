// Fits a plane through points that are taken along curves.
#include "weld/base/geometry/curves_plane.h"
#include "host/geometry/curve.h"
#include <set>

namespace KYR::Weld {
template <class Curves> static std::optional<Vector3> plane_of(Curves curves, double tol) {
    constexpr double same = 1e-6;
    std::set<std::array<long long, 3>> seen; // the ends of neighbours would count twice
    std::vector<Point3> points;
    for (const auto curve : curves)
        for (const CurveSample& s : CurveEvaluator(curve).sample({tol, 2.4, 400 * tol, 5 * tol})) {
            const Point3 cell = s.point * (1 / same);
            if (seen.insert({std::llround(cell.x), std::llround(cell.y), std::llround(cell.z)}).second)
                points.push_back(s.point);
        }
    const auto plane = LSFIT_plane_to_points(points);
    return plane ? std::optional(plane->normal) : std::nullopt;
}
std::optional<Vector3> ComputeCurvesPlane(tag_span curves) {
    return curves.empty() ? std::nullopt : plane_of(curves, scale_of(curves[0]).tol());
}
std::optional<Vector3> ComputeCurvesPlane(BV_span curves) { return plane_of(curves, fine); }
} // namespace KYR::Weld
