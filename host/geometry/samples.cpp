// Thinning out rows of points, and bridges between curves.
#include "host/geometry/samples.h"
#include "host/math/angle.h"

// Thins out a row of points in one pass, and separately joins the end of one curve to the start of
// another by a curve through two points with given slopes.
std::vector<Point3> FACETOPS_reduce_curve_sample(std::span<const Point3> points, const ReductionLimits& limits) {
    if (points.size() < 3) return {points.begin(), points.end()};
    std::vector<Point3> kept{points.front()};
    for (std::size_t i = 1; i + 1 < points.size(); ++i) {
        // The point before is the last one kept, not the neighbour in the row, so steps are
        // measured over what was dropped.
        const Point3 &before = kept.back(), &p = points[i], &after = points[i + 1];
        const bool crowded = distance(before, p) < limits.min_step || distance(p, points.back()) < limits.min_step;
        const bool straight = VEC3_angle_with_sense(before - p, after - p) > limits.straight;
        // Crowded points go in any case; straight ones stay where the gap would exceed max_step.
        if (!crowded && !(straight && distance(before, after) <= limits.max_step)) kept.push_back(p);
    }
    kept.push_back(points.back());
    return kept;
}

tag_t KYR::Join::CreateBridgeCurve(tag_t from, tag_t to) {
    const CurveEnds a = SWEEP_ask_ky_endpoints(from), b = SWEEP_ask_ky_endpoints(to);
    const Point3 ends[] = {a.end, b.start};
    const Slope slopes[] = {{0, a.end_direction}, {1, b.start_direction}};
    return BCRVFIT_thru_pts_slopes(ends, slopes);
}
