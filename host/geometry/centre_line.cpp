// The line midway between two chains, on the faces that hold them.
//
// Where one side bends it is tied to the place of the other side that it faces. Between two ties each side is shared
// out by its own length, so that straight sides have a straight line between them, and corners one corner.
#include "host/geometry/face_set.h"
#include "host/geometry/fit.h"
#include "host/geometry/join.h"
#include <algorithm>

namespace KYR::Join {
namespace {
constexpr int gaps = 20;

class Side { // places on it are told by the way along the strip
  public:
    explicit Side(const CurveEvaluator& c, double start = 0, bool backwards = false)
        : m_curve(c), m_length(c.length()), m_start(start), m_backwards(backwards) {}
    double length() const { return m_length; }
    Point3 at(double way) const {
        const double s = m_start + (m_backwards ? m_length - way : way);
        return m_curve.at(m_curve.parameter_at(m_start && s > m_length ? s - m_length : s)).point;
    }
    double facing(const Point3& p) const { return way_to(m_curve.closest(p).parameter); }
    std::vector<double> bends() const {
        std::vector<double> ways;
        for (const CurveSample& s : m_curve.sample({}))
            if (s.parameter > m_curve.first() && s.parameter < m_curve.last() && (s.corner || bends_at(s.parameter)))
                ways.push_back(way_to(s.parameter));
        const CurveEnds ends = m_curve.ends(); // a ring may start at a corner, and the strip elsewhere
        if (m_start && dot(ends.start_direction, ends.end_direction) < 0.999) ways.push_back(way_to(m_curve.first()));
        return ways;
    }

  private:
    double way_to(double parameter) const {
        const double s = m_curve.length(m_curve.first(), parameter) - m_start;
        const double way = s < 0 ? s + m_length : s;
        return m_backwards ? m_length - way : way;
    }
    Vector3 curvature(double t) const {
        const CurvePoint p = m_curve.at(t);
        const double speed = KYR::Math::length(p.d1);
        return speed ? cross(p.d1, p.d2) * (1 / (speed * speed * speed)) : Vector3{};
    }
    bool bends_at(double t) const { // as where a straight edge becomes an arc
        const double beside = 1e-7 * (m_curve.last() - m_curve.first());
        const Vector3 before = curvature(t - beside), after = curvature(t + beside);
        const double most = std::max(KYR::Math::length(before), KYR::Math::length(after));
        return most * m_length > 1e-3 && KYR::Math::length(after - before) > 0.01 * most;
    }

    const CurveEvaluator& m_curve;
    double m_length, m_start;
    bool m_backwards;
};

Side turned_like(const CurveEvaluator& a, const CurveEvaluator& b, bool closed) {
    const double start = closed ? b.length(b.first(), b.closest(a.at(a.first()).point).parameter) : 0;
    const Side first(a), same(b, start, false), opposite(b, start, true);
    const auto apart = [&](const Side& second) {
        double sum = 0;
        for (int i = 0; i <= gaps; ++i)
            sum += distance(first.at(first.length() * i / gaps), second.at(second.length() * i / gaps));
        return sum;
    };
    return apart(opposite) < apart(same) ? opposite : same;
}

struct Tie {
    double a, b;
};
// In order, and none across another: of those that would be, the wider one goes.
std::vector<Tie> ties_between(const Side& a, const Side& b, bool closed, double tol) {
    std::vector<std::pair<double, Tie>> found;
    const auto end_near = [&](double way, double length, double share) { // a ring starts where it ends
        return !closed || (way > tol && way < length - tol) ? way : share < 0.5 ? 0 : length;
    };
    const auto add = [&](Tie t) {
        t.a = end_near(t.a, a.length(), t.b / b.length());
        t.b = end_near(t.b, b.length(), t.a / a.length());
        found.emplace_back(distance(a.at(t.a), b.at(t.b)), t);
    };
    for (const double way : a.bends()) add({way, b.facing(a.at(way))});
    for (const double way : b.bends()) add({a.facing(b.at(way)), way});
    std::ranges::stable_sort(found, {}, &std::pair<double, Tie>::first);

    std::vector<Tie> ties{{0, 0}, {a.length(), b.length()}};
    const auto order = [&](double x, double y) { return std::abs(x - y) <= tol ? 0 : x < y ? -1 : 1; };
    for (const auto& [width, t] : found)
        if (std::ranges::all_of(ties, [&](const Tie& other) {
                const int on_a = order(t.a, other.a), on_b = order(t.b, other.b);
                return on_a * on_b >= 0 && (on_a || on_b);
            }))
            ties.push_back(t);
    std::ranges::sort(ties, {}, [](const Tie& t) { return t.a + t.b; });
    return ties;
}

std::optional<BoundedCurve> centre_line(const CurveEvaluator& a, const CurveEvaluator& b, const FaceSet& faces,
                                        double tol, double to_kernel) {
    const bool closed = a.closed(tol) && b.closed(tol);
    const Side first(a), second = turned_like(a, b, closed);
    const std::vector<Tie> ties = ties_between(first, second, closed, tol);
    const auto middle = [&](double on_a, double on_b) {
        const gp_Pnt p = occ_point(KYR::Math::middle(first.at(on_a), second.at(on_b)) * to_kernel);
        const auto on = faces.nearest(p);
        return on ? on->point : p;
    };
    const gp_Pnt start = middle(0, 0), end = closed ? start : middle(first.length(), second.length());

    std::vector<BoundedCurve> pieces;
    ChainOrder order;
    std::vector<gp_Pnt> points{start};
    for (std::size_t k = 1; k < ties.size(); ++k) {
        const Tie &from = ties[k - 1], &to = ties[k];
        for (int i = 1; i <= gaps; ++i) {
            const double share = double(i) / gaps;
            const bool is_end = i == gaps && k + 1 == ties.size();
            points.push_back(is_end ? end : middle(from.a + (to.a - from.a) * share, from.b + (to.b - from.b) * share));
        }
        if (const auto piece = fit_curve(points, tol * to_kernel * 0.1)) {
            order.push_back({static_cast<int>(pieces.size()), false});
            pieces.push_back(*piece);
        }
        points = {points.back()};
    }
    if (pieces.empty()) return {};
    return join_curves(pieces, order, tol * to_kernel);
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
