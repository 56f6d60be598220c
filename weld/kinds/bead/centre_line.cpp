// The middle of the strip in which the primary faces overlap the secondary ones.
//
// Two points that are half its border apart are nearest where they face each other across the strip, and about a
// quarter of the border from there lie its ends. Between these run two sides, of which one may be longer than the
// other: the middle goes between them.
#include "host/geometry/join.h"
#include "host/geometry/overlap.h"
#include "host/geometry/samples.h"
#include "host/kernel/topology.h"
#include "host/math/angle.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/samples.h"
#include <algorithm>
#include <array>
#include <cmath>

namespace KYR::Weld {
namespace {
using Points = std::vector<Point3>;
constexpr int steps = 200; // round the border

double rest_of(double share) { return share - std::floor(share); }

class Border { // a place on it is a share of its length, which goes on round and round
  public:
    Border(BV_span edges, double tol, const PART_scale& scale) : m_scale(scale), m_line(edges, tol * scale.to_kernel) {}
    Point3 at(double share) const {
        return m_line.at(m_line.parameter_at(rest_of(share) * m_line.length())).point * m_scale.to_part;
    }
    double share_nearest(const Point3& p) const {
        return m_line.length(m_line.first(), m_line.closest(p * m_scale.to_kernel).parameter) / m_line.length();
    }
    double across(double share) const { return distance(at(share), at(share + 0.5)); }
    double length() const { return m_line.length() * m_scale.to_part; }
    Vector3 along(double share) const { return m_line.tangent(m_line.parameter_at(rest_of(share) * m_line.length())); }

    std::vector<double> corners() const { // in their order
        constexpr double bend = 30;       // DEGREES
        std::vector<double> shares;
        for (const CurveSample& s : m_line.sample({.corner = bend}))
            if (s.corner) shares.push_back(m_line.length(m_line.first(), s.parameter) / m_line.length());
        const CurveEnds ends = m_line.ends();
        if (VEC3_angle_with_sense(ends.end_direction, ends.start_direction) > bend) shares.push_back(1);
        return shares;
    }
    CurveEvaluator stretch(double from, double to, double tol) const { // forwards, in metres
        const auto parameter = [&](double share) { return m_line.parameter_at(rest_of(share) * m_line.length()); };
        const double a = parameter(from), b = parameter(to);
        OwnedList curves(m_line.curves(a, a < b ? b : m_line.last()));
        if (b <= a) curves.add(m_line.curves(m_line.first(), b));
        return {curves, tol * m_scale.to_kernel};
    }

  private:
    PART_scale m_scale;
    CurveEvaluator m_line;
};

// Tells the places of the border that lie beside the curve: between its ends, not on the side that is farthest from it.
// `more` is a share of the border that may lie beyond the ends.
auto beside(const Border& border, const CurveEvaluator& curve, double tol) {
    const Point3 middle = curve.at((curve.first() + curve.last()) / 2).point;
    double far = 0;
    for (int i = 1; i < steps; ++i)
        if (distance(border.at(double(i) / steps), middle) > distance(border.at(far), middle)) far = double(i) / steps;
    const auto behind_far = [far](double share) { return rest_of(share - far); };
    const double a = behind_far(border.share_nearest(curve.ends().start)),
                 b = behind_far(border.share_nearest(curve.ends().end));
    return [=, all = curve.closed(tol)](double share, double more) {
        const double s = behind_far(share);
        return all || (s >= std::min(a, b) - more && s <= std::max(a, b) + more);
    };
}

struct End { // where the sides begin that run forwards and backwards from it: at its corners, or both in its middle
    double forwards, backwards;
};

// Both ends lie near the given places: there where the sides, each shared out by its own length, are nearest all along.
// An overlap that is longer than the strip across it has no such places there: the ends stay where they are.
std::array<double, 2> ends_near(const Border& border, double first, double second) {
    constexpr int room = steps / 8, rungs = 24;
    Points row;
    for (int i = 0; i < steps; ++i) row.push_back(border.at(double(i) / steps));
    const auto at = [&](double place) { return row[static_cast<std::size_t>(std::lround(place) + 2 * steps) % steps]; };
    const int a0 = static_cast<int>(std::lround(first * steps)), b0 = static_cast<int>(std::lround(second * steps));
    std::array best{a0, b0};
    double least = 1e300;
    for (int a = a0 - room; a <= a0 + room; ++a)
        for (int b = b0 - room; b <= b0 + room; ++b) {
            double apart = 0;
            for (int i = 1; i < rungs && apart < least; ++i) {
                const double d = distance(at(a + double(b - a) * i / rungs), at(a - double(steps - b + a) * i / rungs));
                apart += d * d;
            }
            if (apart < least) least = apart, best = {a, b};
        }
    if (std::abs(best[0] - a0) == room || std::abs(best[1] - b0) == room) return {first, second};
    return {double(best[0]) / steps, double(best[1]) / steps};
}

// Of an overlap with four corners they are the middles of the sides before and behind the one with the place.
std::optional<std::array<double, 2>> ends_beside(const std::vector<double>& corners, double place) {
    if (corners.size() != 4) return {};
    const auto length = [&](std::size_t i) { return rest_of(corners[(i + 1) % 4] - corners[i % 4]); };
    const auto middle = [&](std::size_t i) { return corners[i % 4] + length(i) / 2; };
    std::size_t side = 0;
    while (side < 3 && rest_of(place - corners[side]) >= length(side)) ++side;
    return std::array{middle(side + 3), middle(side + 1)};
}

End end_at(const Border& border, const std::vector<double>& corners, double place) {
    constexpr double straight = 0.7; // a round end between other corners is much longer than the way across it
    End end{place, place};
    double least = 1;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const double from = corners[i], way = rest_of(corners[(i + 1) % corners.size()] - from),
                     off = std::abs(rest_of(from + way / 2 - place + 0.5) - 0.5);
        if (off >= least) continue;
        least = off;
        const bool across = distance(border.at(from), border.at(from + way)) > straight * way * border.length();
        end = across ? End{from + way, from} : End{place, place};
    }
    return end;
}

// An overlap that branches, such as an L or a T, has no two sides that run from one end to the other.
class Branches {
  public:
    explicit Branches(const Border& border) : m_border(border) {
        for (int i = 0; i < places; ++i) m_row.push_back(border.at(double(i) / places));
        Vector3 area{};
        for (const Point3& p : m_row) area = area + cross(p - m_row[0], after(p) - m_row[0]);
        m_up = area / length(area);
    }

