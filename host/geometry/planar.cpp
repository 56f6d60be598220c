// Fits a plane to points of the curves.
#include "host/geometry/planar.h"

// Takes points from all the curves, fits one plane to them together, and gives its normal when the
// deviation of the fit is within the tolerance.
std::vector<Point3> CMP_sample_curves(std::span<const CurveEvaluator> curves) {
    constexpr int per_curve = 16;
    std::vector<Point3> points;
    for (const CurveEvaluator& c : curves)
        for (const Point3& p : c.equal_points(per_curve)) points.push_back(p);
    return points;
}
std::optional<Vector3> CMP_find_planar_normal(std::span<const CurveEvaluator> curves, double tol) {
    const auto plane = LSFIT_plane_to_points(CMP_sample_curves(curves));
    return plane && plane->deviation <= tol ? std::optional(plane->normal) : std::nullopt;
}
