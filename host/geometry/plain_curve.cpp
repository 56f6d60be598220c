// Samples a curve, and looks for a plain one through them.
#include "host/geometry/plain_curve.h"
#include "host/kernel/occ.h"
#include <Geom_Line.hxx>

// Finds out whether a line, an arc or a circle can stand for a curve, by a fit through points
// sampled along it. The points given back are read off the curve itself, at fixed shares of its
// length, and not off the fitted line or circle.
static std::vector<LengthPoint> at_fractions(const CurveEvaluator& curve, std::initializer_list<double> fractions) {
    std::vector<LengthPoint> points;
    for (const double fraction : fractions) {
        const double t = curve.parameter_at(fraction * curve.length());
        points.push_back({curve.at(t).point, fraction < 1 ? curve.tangent(t) : curve.tangent_before(t), t});
    }
    return points;
}
std::optional<PlainCurve> DFM_replace_with_circ_or_line(const CurveEvaluator& curve, double tol, double corner) {
    const auto samples = curve.sample({.corner = corner, .max_step = curve.length() / 16, .chord = tol});
    std::vector<gp_Pnt> points;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        // A corner at the last sample does not count, since the curve does not go on from there.
        if (samples[i].corner && i + 1 < samples.size()) return {};
        points.push_back(occ_point(samples[i].point));
    }
    const auto plain = plain_curve_through(points, tol);
    if (!plain) return {};
    if (plain->curve->IsKind(STANDARD_TYPE(Geom_Line)))
        return PlainCurve{PlainCurve::line, at_fractions(curve, {0, 1})};
    // Both ends of a closed curve are one point, so the thirds give three different ones to define
    // the circle.
    if (curve.closed(tol)) return PlainCurve{PlainCurve::circle, at_fractions(curve, {0, 1. / 3, 2. / 3})};
    return PlainCurve{PlainCurve::arc, at_fractions(curve, {0, 0.5, 1})};
}
