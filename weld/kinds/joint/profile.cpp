// Lays the steps of a bevel end to end, and measures what they take from the plate.
#include "weld/kinds/joint/profile.h"
#include "host/geometry/polygon.h"
#include <algorithm>

namespace KYR::Weld::Joints {
namespace {
constexpr double zero = 1e-10; // of angles and ratios
double tangent(double angle) { return std::tan(angle * degrees); }
double gap(const Point2& a, const Point2& b) { return std::hypot(a.x - b.x, a.y - b.y); }
Point2 beyond(const Point2& from, const Point2& end, double by) {
    const double t = by / gap(from, end);
    return {end.x + (end.x - from.x) * t, end.y + (end.y - from.y) * t};
}

// Lengths come in millimetres or metres. What is shorter than this is rounding in either.
double shortest(double tol) { return tol / 1000; }

Point2 root_point(Type type, const Bevel& bevel, const Bevel& other, double angle_between, double tol) {
    if (type == Type::Groove || type == Type::Corner) {
        const double share = type == Type::Groove && other.IsPrepared() ? 0.5 : 1;
        return {bevel.root_opening > shortest(tol) ? -share * bevel.root_opening : 0, bevel.Upper()};
    }
    // A leaning plate is set back until its upper step clears the other plate.
    const auto& [position, depth, angle] = bevel[Position::Upper];
    const bool leans_in = depth > tol && angle_between > 5 && angle_between < 89 && angle_between < 90 - angle + 0.05 &&
                          std::abs(angle) < 85;
    const double back = (leans_in ? (tangent(90 - angle_between) - tangent(angle)) * depth : 0) + bevel.root_opening;
    return {back > shortest(tol) ? -back : 0, 0};
}

// Takes out the first run of points on x = 0: its neighbours go on in their own directions instead. One that overhangs
// the end of the plate would go on into it.
bool trim(std::vector<Point2>& p, double extension, double tol) {
    const auto on_end = [tol](const Point2& q) { return std::abs(q.x) <= shortest(tol); };
    const auto first = std::ranges::adjacent_find(p, [&](auto& a, auto& b) { return on_end(a) && on_end(b); });
    if (first == p.end()) return false;
    const auto last = std::find_if_not(first, p.end(), on_end) - 1;
    const bool at_start = first == p.begin(), at_end = last + 1 == p.end();
    if (at_start && at_end) return false;
    if ((!at_start && first[-1].x > 0) || (!at_end && last[1].x > 0)) return false;

    const auto past_run = [&](const Point2& from, const Point2& end) {
        const double cosine = std::abs(end.y - from.y) / gap(from, end), run = gap(*first, *last);
        return beyond(from, end, (cosine > std::cos(80 * degrees) ? run / cosine : run) + extension);
    };
    if (at_start) {
        *last = past_run(last[1], *last);
        p.erase(first, last);
        return true;
    }
    if (at_end)
        *first = past_run(first[-1], *first);
    else {
        const Point2 u{first->x - first[-1].x, first->y - first[-1].y}, v{last->x - last[1].x, last->y - last[1].y};
        const double turn = u.x * v.y - u.y * v.x;
        if (std::abs(turn) <= zero * std::hypot(u.x, u.y) * std::hypot(v.x, v.y)) return false;
        const double t = ((last->x - first->x) * v.y - (last->y - first->y) * v.x) / turn;
        *first = {first->x + u.x * t, first->y + u.y * t};
    }
    p.erase(first + 1, last + 1);
    return true;
}

struct PlateEnd { // from (x0, y0) up to (x1, y1)
    double x0, y0, x1, y1;
};
// The end of a standing plate follows the face of the other one.
PlateEnd plate_end(Type type, const Bevel& bevel, double angle_between, bool mirror) {
    if (type == Type::Groove || type == Type::Corner)
        return mirror ? PlateEnd{0, -bevel.Depth(), 0, 0} : PlateEnd{0, 0, 0, bevel.Depth()};
    const double y0 = -(mirror ? bevel.Lower() : bevel.Upper()), y1 = mirror ? bevel.Upper() : bevel.Lower();
    const bool leans = std::abs(90 - angle_between) > zero && 90 - angle_between < 85;
    const double slope = leans ? tangent(90 - angle_between) * (mirror ? -1 : 1) : 0;
    return {slope * y0, y0, slope * y1, y1};
}
// What lies between the profile and the end of the plate, no farther into the plate than twice its depth.
double area_taken(const Profile& profile, const PlateEnd& end) {
    if (profile.points.size() < 2) return 0;
    std::vector<Point2> taken = profile.points;
    const double back = -2 * profile.depth;
    const double out = std::max({end.x0, end.x1, std::ranges::max(taken, {}, &Point2::x).x}) + profile.depth;
    taken.insert(taken.end(), {{out, profile.points.back().y}, {out, profile.points.front().y}});
    taken = FACETOPS_clip_polygon_2d(taken, {end.x0, end.y0}, {end.x1, end.y1});
    taken = FACETOPS_clip_polygon_2d(taken, {1, end.y1}, {0, end.y1});
    taken = FACETOPS_clip_polygon_2d(taken, {back, 1}, {back, 0});
    return FACETOPS_ask_polygon_area_2d(FACETOPS_clip_polygon_2d(taken, {0, end.y0}, {1, end.y0}));
}
} // namespace

Bevel WithoutTapers(Bevel bevel, const Bevel& other, double tol) {
    double excess = bevel.Depth() - other.Depth();
    if (!other.IsPrepared()) return bevel;
    Step *upper = &bevel.steps[std::size_t(Position::UpperChamfer)],
         *lower = &bevel.steps[std::size_t(Position::LowerChamfer)];
    if (lower->thickness > upper->thickness) std::swap(upper, lower);
    for (Step* chamfer : {upper, lower}) // the deeper one first
        if (chamfer->thickness <= excess + tol) excess -= std::exchange(chamfer->thickness, 0);
    return bevel;
}
std::array<Point2, 6> EndsOfSteps(Type type, const Bevel& bevel, const Bevel& other, double angle_between, double tol) {
    const Point2 root = root_point(type, bevel, other, angle_between, tol);
    const auto along = [&](const Point2& from, Position p, double x_sign, double y_sign) {
        const Step& s = bevel[p];
        return Point2{from.x + x_sign * tangent(s.angle) * s.thickness, from.y + y_sign * s.thickness};
    };
    const Point2 upper = along(root, Position::Upper, -1, -1), middle = along(root, Position::Middle, 1, 1);
    const Point2 lower = along(middle, Position::Lower, -1, 1);
    return {along(upper, Position::UpperChamfer, -1, -1), upper, root, middle, lower,
            along(lower, Position::LowerChamfer, -1, 1)};
}

Profile ProfileOf(Type type, const Bevel& bevel, const Bevel& other, double angle_between, ProfileOptions options,
                  double tol) {
    const Step& middle = bevel[Position::Middle];
    Profile profile{.depth = bevel.Depth(), .overhang = std::max(0., tangent(middle.angle) * middle.thickness)};
    std::vector<Point2>& p = profile.points;
    const auto ends = EndsOfSteps(type, bevel, other, angle_between, tol);
    for (std::size_t i = 0; i + 1 < ends.size(); ++i) {
        if (!(gap(ends[i], ends[i + 1]) > tol)) continue;
        if (p.empty()) p.push_back(ends[i]);
        p.push_back(ends[i + 1]);
        profile.steps.push_back(static_cast<Position>(i));
    }
    if (p.empty()) return profile;

    const double extension = options.extend ? 0.2 * profile.depth : 0;
    p.front() = beyond(p[1], p.front(), extension);
    p.back() = beyond(p[p.size() - 2], p.back(), extension);
    if (options.trim && (middle.thickness <= shortest(tol) || std::abs(middle.angle) <= zero))
        profile.trimmed = trim(p, extension, tol);
    if (options.mirror) {
        for (Point2& q : p) q.y = -q.y;
        std::ranges::reverse(p);
    }
    return profile;
}

double WeldArea(Type type, std::array<Bevel, 2> bevels, const SegmentValues& values, double tol) {
    if (type == Type::Groove)
        bevels = {WithoutTapers(bevels[0], bevels[1], tol), WithoutTapers(bevels[1], bevels[0], tol)};
    const auto of_side = [&](std::size_t side, bool mirror) {
        const Profile p = ProfileOf(type, bevels[side], bevels[1 - side], values.angle_between,
                                    {.trim = true, .mirror = mirror}, tol); // where the plates touch there is no weld
        return area_taken(p, plate_end(type, bevels[side], values.angle_between, mirror));
    };
    const bool long_point = values.long_point && (type == Type::Fillet || type == Type::Lap);
    const bool both = type == Type::Groove || type == Type::Corner;
    return of_side(0, long_point || type == Type::Corner) + (both ? of_side(1, false) : 0) + values.mold.Area() +
           values.opposite.Area();
}
} // namespace KYR::Weld::Joints
