// Compares a curve with the line through its ends, and with the circle through three of its points.
#include "host/geometry/plain_curve.h"
#include <algorithm>

static std::vector<LengthPoint> at_fractions(const CurveEvaluator& curve, std::initializer_list<double> fractions) {
    std::vector<LengthPoint> points;
    for (const double fraction : fractions) {
        const double t = curve.parameter_at(fraction * curve.length());
        points.push_back({curve.at(t).point, fraction < 1 ? curve.tangent(t) : curve.tangent_before(t), t});
    }
    return points;
}
static bool on_line(const std::vector<CurveSample>& samples, const Point3& a, const Point3& b, double tol) {
    Vector3 along = b - a;
    return VEC3_unitize(along) > tol &&
           std::ranges::all_of(samples, [&](const CurveSample& s) { return length(cross(s.point - a, along)) <= tol; });
}
static bool on_circle(const std::vector<CurveSample>& samples, const std::vector<LengthPoint>& three, double tol) {
    const Point3 a = three[0].point;
    const Vector3 u = three[1].point - a, v = three[2].point - a, n = cross(u, v);
    if (!(dot(n, n) > 0)) return false;
    const Point3 centre = a + (cross(n, u) * dot(v, v) + cross(v, n) * dot(u, u)) * (0.5 / dot(n, n));
    const double radius = distance(centre, a);
    return std::ranges::all_of(samples, [&](const CurveSample& s) {
        return std::hypot(distance(s.point, centre) - radius, dot(s.point - centre, n) / length(n)) <= tol;
    });
}

std::optional<PlainCurve> DFM_replace_with_circ_or_line(const CurveEvaluator& curve, double tol, double corner) {
    const auto samples = curve.sample({.corner = corner, .max_step = curve.length() / 16, .chord = tol});
    const bool closed = curve.closed(tol);
    for (std::size_t i = 1; i + 1 < samples.size(); ++i)
        if (samples[i].corner) return {};

    PlainCurve line{PlainCurve::line, at_fractions(curve, {0, 1})};
    if (on_line(samples, line.points[0].point, line.points[1].point, tol)) return line;
    PlainCurve round = closed ? PlainCurve{PlainCurve::circle, at_fractions(curve, {0, 1. / 3, 2. / 3})}
                              : PlainCurve{PlainCurve::arc, at_fractions(curve, {0, 0.5, 1})};
    if (on_circle(samples, round.points, tol)) return round;
    return {};
}