    bool exist(const std::vector<double>& corners) const {
        constexpr double beside = 1e-4, round_trip = 400; // DEGREES; a border that bends inwards nowhere has 360
        const auto inner = [&](double corner) {
            return dot(cross(m_border.along(corner - beside), m_border.along(corner + beside)), m_up) < 0;
        };
        if (corners.size() == 4 && std::ranges::none_of(corners, inner)) return false; // a bent strip
        double turns = 0;
        for (const Point3& p : m_row) turns += VEC3_angle_with_sense(after(p) - p, after(after(p)) - after(p));
        return turns > round_trip;
    }

    // The middle beside the curve; it goes straight on where another branch begins.
    Points beside(const CurveEvaluator& curve) const {
        constexpr int stations = 100, enough = 5;
        std::vector<Middle> found;
        for (int i = 0; i < stations; ++i) {
            const double t = curve.parameter_at(curve.length() * (i + 0.5) / stations);
            if (auto here = abreast(m_border.share_nearest(curve.at(t).point))) {
                if (dot(here->along, curve.tangent(t)) < 0) here->along = -here->along;
                found.push_back(*here);
            }
        }
        if (found.size() < enough) return {};

        const CurveEnds ends = curve.ends();
        const auto go_on = [](const Middle& from, const Point3& end, const Vector3& way) {
            return from.point + from.along * (dot(end - from.point, way) / dot(from.along, way));
        };
        Points points;
        if (dot(found.front().point - ends.start, ends.start_direction) > 0)
            points.push_back(go_on(found.front(), ends.start, ends.start_direction));
        for (std::size_t i = 0; i < found.size(); ++i) {
            if (i > 0)
                if (const auto corner = corner_between(found[i - 1], found[i])) points.push_back(*corner);
            points.push_back(found[i].point);
        }
        if (dot(found.back().point - ends.end, ends.end_direction) < 0)
            points.push_back(go_on(found.back(), ends.end, ends.end_direction));
        return points;
    }

  private:
    struct Middle {
        Point3 point;
        Vector3 along;
    };
    static constexpr int places = 1000; // round the border
    const Point3& after(const Point3& p) const { return &p == &m_row.back() ? m_row.front() : (&p)[1]; }

