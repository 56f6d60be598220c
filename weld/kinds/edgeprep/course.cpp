// Divides the path into legs, and sets up frames on each as closely as it bends.
#include "weld/kinds/edgeprep/course.h"
#include "host/geometry/make_curve.h"
#include "host/math/angle.h"
#include "host/math/grain.h"
#include "host/math/unit.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/joint/profile.h"

namespace KYR::Weld::Bevels {
using namespace Joints;

namespace {
constexpr double corner_angle = 2.5, shortest_leg = 10 * fine;

bool turns(const Vector3& before, const Vector3& after) {
    return dot(before, after) < std::cos(corner_angle * degrees);
}
// The parameters of its ends, its corners and the further places, in order. Two lie near each other only at both ends
// of a narrow rounding.
std::vector<double> breaks_of(const Path& path, double angle, std::span<const Point3> further = {}) {
    std::vector<double> breaks{path.first(), path.last()};
    const auto add = [&](double t) {
        const auto is_near = [&](double b) {
            const auto [from, to] = std::minmax(b, t);
            return path.length(from, to) <= shortest_leg && !turns(path.tangent_after(from), path.tangent_before(to));
        };
        if (std::ranges::none_of(breaks, is_near)) breaks.push_back(t);
    };
    for (const CurveSample& s : path.sample({.corner = angle}))
        if (s.corner) add(s.parameter);
    for (const Point3& p : further) add(path.closest(p).parameter);
    std::ranges::sort(breaks);
    return breaks;
}

// At the end of a leg two faces are equally near: the one that counts is nearest to a point a little way inside.
struct Place {
    Point3 point, inside;
    Vector3 tangent;
};
struct Span {
    const Path& path;
    double from, to, start = path.length(path.first(), from), length = path.length(from, to);

