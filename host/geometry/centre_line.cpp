// The line midway between two chains, on the faces that hold them.
//
// Where one side bends it is tied to the place of the other side that it faces. Between two ties each side is shared
// out by its own length, and of the line from one to the other that place is taken which lies equally far from both
// sides. So straight sides have a straight line between them, and corners one corner.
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
    int sense() const { return m_backwards ? -1 : 1; }
    Point3 at(double way) const { return m_curve.at(parameter_at(way)).point; }
    CurvePoint course(double way) const { return m_curve.at(parameter_at(way)); }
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
    double parameter_at(double way) const {
        const double s = m_start + (m_backwards ? m_length - way : way);
        return m_curve.parameter_at(m_start && s > m_length ? s - m_length : s);
    }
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

// Where a ring starts that another starts beside: at the corner that faces the other's start, if there is one.
double start_beside(const CurveEvaluator& a, const CurveEvaluator& b, double tol) {
    const Point3 start = a.at(a.first()).point;
    for (const CurveSample& s : b.sample({}))
        if ((s.corner || s.parameter == b.first()) && distance(a.closest(s.point).point, start) <= tol)
            return b.length(b.first(), s.parameter);
    return b.length(b.first(), b.closest(start).parameter);
}
Side turned_like(const CurveEvaluator& a, const CurveEvaluator& b, bool closed, double tol) {
    const double start = closed ? start_beside(a, b, tol) : 0;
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
// In order, and none across another: of those that would be, the wider one goes. Where corners face each other, the
// places that lie nearest to them on the legs count for nothing. Both corners of a notch may face one place.
std::vector<Tie> ties_between(const Side& a, const Side& b, bool closed, double tol) {
    struct Found {
        bool from_one_side;
        double width;
        Tie tie;
    };
    std::vector<Found> found;
    const auto end_near = [&](double way, double length, double share) { // a ring starts where it ends
        return !closed || (way > tol && way < length - tol) ? way : share < 0.5 ? 0 : length;
    };
    const auto order = [&](double x, double y) { return std::abs(x - y) <= tol ? 0 : x < y ? -1 : 1; };
    const std::vector<double> on_a = a.bends(), on_b = b.bends();
    const auto add = [&](Tie t, const std::vector<double>& bends_there, double there) {
        const bool lonely = std::ranges::none_of(bends_there, [&](double way) { return order(way, there) == 0; });
        t.a = end_near(t.a, a.length(), t.b / b.length());
        t.b = end_near(t.b, b.length(), t.a / a.length());
        found.push_back({lonely, distance(a.at(t.a), b.at(t.b)), t});
    };
    for (const double way : on_a) {
        const double there = b.facing(a.at(way));
        add({way, there}, on_b, there);
    }
    for (const double way : on_b) {
        const double there = a.facing(b.at(way));
        add({there, way}, on_a, there);
    }
    std::ranges::stable_sort(found, {}, [](const Found& f) { return std::pair(f.from_one_side, f.width); });

    std::vector<Found> kept{{false, 0, {0, 0}}, {false, 0, {a.length(), b.length()}}};
    for (const Found& f : found)
        if (std::ranges::all_of(kept, [&](const Found& other) {
                const int before_a = order(f.tie.a, other.tie.a), before_b = order(f.tie.b, other.tie.b);
                const bool is_foot = f.from_one_side && !other.from_one_side;
                return is_foot ? before_a * before_b > 0 : before_a * before_b >= 0 && (before_a || before_b);
            }))
            kept.push_back(f);
    std::vector<Tie> ties = each(kept, &Found::tie);
    std::ranges::sort(ties, {}, [](const Tie& t) { return t.a + t.b; });
    return ties;
}

struct Rung {
    Point3 middle; // equally far from both sides, as if these were straight there
    Vector3 along;
};
Rung rung_between(const Side& a, const Side& b, const Tie& start, const Tie& end, double share) {
    const auto tie = [&](double s) { return Tie{std::lerp(start.a, end.a, s), std::lerp(start.b, end.b, s)}; };
    const Tie at = tie(share), inside = tie(std::clamp(share, 1e-4, 1 - 1e-4)); // the piece may end at a corner
    const CurvePoint on_a = a.course(inside.a), on_b = b.course(inside.b);
    const bool is_end = share == 0 || share == 1;
    const Point3 from = is_end ? a.at(at.a) : on_a.point, to = is_end ? b.at(at.b) : on_b.point;
    const Vector3 along_a = on_a.d1 * (a.sense() / length(on_a.d1)), along_b = on_b.d1 * (b.sense() / length(on_b.d1));
    const double slant_a = length(cross(to - from, along_a)), slant_b = length(cross(to - from, along_b)),
                 both = slant_a + slant_b;
    const bool is_fan = start.a == end.a || start.b == end.b; // round a corner
    return {from + (to - from) * (both > 0.2 * distance(from, to) && !is_fan ? slant_b / both : 0.5),
            along_a + along_b};
}
// Where the middles of two pieces meet.
Point3 corner_between(Rung before, Rung after) {
    VEC3_unitize(before.along);
    VEC3_unitize(after.along);
    const Point3 half_way = KYR::Math::middle(before.middle, after.middle);
    const auto corner = h633(before.middle, before.middle + before.along, after.middle,
                             before.along - after.along * dot(before.along, after.along));
    const double most = 8 * distance(before.middle, after.middle); // else they hardly bend
    return corner && distance(*corner, half_way) < most ? *corner : half_way;
}

std::optional<BoundedCurve> centre_line(const CurveEvaluator& a, const CurveEvaluator& b, const FaceSet& faces,
                                        double tol, double to_kernel) {
    const bool closed = a.closed(tol) && b.closed(tol);
    const Side first(a), second = turned_like(a, b, closed, tol);
    const std::vector<Tie> ties = ties_between(first, second, closed, tol);
    const auto on_faces = [&](const Point3& middle) {
        const gp_Pnt p = occ_point(middle * to_kernel);
        const auto on = faces.nearest(p);
        if (!on) return p;
        return on->inner ? on->point : on->face->foot(p).point; // straight over openings and notches
    };
    const std::size_t count = ties.size() - 1;
    const auto rung = [&](std::size_t piece, double share) {
        return rung_between(first, second, ties[piece], ties[piece + 1], share);
    };
    std::vector<Point3> corners{rung(0, 0).middle}; // between the pieces
    for (std::size_t k = 1; k < count + closed; ++k)
        corners.push_back(corner_between(rung(k - 1, 1), rung(k % count, 0)));
    if (closed)
        corners[0] = corners.back();
    else
        corners.push_back(rung(count - 1, 1).middle);

    std::vector<BoundedCurve> pieces;
    ChainOrder order;
    for (std::size_t k = 0; k < count; ++k) {
        const Vector3 at_start = corners[k] - rung(k, 0).middle, at_end = corners[k + 1] - rung(k, 1).middle;
        std::vector<gp_Pnt> points;
        for (int i = 0; i <= gaps; ++i) {
            const double share = double(i) / gaps;
            points.push_back(on_faces(rung(k, share).middle + at_start * (1 - share) + at_end * share));
        }
        if (const auto piece = fit_curve(points, tol * to_kernel * 0.1)) {
            order.push_back({static_cast<int>(pieces.size()), false});
            pieces.push_back(*piece);
        }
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
    return c ? occ_new_curve(*c) : BV_ENTITY_null;
}
} // namespace KYR::Join