    // Where the largest disc that fits in beside that place lies between two sides, not before an end or a corner.
    std::optional<Middle> abreast(double share) const {
        const Point3 here = m_border.at(share);
        const Vector3 along = m_border.along(share), inwards = cross(m_up, along);
        const auto radius = [&](const Point3& other) {
            const Vector3 way = other - here;
            const double height = dot(way, inwards);
            return height > 1e-6 * m_border.length() ? dot(way, way) / (2 * height) : 1e300;
        };
        const auto nearest = std::ranges::min_element(m_row, {}, radius);
        const Point3 next[] = {nearest == m_row.begin() ? m_row.back() : nearest[-1], after(*nearest)};
        Point3 other = *nearest;
        constexpr int finer = 20;
        for (const Point3& p : next)
            for (int i = 1; i < finer; ++i)
                if (const Point3 q = *nearest + (p - *nearest) * (double(i) / finer); radius(q) < radius(other))
                    other = q;

        constexpr double taper = 0.15, unlike = 0.05;
        const Vector3 across = other - here, back = m_border.along(m_border.share_nearest(other));
        const double leans = dot(across, along) / length(across), leans_there = dot(across, back) / length(across);
        if (std::abs(leans) > taper || std::abs(leans - leans_there) > unlike || dot(along, back) > 0) return {};
        return Middle{here + across / 2, (along - back) / length(along - back)};
    }
    static std::optional<Point3> corner_between(const Middle& a, const Middle& b) {
        constexpr double bend = 30; // DEGREES
        if (VEC3_angle_with_sense(a.along, b.along) < bend) return {};
        const double turn = dot(a.along, b.along);
        const Vector3 way = b.point - a.point;
        const double on = (dot(way, a.along) - turn * dot(way, b.along)) / (1 - turn * turn);
        return on > 0 ? std::optional(a.point + a.along * on) : std::nullopt;
    }

    const Border& m_border;
    Points m_row;
    Vector3 m_up{};
};

// An overlap that goes all round has no ends: its middle lies between its two borders, and runs as the curve does. One
// that does not go all round has a stretch of the outer border beside it.
Points round_a_ring(const Border& outer, const Border& inner, const CurveEvaluator& curve, bool all_round) {
    const double start = outer.share_nearest(curve.ends().start);
    double way = 1;
    if (all_round) {
        if (dot(outer.at(start + 1.0 / steps) - outer.at(start - 1.0 / steps), curve.tangent(curve.first())) < 0)
            way = -1;
    } else {
        const Point3 beside = curve.at(curve.parameter_at(curve.length() / 2)).point;
        way = rest_of(outer.share_nearest(curve.ends().end) - start);
        if (rest_of(outer.share_nearest(beside) - start) > way) way -= 1;
    }
    Points points;
    for (int i = 0; i <= steps; ++i) {
        const Point3 p = outer.at(start + way * i / steps);
        points.push_back(middle(p, inner.at(inner.share_nearest(p))));
    }
    return points;
}

// Where the middle passes the place. A bent strip may meet the plane across it a second time, far away; in its inner
// corner, what lies behind the bend is as near as what lies abreast.
std::size_t beside_place(const Points& middle, const Point3& place, const Vector3& along) {
    const auto off = [&](std::size_t i) { return std::abs(dot(middle[i] - place, along)); };
    auto at = static_cast<std::size_t>(
        std::ranges::min_element(
            middle, {}, [&](const Point3& p) { return distance(p, place) + std::abs(dot(p - place, along)); }) -
        middle.begin());
    while (at > 0 && off(at - 1) < off(at)) --at;
    while (at + 1 < middle.size() && off(at + 1) < off(at)) ++at;
    return at;
}

// The ends of such a curve mark no places along the strip.
bool runs_across(const CurveEvaluator& curve, const Points& middle) {
    constexpr double across = 80; // DEGREES
    const double t = curve.parameter_at(curve.length() / 2);
    const auto beside = std::ranges::min_element(middle.begin() + 1, middle.end() - 1, {},
                                                 [p = curve.at(t).point](const Point3& q) { return distance(p, q); });
    return AskChordVectorAngle(beside[1], beside[-1], curve.tangent(t)) > across;
}

// From the point straight ahead to the border of the sheet.
Points to_the_border(BV_ENTITY_t sheet, const Point3& from, const Vector3& ahead, const Vector3& normal,
                     const Bead::Record& bead) {
    const PART_scale& scale = bead.scale;
    const double metres = bead.tol * scale.to_kernel;
    const OwnedList section = SectionOfBody(sheet, from * scale.to_kernel, cross(ahead, normal), 0, metres);
    if (section.get().empty()) return {};
    const CurveEvaluator line(section, metres);
    const CurveHit here = line.closest(from * scale.to_kernel);
    const double start = line.length(line.first(), here.parameter);
    const double way = dot(here.tangent, ahead) > 0 ? line.length() - start : -start;
    const int n = 1 + static_cast<int>(std::abs(way) / 0.0075);
    Points points;
    for (int i = 0; i <= n; ++i)
        points.push_back(line.at(line.parameter_at(start + way * i / n)).point * scale.to_part);
    return points;
}
} // namespace

