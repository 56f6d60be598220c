// The line midway between two chains, on the faces that hold them.
#include "host/geometry/face_set.h"
#include "host/geometry/fit.h"
#include "host/geometry/join.h"

namespace KYR::Join {
namespace {
constexpr int gaps = 20;

// Points at equal shares of the length, from a shifted start on a closed chain; both ends included.
std::vector<Point3> stations(const CurveEvaluator& c, double shift, bool backwards) {
    std::vector<Point3> r;
    const double l = c.length();
    for (int i = 0; i <= gaps; ++i) {
        double s = l * (backwards ? gaps - i : i) / gaps + shift;
        if (s > l) s -= l;
        r.push_back(c.at(c.parameter_at(s)).point);
    }
    return r;
}
double apart(const std::vector<Point3>& a, const std::vector<Point3>& b) {
    double sum = 0;
    for (std::size_t i = 0; i < a.size(); ++i) sum += distance(a[i], b[i]);
    return sum;
}
std::optional<BoundedCurve> centre_line(const CurveEvaluator& a, const CurveEvaluator& b, const FaceSet& faces,
                                        double tol, double to_kernel) {
    const bool closed = a.closed(tol) && b.closed(tol);
    const double shift = closed ? b.length(b.first(), b.closest(a.at(a.first()).point).parameter) : 0;
    const std::vector<Point3> first = stations(a, 0, false), same = stations(b, shift, false),
                              opposite = stations(b, shift, true);
    const std::vector<Point3>& second = apart(first, opposite) < apart(first, same) ? opposite : same;
    std::vector<gp_Pnt> middle;
    for (int i = 0; i <= gaps; ++i) {
        gp_Pnt p = occ_point(KYR::Math::middle(first[i], second[i]) * to_kernel);
        if (const auto on = faces.nearest(p)) p = on->point;
        middle.push_back(p);
    }
    if (closed) middle.back() = middle.front();
    return fit_curve(middle, tol * to_kernel * 0.1);
}
} // namespace

tag_t CreateCenterLine(tag_span a, tag_span b, tag_span tags) {
    if (a.empty() || b.empty()) return 0;
    const double tol = TOLER_ask_distance_tol();
    FaceSet faces;
    for (tag_t t : tags) faces.add(t, 0);
    const auto c = occ_call("CreateCenterLine", [&] {
        return centre_line(CurveEvaluator(a, tol), CurveEvaluator(b, tol), faces, tol, scale_of(a[0]).to_kernel);
    });
    return c ? new_curve(into_work(*c, a[0])).ask_tag() : 0;
}
BV_ENTITY_t CenterLine(BV_span a, BV_span b, BV_span entities, double tol) {
    if (a.empty() || b.empty()) return BV_ENTITY_null;
    FaceSet faces;
    for (BV_ENTITY_t e : entities) faces.add(e, 0);
    const auto c = occ_call("CenterLine",
                            [&] { return centre_line(CurveEvaluator(a, tol), CurveEvaluator(b, tol), faces, tol, 1); });
    return c ? occ_new_curve(c->curve, {c->first, c->last}) : BV_ENTITY_null;
}
} // namespace KYR::Join