    Place At(double share) const {
        const double t = share <= 0 ? from : share >= 1 ? to : path.parameter_at(start + share * length);
        const Point3 p = path.at(t).point;
        const Vector3 tangent = share >= 1 ? path.tangent_before(t) : path.tangent_after(t);
        const double step = std::min(mm, length / 4) * (share <= 0 ? 1 : share >= 1 ? -1 : 0);
        return {p, p + tangent * step, tangent};
    }
};

// Equally spaced, since a sheet through them ripples otherwise. With two thirds as many the kernel can't cut the
// rounded corners of some square tubes that lean. `frame_at` may answer nothing.
template <class FrameAt> Leg leg_along(const Span& span, const FrameAt& frame_at) {
    const auto with = [&](int steps) {
        Leg leg;
        for (int i = 0; i <= steps; ++i)
            if (const std::optional<Frame> f = frame_at(span.At(double(i) / steps))) leg.push_back(*f);
        return leg;
    };
    const Leg first = with(6);
    double turn = 0;
    for (std::size_t i = 1; i < first.size(); ++i)
        turn = std::max({turn, VEC3_angle_with_sense(first[i - 1].onwards, first[i].onwards),
                         VEC3_angle_with_sense(first[i - 1].y, first[i].y)});
    if (turn < 1e-4 && first.size() == 7) return first;
    return with(std::max(18, 6 * static_cast<int>(std::ceil(turn / 10))));
}
template <class FramesOf> void add_legs(Course& course, const PlateEdge& edge, const FramesOf& frames_of) {
    const Path& path = edge.path;
    const auto& [start, end] = edge.part;
    course.closed = IsClosed(path) && end == HUGE_VAL;
    std::vector<double> breaks = breaks_of(path, corner_angle, edge.edge_ends);
    // The edge of a branch as wide as its pipe has a corner on both sides, and its root has none. Where its faces
    // divide it, it just runs on.
    std::erase_if(breaks, [&](double t) {
        if (t == path.first() || t == path.last() || !IsStanding(edge.type)) return false;
        const Span before{path, path.first(), t}, after{path, t, path.last()};
        const auto frame_before = frames_of(before), frame_after = frames_of(after);
        const std::optional<Frame> a = frame_before(before.At(1)), b = frame_after(after.At(0));
        if (!a || !b || distance(a->origin, b->origin) > fine || turns(a->onwards, b->onwards)) return false;
        if (turns(path.tangent_before(t), path.tangent_after(t))) return true;
        constexpr double step = mm / 10;
        const std::optional<Frame> sooner = frame_before(before.At(1 - step / before.length)),
                                   later = frame_after(after.At(step / after.length));
        if (!sooner || !later) return false;
        const Vector3 sooner_bend = (a->onwards - sooner->onwards) / step,
                      later_bend = (later->onwards - b->onwards) / step;
        return length(later_bend - sooner_bend) < 0.05 * std::max(length(sooner_bend), length(later_bend)) + 1e-3;
    });
    const bool begins_later = start > 0, ends_early = end < path.length();
    std::erase_if(breaks, [&](double t) {
        const double at = path.length(path.first(), t);
        return (begins_later && at < start + shortest_leg) || (ends_early && at > end - shortest_leg);
    });
    if (begins_later) breaks.insert(breaks.begin(), path.parameter_at(start));
    if (ends_early) breaks.push_back(path.parameter_at(end));
    for (std::size_t i = 0; i + 1 < breaks.size(); ++i) {
        const Span span{path, breaks[i], breaks[i + 1]};
        if (span.length <= shortest_leg) continue; // a rounding as narrow as that is a corner
        if (Leg leg = leg_along(span, frames_of(span)); leg.size() > 1) course.legs.push_back(std::move(leg));
    }
}

// ---- a standing plate -----------------------------------------------------------------------------------------------

struct Root {
    Frame frame;
    double gap;
    bool touching;
};
Vector3 out_of_plate(const PlateEdge& edge, const Point3& p, const Vector3& way) {
    const auto off_plate = [&](double by) { return edge.source.Nearest(p + way * by).distance; };
    return off_plate(mm) > off_plate(-mm) ? way : -way;
}
// Along which the sides of a tube are straight, out of its end.
std::optional<Vector3> way_down_branch(const PlateEdge& edge) {
    std::vector<Vector3> normals, tangents;
    std::vector<Point3> points;
    for (int i = 0; i < 32; ++i) {
        const Place p = Span{edge.path, edge.path.first(), edge.path.last()}.At((i + 0.5) / 32);
        normals.push_back(edge.source.Nearest(p.point).normal);
        tangents.push_back(p.tangent);
        points.push_back(p.point);
    }
    const auto grain = GrainAcross(tangents, normals, askew);
    if (!grain) return {};
    const auto along = [&](const Vector3& tangent) { return std::abs(dot(tangent, *grain)); };
    return out_of_plate(edge, points[std::ranges::min_element(tangents, {}, along) - tangents.begin()], *grain);
}
// From the depth of the root point down the plate, until the line meets the target or its continuation. Round a branch
// that is along it: square to its edge, the roots on both sides of a corner would lie apart.
std::optional<Root> root_at(const PlateEdge& edge, const Place& place, double depth,
                            const std::optional<Vector3>& branch) {
    const Faces::Hit side = edge.source.Nearest(place.point, place.inside); // which may begin behind a modelled bevel
    const Vector3 mold = side.normal;
    const Point3 on_mold = place.point + mold * dot(side.point - place.point, mold), start = on_mold - mold * depth;
    if (edge.target.Nearest(on_mold).distance > 5 * mm) return std::nullopt;
    const Vector3 down = branch ? *branch : out_of_plate(edge, on_mold, unit(cross(place.tangent, mold)));
    Point3 root = start;
    Faces::Hit on{};
    for (int i = 0; i < 16; ++i) {
        on = edge.target.Nearest(root, root + (place.inside - place.point));
        const double sunk = dot(on.point - root, on.normal), slope = dot(down, on.normal);
        if (std::abs(sunk) < 1e-10) break;
        // Beside a pipe or a rounding that is no wider than the plate stands, the line comes out of it higher up.
        const bool is_beside = (branch ? slope > -0.01 : std::abs(slope) < 0.01) && sunk > fine;
        if (!is_beside && std::abs(slope) < 0.01) return std::nullopt;
        const double way = is_beside ? -sunk : sunk / slope;
        root = root + down * way;
    }
    Vector3 onwards = cross(mold, on.normal);
    if (VEC3_unitize(onwards) < 1e-6) onwards = place.tangent; // right where the plate touches its side
    if (dot(onwards, place.tangent) < 0) onwards = -onwards;
    const Vector3 x = cross(onwards, mold);
    const Faces::Hit end = edge.opposite.Nearest(root);
    const double gap = edge.opposite.IsEmpty() ? 0 : std::min(distance(start, root), end.distance);
    return Root{{on_mold, root, onwards, dot(x, on.normal) > 0 ? -x : x, -mold},
                gap,
                gap <= fine || dot(root - end.point, on.normal) > 0};
}
} // namespace

PlateAngle AngleBetween(const PlateEdge& edge, const Faces& other) {
    const auto normal = [](const Faces& faces) {
        return [&faces](const Point3& p) { return faces.Nearest(p).normal; };
    };
    return LeanAlong(edge.path, normal(edge.source), normal(other));
}

Course GetGroovePath(const PlateEdge& edge) {
    // A leg runs along one face. Towards its ends the one round the corner may be as near, or nearer.
    const auto frame_at = [&](const Place& p, const Point3& middle, double sense) {
        Vector3 up = edge.source.Nearest(p.point, middle).normal;
        if (edge.type == Type::Corner) { // its plates lie on each other, whichever way one leans
            const Vector3 end = edge.opposite.Nearest(p.point, middle).normal;
            up = up - end * dot(up, end);
        }
        const Vector3 x = unit(cross(p.tangent, up));
        return Frame{p.point, p.point, p.tangent, x * sense, cross(p.tangent, x)};
    };
    Course course;
    if (edge.source.IsEmpty()) return course;
    add_legs(course, edge, [&](const Span& span) {
        const Point3 at = span.At(0.5).point;
        const Frame middle = frame_at(span.At(0.5), at, 1);
        const auto away = [&](double by) { return edge.source.Nearest(middle.origin + middle.x * by).distance; };
        const double sense = away(mm) > away(-mm) ? 1 : -1;
        return [&frame_at, at, sense](const Place& p) { return frame_at(p, at, sense); };
    });
    return course;
}

void MoveOntoPlate(Course& course, const PlateEdge& edge) {
    for (Leg& leg : course.legs) {
        const Point3 middle = leg[leg.size() / 2].origin;
        std::vector<Vector3> ways;
        for (const Frame& f : leg) {
            const Vector3 to_plate = edge.source.Nearest(f.origin, middle).point - f.origin;
            ways.push_back(to_plate - f.onwards * dot(to_plate, f.onwards));
        }
        if (std::ranges::any_of(ways, [&](const Vector3& way) { return length(way) > fine; }))
            for (std::size_t i = 0; i < leg.size(); ++i) leg[i].origin = leg[i].origin + ways[i];
    }
}

// Of a bevel that goes right through the plate it lies a hair deeper. The walls round a tube that leans on a flat plate
// graze its edge for longer.
static double root_depth(const PlateEdge& edge, double depth, double thickness) {
    if (depth < thickness - fine) return depth;
    std::vector<double> leans;
    const Vector3 floor = edge.target.Nearest(edge.path.at(edge.path.first()).point).normal;
    for (const double share : {0.05, 0.2, 0.35, 0.5, 0.65, 0.8, 0.95}) {
        const Point3 p = Span{edge.path, edge.path.first(), edge.path.last()}.At(share).point;
        if (dot(edge.target.Nearest(p).normal, floor) > 1 - 1e-9)
            leans.push_back(dot(edge.source.Nearest(p).normal, floor));
    }
    const bool grazes = leans.size() == 7 && std::ranges::max(leans) - std::ranges::min(leans) > 0.01;
    return std::max(1.0025 * depth, depth + (grazes ? 2 * fine : 0));
}

Course GetFilletPath(const PlateEdge& edge, double upper, double lower) {
    Course course;
    if (edge.source.IsEmpty() || edge.target.IsEmpty()) return course;
    const auto [angle, same_way] = AngleBetween(edge, edge.target);
    course.mirror = same_way;
    const double depth = course.depth = root_depth(edge, course.mirror ? lower : upper, upper + lower);
    const auto branch = course.branch = way_down_branch(edge);
    add_legs(course, edge, [&](const Span&) {
        return [&](const Place& p) -> std::optional<Frame> {
            const auto root = root_at(edge, p, depth, branch);
            if (!root) return std::nullopt;
            course.gap = std::max(course.gap, root->gap);
            // A plate whose mold face is the upper one is farthest from its target there.
            if (const auto at_edge = course.mirror ? root_at(edge, p, 0, branch) : std::nullopt)
                course.gap = std::max(course.gap, at_edge->gap);
            return root->frame;
        };
    });
    if (course.legs.empty()) return course;
    const Leg& longest = std::ranges::max(
        course.legs, {}, [](const Leg& leg) { return distance(leg.front().on_path, leg.back().on_path); });
    const Frame& f = longest[longest.size() / 2];
    if (const auto root = root_at(edge, {f.on_path, f.on_path, f.onwards}, (upper + lower) / 2, branch))
        course.touching = root->touching;
    if (!same_way && angle < 88.5) course.gap += std::tan((90 - angle) * degrees) * lower;
    return course;
}
Course GetFilletPath(const Joint& joint, tag_t curve) {
    const Picks picks = joint.AskPicks();
    const Bevel bevel = joint.AskEdgePrepData(Side::First);
    const double scale = scale_of(joint.ask_part()).to_kernel;
    return GetFilletPath({picks, PicksOfSide(picks, Side::First), DIEDES_UTILS_OCC_ask_prototype_of_tag(curve), {}},
                         bevel.Upper() * scale, bevel.Lower() * scale);
}

static double turn_of(const Leg& leg) { return VEC3_angle_with_sense(leg.front().y, leg.back().y) * degrees; }
static bool is_wall(const Leg& leg) { return turn_of(leg) < corner_angle * degrees; }
// Down to which depth all lines of a profile keep apart: short of the axis of the tightest rounding. `deepest` at most,
// also where a rounding has no walls on both sides, or turns the other way.
static double depth_without_crossings(const Course& course, double deepest) {
    double narrow = deepest;
    for (std::size_t i = 0; i < course.legs.size(); ++i) {
        const Leg& leg = course.legs[i];
        if (is_wall(leg)) continue;
        const Frame &first = leg.front(), &last = leg.back();
        const double turn = turn_of(leg),
                     radius = length(cross(*course.branch, last.on_path - first.on_path)) / (2 * std::sin(turn / 2));
        if (turn > 120 * degrees || !is_wall(course.legs[(i + 1) % course.legs.size()]) ||
            dot(last.y - first.y, first.onwards) > 0)
            return deepest;
        narrow = std::min(narrow, radius - course.depth - std::min(mm / 2, radius / 2));
    }
    return narrow;
}
void KeepRoundingsOpen(Course& course, double deepest) {
    if (!course.closed || !course.branch) return;
    const double narrow = depth_without_crossings(course, deepest);
    if (narrow >= deepest) return;
    std::vector<Leg>& legs = course.legs;
    const auto in_wall = [&](const Leg& wall, const Leg& rounding, double sense) {
        const Vector3& onwards = (sense > 0 ? wall.front() : wall.back()).onwards;
        return onwards * (sense * std::tan(turn_of(rounding) / 2) / length(cross(*course.branch, onwards)));
    };
    const auto beside = [&](std::size_t i, int step) -> const Leg& {
        return legs[(i + legs.size() + step) % legs.size()];
    };
    for (std::size_t i = 0; i < legs.size(); ++i) {
        const bool wall = is_wall(legs[i]);
        const Leg &before = beside(i, -1), &after = beside(i, 1);
        const Vector3 start = wall ? in_wall(legs[i], before, 1) : before.back().y + in_wall(before, legs[i], -1),
                      end = wall ? in_wall(legs[i], after, -1) : after.front().y + in_wall(after, legs[i], 1);
        for (std::size_t k = 0; k < legs[i].size(); ++k) {
            Frame& f = legs[i][k];
            const double share = double(k) / double(legs[i].size() - 1);
            f.narrow = narrow;
            f.aside = start * (1 - share) + end * share - (wall ? Vector3{} : f.y);
        }
    }
}

tag_list SplitCurveAtCornerPoints(tag_t curve, double angle) {
    const Path path = PathOfCurve(curve);
    const std::vector<double> breaks = breaks_of(path, angle);
    if (breaks.size() == 2) return {GEN_BVTPAD_curve_copy(curve)};
    tag_list pieces;
    for (std::size_t i = 0; i + 1 < breaks.size(); ++i)
        pieces.push_back(DIEDES_UTILS_curve_from_edges(OwnedList(path.curves(breaks[i], breaks[i + 1])), 12 * fine));
    if (std::ranges::count(pieces, tag_t{0})) ERROR_raise(Fault::joint_corners_unknown);
    return pieces;
}
} // namespace KYR::Weld::Bevels