std::vector<Point3> BeadData::ComputeCenterline(tag_t curve) const {
    constexpr double any_gap = 1e8;
    const double tol = m_bead.tol;
    const BV_list sides[] = {m_primary.get(), m_secondary.get()};
    const OwnedList sheets(WELDSHEET_create_overlap_sheets(reference_overlap, any_gap, sides));
    if (sheets.get().empty())
        ERROR_raise(Fault::no_bead_path, "The bead has no path: its primary and secondary faces do not overlap");
    if (sheets.get().size() > 1)
        ERROR_raise(Fault::several_sheets,
                    "The faces of the bead overlap in several places: it has no single centre line");
    const BV_ENTITY_t overlap = sheets.get().front();
    const ReductionLimits reduction{178, m_bead.scale.mm(1), m_bead.scale.mm(7.5)};

    Points middle = FILLWELD_compute_bead_centerline_points(curve, overlap, tol, m_bead.scale.mm(2));
    if (CurveEvaluator(curve).closed(tol)) return FACETOPS_reduce_curve_sample(middle, reduction);
    if (middle.size() < 3 || runs_across(CurveEvaluator(curve), middle)) return {};

    // Beside the curve it is the middle; before and behind, it goes straight on.
    const CurveEnds ends = SWEEP_ask_ky_endpoints(curve);
    std::size_t first = beside_place(middle, ends.start, ends.start_direction),
                last = beside_place(middle, ends.end, ends.end_direction);
    if (first == last) return {};
    if (first > last) {
        std::ranges::reverse(middle);
        for (std::size_t* i : {&first, &last}) *i = middle.size() - 1 - *i;
    }
    Points line =
        to_the_border(overlap, middle[first], -ends.start_direction, m_primary.foot_of(ends.start).normal, m_bead);
    const Points tail =
        to_the_border(overlap, middle[last], ends.end_direction, m_primary.foot_of(ends.end).normal, m_bead);
    if (line.empty() || tail.empty()) return {};
    std::ranges::reverse(line);
    for (std::size_t i = first + 1; i < last; ++i) line.push_back(middle[i]);
    line.insert(line.end(), tail.begin(), tail.end());
    return FACETOPS_reduce_curve_sample(line, reduction);
}
} // namespace KYR::Weld

std::vector<Point3> FILLWELD_compute_bead_centerline_points(tag_t path, BV_ENTITY_t sheet, double tol,
                                                            double min_width) {
    using namespace KYR::Weld;
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet);
    if (outline.empty()) return {};
    const PART_scale scale = scale_of(path);
    const Border border(outline, tol, scale);
    const CurveEvaluator curve(path);
    std::vector<BV_list> holes = BV_BODY_find_laminar_edges(sheet);
    std::erase(holes, outline);
    for (const BV_list& hole : holes) { // those in the strip are much shorter than its border
        const Border inner(hole, tol, scale);
        const bool all_round = curve.closed(tol);
        if ((all_round && holes.size() == 1) || inner.length() > border.length() / 2)
            return round_a_ring(border, inner, curve, all_round);
    }

    const auto is_beside = beside(border, curve, tol);
    double waist = 0, width = 1e20;
    const auto seek = [&](double more) {
        for (int i = 0; i < steps; ++i)
            if (const double s = double(i) / steps; is_beside(s, more) && border.across(s) < width)
                waist = s, width = border.across(s);
    };
    seek(0);
    if (width == 1e20) seek(1. / steps); // a short curve may lie between two places
    if (width < min_width) return {};

    const std::vector<double> corners = border.corners();
    if (const Branches branches(border); !curve.closed(tol) && branches.exist(corners)) return branches.beside(curve);
    const auto beside_curve = ends_beside(corners, waist);
    const auto [first, second] = beside_curve ? *beside_curve : ends_near(border, waist - 0.25, waist + 0.25);
    const End start = end_at(border, corners, first), end = end_at(border, corners, second);
    const CurveEvaluator one = border.stretch(start.forwards, end.backwards, tol),
                         other = border.stretch(end.forwards, start.backwards, tol);

    // A round end has no sides: the middle begins where these run against each other, or as much so as halfway.
    const auto at = [](const CurveEvaluator& side, double share) { return side.parameter_at(side.length() * share); };
    const auto bend = [&](double share) {
        return 1 + dot(one.tangent(at(one, share)), other.tangent(at(other, 1 - share)));
    };
    const auto is_round = [&, allowed = bend(0.5) + 0.01](double share) { return bend(share) > allowed; };
    double from = 0, to = 1;
    while (from < 0.5 && is_round(from)) from += 2. / steps;
    while (to > 0.5 && is_round(to)) to -= 2. / steps;
    if (from >= to) return {};
    const OwnedList left(one.curves(at(one, from), at(one, to))),
        right(other.curves(at(other, 1 - to), at(other, 1 - from)));

    const Owned line(KYR::Join::CenterLine(left, right, {}, tol * scale.to_kernel));
    if (!line) return {};
    Points points;
    const CurveEvaluator middle(line.get());
    for (const CurveSample& s : middle.sample({.max_step = middle.length() * 2 / steps}))
        points.push_back(s.point * scale.to_part);
    return points.size() < 2 ? Points{} : points;
}
