// What a hole is called after: a round one by its radius, any other by its length and width.
// The outline is seen along the hole, so that one which was drilled into a tube is round, too.
#include "weld/kinds/plugslot/hole.h"
#include <algorithm>

namespace KYR::Weld::Plug {
namespace {
struct Arc {
    Point3 centre;
    double radius;
    std::size_t place; // in the outline
    bool operator==(const Arc& o) const {
        return distance(centre, o.centre) < fine && std::abs(radius - o.radius) < fine;
    }
};
struct Side {
    Point3 middle;
    double length;
    Vector3 along{}; // zero unless it is straight
};
struct Pieces {
    std::vector<Arc> arcs;
    std::vector<Side> sides; // all that is no arc
};

std::optional<CircleFit> circle_of(std::span<const Point3> seen) {
    const auto line = LSFIT_line_to_points_3d(seen);
    if (!line || line->deviation < fine / 10) return {};
    const auto circle = LSFIT_circle_to_points_3d(seen);
    return circle && circle->deviation < fine / 10 ? circle : std::nullopt;
}

// A straight side on a curved plate is measured as it is seen.
Side side_of(BV_ENTITY_t curve, const auto& see) {
    const BV_interval all = BV_CURVE_ask_interval(curve);
    const auto at = [&](double share) {
        return BV_CURVE_eval_with_tangent(curve, std::lerp(all.low, all.high, share)).point;
    };
    const Point3 a = see(at(0)), b = see(at(1));
    const bool straight = distance(a, b) > fine && std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double share) {
                              return PNT3_is_colinear(a, b, see(at(share)), fine / 10);
                          });
    if (!straight) return {at(0.5), BV_CURVE_find_length(curve, all)};
    return {middle(a, b), distance(a, b), (b - a) / distance(a, b)};
}
bool take_in(Side& side, const Side& neighbour) { // when that one goes straight on
    if (dot(side.along, neighbour.along) < 1 - 1e-9) return false;
    side.length += neighbour.length;
    side.middle = side.middle + (neighbour.middle - side.middle) * (neighbour.length / side.length);
    return true;
}

// Neighbouring arcs of one circle count as one, and so do the pieces of a straight side.
Pieces pieces_of(const Outline& outline, const Vector3& axis) {
    const Point3 level = outline.centre();
    std::vector<Point3> seen = outline.points;
    const auto see = [&](const Point3& p) { return p - axis * dot(p - level, axis); };
    for (Point3& p : seen) p = see(p);

    Pieces out;
    const BV_list& curves = outline.curves.get();
    const std::size_t each = seen.size() / curves.size();
    bool after_arc = false;
    for (std::size_t i = 0; i < curves.size(); ++i) {
        const auto circle = circle_of(std::span(seen).subspan(i * each, each));
        if (circle) {
            const Arc arc{circle->centre, circle->radius, out.arcs.size() + out.sides.size()};
            const bool closes_first =
                i + 1 == curves.size() && !out.arcs.empty() && !out.arcs[0].place && arc == out.arcs[0];
            if (!closes_first && !(after_arc && arc == out.arcs.back())) out.arcs.push_back(arc);
        } else if (const Side side = side_of(curves[i], see);
                   after_arc || out.sides.empty() || !take_in(out.sides.back(), side))
            out.sides.push_back(side);
        after_arc = circle.has_value();
    }
    const bool starts_with_side = out.arcs.empty() || out.arcs[0].place;
    if (starts_with_side && !after_arc && out.sides.size() > 1 && take_in(out.sides.front(), out.sides.back()))
        out.sides.pop_back();
    return out;
}

struct Span {
    Point3 a, b;
    double longest = 0, shortest = 0;
};
Span span_of(std::span<const Side> sides) {
    Span s;
    for (std::size_t i = 0; i < sides.size(); ++i)
        for (std::size_t k = i + 1; k < sides.size(); ++k) {
            const double d = distance(sides[i].middle, sides[k].middle);
            if (d > s.longest + 1e-10) s = {sides[i].middle, sides[k].middle, d, s.shortest};
            if (!s.shortest || d < s.shortest) s.shortest = d;
        }
    return s;
}
} // namespace

Sizes SizesOf(const Outline& outline, const Vector3& axis) {
    const auto [arcs, sides] = pieces_of(outline, axis);
    if (arcs.size() == 1 && sides.empty()) return {0, 0, arcs[0].radius, {arcs[0].centre}};
    if (arcs.empty() && sides.size() == 1) return {};

    const bool rounded_rectangle = arcs.size() == 4 && sides.size() == 4;
    const double radius = arcs.empty() ? 0 : arcs[0].radius;
    if (arcs.size() > 1 && outline.closed && !rounded_rectangle) {
        const Point3 a = arcs.front().centre, b = arcs.back().centre;
        return {2 * radius + distance(a, b), 2 * radius, radius, {a, b}};
    }
    if (sides.size() == 1) return {sides[0].length, sides[0].length, arcs.back().radius, {arcs.back().centre}};

    const Span span = span_of(sides);
    if (rounded_rectangle) { // its sides come in order, and face each other in pairs
        const double across =
            std::min(distance(sides[0].middle, sides[2].middle), distance(sides[1].middle, sides[3].middle));
        return {span.longest, across, radius, {span.a, span.b}};
    }
    if (!arcs.empty()) return {span.longest, span.shortest, radius, {span.a, span.b}};
    const auto [shortest, longest] = std::ranges::minmax(sides, {}, &Side::length);
    return {longest.length, shortest.length, 0, {span.a, span.b}};
}
} // namespace KYR::Weld::Plug
