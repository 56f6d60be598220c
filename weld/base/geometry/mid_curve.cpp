// Pairs points across two curves, and lays a spline through the places between them.
#include "weld/base/geometry/mid_curve.h"
#include "weld/base/geometry/faults.h"
#include <algorithm>

using namespace KYR;

namespace {
// How many places are paired: asked of the layout along an open curve, and taken as equal steps
// round the shorter of two closed ones.
constexpr int pairs = 21;
using Points = std::vector<Point3>;

// Written as a negated "less than" so that a distance that is not a number is refused as well as a
// huge one.
Point3 between(const Point3& a, const Point3& b, double fraction) {
    if (!(distance(a, b) < 1e19)) ERROR_raise(Fault::wrong_argument, "Unable to create MIDPOINT SPLINE");
    return a + (b - a) * fraction;
}
// One point or none raises the same error as a fit that yields no curve, so callers may pass
// whatever pairs survived.
tag_t spline_through(const Points& points, bool closed) {
    const tag_t curve = points.size() < 2 ? 0 : BCRVFIT_thru_pts_slopes(points, {}, closed);
    if (!curve) ERROR_raise(Fault::spline_without_points);
    return curve;
}
std::optional<Point3> nearest(const std::vector<CurveHit>& cuts, const Point3& p) {
    if (cuts.empty()) return {};
    return std::ranges::min(cuts, {}, [&](const CurveHit& c) { return distance(c.point, p); }).point;
}

Points between_open(Points a, Points b, double fraction) {
    if (a.empty() || b.empty()) return {};
    // Opposite chords mean that the curves run opposite ways. The second is turned before the
    // longer list is cut, so that the surplus drops off at the far end and not where the pairing
    // starts.
    if (dot(a.back() - a.front(), b.back() - b.front()) < 0) std::ranges::reverse(b);
    a.resize(std::min(a.size(), b.size()));
    for (std::size_t i = 0; i < a.size(); ++i) a[i] = between(a[i], b[i], fraction);
    return a;
}
// Each point of the open curve looks towards the middle of the closed one.
Points between_open_and_closed(const Join::Layout& open, const CurveEvaluator& ring, double fraction) {
    // The cutting plane holds the line from the point to the centre; its normal is the part of the
    // curve's direction square to that line. With `inwards` (2,0,0) and direction (1,1,0) the
    // crosses give (0,0,2), then (0,4,0).
    const Point3 centre = ring.centroid();
    Points out;
    for (std::size_t i = 0; i < open.points.size(); ++i) {
        const Vector3 inwards = centre - open.points[i];
        Vector3 normal = cross(cross(inwards, open.directions[i]), inwards);
        // No plane follows where the curve heads straight for the centre or passes through it.
        // Such a point is left out.
        if (VEC3_unitize(normal) <= 1e-10) continue;
        if (const auto x = nearest(ring.cut(open.points[i], normal, 1e-7), open.points[i]))
            out.push_back(between(open.points[i], *x, fraction));
    }
    return out;
}
// A cut counts when the same plane leads back from it to where it started.
Points between_closed(const CurveEvaluator& shorter, const CurveEvaluator& longer, double fraction, double tol) {
    Points out;
    for (int i = 0; i < pairs; ++i) {
        // The last step lies at 20/21 of the length, so the start is not repeated: a length of 42
        // gives places at 0, 2, up to 40.
        const double t = shorter.parameter_at(shorter.length() * i / pairs);
        const Point3 p = shorter.at(t).point;
        // Sorts out cuts on the far side. For rings of radius 10 and 12 about one centre, the
        // plane at (10,0) cuts the outer one at (12,0) and (-12,0); from the latter the nearest
        // way back ends at (-10,0), 20 from the start, and it is dropped.
        const auto leads_back = [&](const CurveHit& cut) {
            const auto back = nearest(shorter.cut(cut.point, shorter.tangent(t), 1e-7), cut.point);
            return back && distance(*back, p) <= tol;
        };
        if (const auto x = nearest(those(longer.cut(p, shorter.tangent(t), 1e-7), leads_back), p))
            out.push_back(between(p, *x, fraction));
    }
    return out;
}
CurveEvaluator course_of(const SC_section& section) {
    for (const SC_loop& loop : section.AskLoops().all)
        if (!loop.IsPoint()) return loop.AskCourse();
    ERROR_raise(Fault::section_without_curves);
}
} // namespace

tag_t WELDPT_create_mid_point_spline(std::span<const Point3> first, std::span<const Point3> second, double fraction,
                                     double tol) {
    const std::size_t n = std::min(first.size(), second.size());
    if (n < 2) return 0;
    // `closed` counts as 1 in the loop below, which drops the last pair because it repeats the
    // first. Surplus points of the longer list are ignored.
    const bool closed = n > 3 && distance(first[0], first[n - 1]) <= tol;
    Points points;
    for (std::size_t i = 0; i < n - closed; ++i) points.push_back(between(first[i], second[i], fraction));
    const auto is_on_chord = [&](const Point3& p) { return PNT3_is_colinear(points.front(), points.back(), p, 1e-7); };
    // Points on one line are reduced to their two ends, which makes the spline straight.
    if (!closed && std::ranges::all_of(points, is_on_chord)) points = {points.front(), points.back()};
    return spline_through(points, closed);
}

tag_t WELDPT_create_mid_curve(Join::SpacingMethod method, const SC_section& first, const SC_section& second,
                              double fraction, double tol) {
    const CurveEvaluator a = course_of(first), b = course_of(second);
    const auto along = [&](const CurveEvaluator& c) {
        return Join::CalculateWeldPointCoordinates(c, {.option = Join::Number, .spacing = pairs, .method = method},
                                                   tol);
    };
    if (a.closed(tol) && b.closed(tol)) {
        // The shorter curve leads, and `between` measures from the leading one. When that is the
        // second, the fraction is turned round: 0.25 of the way from a to b is 0.75 from b to a.
        const Points points = a.length() > b.length() + 1e-10 ? between_closed(b, a, 1 - fraction, tol)
                                                              : between_closed(a, b, fraction, tol);
        // When just two pairs survive, the spline through them is left open.
        return spline_through(points, points.size() != 2);
    }
    // Of an open and a closed curve the open one leads, again with the fraction turned round when
    // it is the second. The result is open.
    return spline_through(a.closed(tol)   ? between_open_and_closed(along(b), a, 1 - fraction)
                          : b.closed(tol) ? between_open_and_closed(along(a), b, fraction)
                                          : between_open(along(a).points, along(b).points, fraction),
                          false);
}
