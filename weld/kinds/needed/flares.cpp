// Looks along the roundings of plates for room between them.
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/math/search.h"
#include "host/math/unit.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/needed/touch.h"
#include <algorithm>
#include <ranges>

namespace KYR::Weld::Needed {
static double recedes(double radius, double aside) { // a plate is flat
    return radius == HUGE_VAL ? 0 : radius - std::sqrt((radius - aside) * (radius + aside));
}
// How deep a flare is to be filled, so that the weld is a leg wide there.
static double filled_depth(double radius, double other_radius, double leg) {
    return Math::most_below(std::min(radius, other_radius), 1e-8,
                            [&](double h) { return recedes(radius, h) + recedes(other_radius, h) < leg; });
}
namespace {
struct Wedge {  // a short stretch of a flare, where a rounding falls away below a face of the other plate
    Point3 top; // where they touch, or would
    Vector3 along, up, out;
    double length = 0, radius = 0, other_radius = 0;
    double deep = 0;         // until it is a leg wide
    double from = 0, to = 0; // as far as the face lies over it
    double wall = 0;         // how deep a groove goes
    bool is_between = false; // the two, and neither ends before

    double reach() const { return std::min(to, deep); }
    double aside() const { return std::lerp(from, reach(), 0.7); }
    double gap(double aside) const { return recedes(radius, aside) + recedes(other_radius, aside); }
    Point3 between(double aside) const {
        return top + out * aside - up * (gap(aside) / 2 - recedes(other_radius, aside));
    }
    Point3 inside() const { return between(aside()); }
    Point3 mouth(const Fit& fit) const { return top + out * (radius + fit.leg / 2) - up * (fit.leg / 2); }
    bool is_over(const Plate& ground, const Fit& fit) const { // and no fillet has room there
        const double border = to < radius - touching ? to : deep;
        const bool is_broken_edge = wall == deep && is_at_most(radius, fit.leg / 2); // and welded over
        return is_between && !is_broken_edge && std::abs(dot(up, along)) < 0.02 &&
               (other_radius < HUGE_VAL || IsOverFlare(ground, top + out * border, up, out, fit));
    }
};
double radius_of(const Side& s) {
    if (s.is_flat) return HUGE_VAL;
    if (const BV_ENTITY_t surface = BV_FACE_ask_surf(s.face); BV_ENTITY_ask_class(surface) == BV_CLASS::cylinder)
        return BV_CYL_ask(surface).radius;
    const Point3 border = BV_range(BVP_FACE_ask_long_edges(s.face)[0], s.middle.point).a.point;
    const double turn = length(BVP_FACE_evaluate_normal(s.face, border) - s.middle.normal);
    return distance(border, s.middle.point) / std::max(turn, 1e-9);
}
// How far a face lies over the flare at that wedge: the end of a tube does with its wall only.
std::array<double, 2> lies_over(const Side& face, const Wedge& w) {
    std::vector<std::array<double, 2>> parts; // of its triangles
    for (const Skin::Cut& c : face.cut(w.top, w.along)) {
        const auto [from, to] = std::minmax({dot(c.from - w.top, w.out), dot(c.to - w.top, w.out)});
        parts.push_back({from, to});
    }
    std::ranges::sort(parts);
    std::array over{0., 0.};
    for (const auto& [from, to] : parts)
        if (from <= over[1] + touching)
            over[1] = std::max(over[1], to);
        else if (from < w.deep)
            over = {from, to};
    return over;
}
Wedge wedge_at(const Spot& s, double length, int round, const Fit& fit) {
    const Side &rounding = *s.side[round], &face = *s.side[1 - round];
    const BV_list borders = BVP_FACE_ask_long_edges(rounding.face);
    Wedge w;
    if (borders.size() < 2) return w;
    w.length = length;
    w.along = BVP_EDGE_EvalTangentAtPoint(borders[0], s.root);
    w.up = -face.finder.nearest(s.root)->normal;
    const Vector3 across = BV_range(borders[1], s.root).a.point - BV_range(borders[0], s.root).a.point;
    w.out = square_to(w.up, dot(across, w.up) < 0 ? across : -across);
    w.radius = radius_of(rounding), w.other_radius = radius_of(face);
    const FaceHit on = *rounding.finder.nearest(s.root);
    w.top = on.point + (w.up - on.normal) * w.radius;
    w.deep = filled_depth(w.radius, w.other_radius, fit.leg);
    const auto [from, to] = lies_over(face, w);
    w.from = from, w.to = std::min(to, w.radius), w.wall = w.deep;
    const auto side = rounding.nearest(w.inside(), w.gap(w.aside()) / 2 + fit.play());
    w.is_between = w.from < w.reach() && side && std::abs(dot(side->point - w.inside(), w.along)) < 1e-4;
    if (face.is_flat && face.is_end()) { // of a profile, which may begin beyond the place where they would touch
        w.wall = std::max(fit.leg, w.deep - w.from);
        if (!face.hole_edges.empty()) w.wall = std::min(w.wall, w.to - w.from);
    }
    return w;
}
} // namespace
// From the first to the last of those that go on from each other.
static double longest_row(std::vector<Wedge>& wedges) {
    const auto place_of = [along = wedges[0].along](const Wedge& w) { return dot(w.top - Point3{}, along); };
    std::ranges::sort(wedges, {}, place_of);
    double longest = 0, start = place_of(wedges[0]), last = start;
    for (const Wedge& w : wedges) {
        const double here = place_of(w);
        if (here - last > 1.5 * w.length) start = here;
        longest = std::max(longest, here - start + w.length);
        last = here;
    }
    return longest;
}
std::vector<Corner> FlaresBeside(Touch& t) {
    const Fit& fit = t.search.fit;
    const std::vector<Neighbour> beside =
        BodiesNear(FACETOPS_increase_box_3d(common_box(t.plates[0]->box, t.plates[1]->box), fit.leg));
    const auto is_filled = [&](const Wedge& w) { // by a weld, or that lies before it
        return std::ranges::any_of(beside, [&](const Neighbour& n) {
            return n.weld && t.search.skin(n).way_to_surface(w.inside(), w.out) < w.radius;
        });
    };
    std::map<std::array<tag_t, 2>, std::vector<Wedge>> open; // between a rounding and a face
    for (Run& r : t.flares) {
        r.verdict.rule = "a fillet has room there, or a plate fills it";
        const int round = 1 - r.standing, parts = std::min<int>(200, static_cast<int>(r.places.size()));
        for (int i = 0; i < parts; ++i) {
            const Wedge w = wedge_at(r.place((i + 0.5) / parts), r.length / parts, round, fit);
            if (w.is_over(*t.plates[round], fit) && !is_filled(w))
                open[{r.side[round]->tag, r.side[1 - round]->tag}].push_back(w);
        }
    }
    std::vector<Corner> flares;
    for (auto& [faces, wedges] : open) {
        const double reach = std::ranges::max(each(wedges, &Wedge::reach));
        std::erase_if(wedges, [&](const Wedge& w) { return w.reach() < 0.98 * reach; }); // it is as deep all along
        const double length = longest_row(wedges);
        const Wedge& w = wedges[wedges.size() / 2];
        const bool is_short = is_at_most(length, short_weld * fit.leg),
                   is_due = !is_short && t.search.is_open_to(w.mouth(fit), w.out); // or a wall of a channel closes it
        for (Run& r : t.flares)
            if (r.side[1 - r.standing]->tag == faces[0] && r.side[r.standing]->tag == faces[1])
                r.verdict = {{},
                             is_short ? "it is short"
                             : is_due ? "a rounding falls away there"
                                      : "no torch gets there",
                             length,
                             short_weld * fit.leg};
        if (is_due)
            flares.push_back({.side = {faces[0]}, .ground = {faces[1]}, .place = {w.top, length}, .wall = w.wall});
    }
    return flares;
}

namespace {
struct Bar {
    BV_round round;
    double from, to; // along its axis, seen from the centre
};
struct Bed { // of a bar: a plate, another bar, or what is bent
    const Side& face;
    Vector3 down;  // from the axis of the bar
    double radius; // endless where it is flat
};
} // namespace
static std::optional<BV_round> bulge_of(const Side& s) { // also of a bent plate, or of the rounding of a tube
    if (s.is_flat || s.is_hollow()) return {};
    const BV_ENTITY_t surface = BV_FACE_ask_surf(s.face);
    return BV_ENTITY_ask_class(surface) == BV_CLASS::cylinder ? std::optional(BV_CYL_ask(surface)) : std::nullopt;
}
static std::optional<Bar> bar_of(const Side& s) { // of which there is half at radius
    const auto round = bulge_of(s);
    if (!round) return {};
    const auto [from, to] = std::ranges::minmax(
        each(s.edges, [&](BV_ENTITY_t e) { return dot(BVP_EDGE_get_mid_point(e) - round->centre, round->axis); }));
    return s.size().amount < 3 * round->radius * (to - from) ? std::nullopt : std::optional(Bar{*round, from, to});
}
static std::optional<Bed> bed_below(const Bar& bar, const Side& face) {
    const Vector3& axis = bar.round.axis;
    if (const auto bulge = bulge_of(face); bulge && VEC3_is_parallel(axis, bulge->axis, askew))
        return Bed{face, square_to(axis, bulge->centre - bar.round.centre), bulge->radius};
    if (!face.is_flat || std::abs(dot(face.middle.normal, axis)) > askew) return {};
    return Bed{face, -face.middle.normal, HUGE_VAL};
}
static Place touching_place(const Bar& bar, const Bed& bed, const Fit& fit) {
    const auto& [centre, axis, _, radius] = bar.round;
    const Steps steps(bar.to - bar.from, fit.leg, 20); // the plate may lie across a long one
    std::vector<Point3> places;
    for (int i = 0; i < steps.count; ++i) {
        const Point3 p = centre + axis * (bar.from + steps.middle(i)) + bed.down * radius;
        if (bed.face.nearest(p, fit.play())) places.push_back(p);
    }
    if (places.empty()) return {};
    return {places[places.size() / 2], static_cast<double>(places.size()) * steps.length};
}
// How far the bed goes on to either side of the line, up to the depth of its flares, from the narrower one on.
static std::array<double, 2> flares_on(const Bed& bed, const Corner& line, const Vector3& axis) {
    const Point3& p = line.place.middle;
    const Vector3 across = cross(axis, bed.down), below = bed.down * recedes(bed.radius, line.wall);
    const auto reach = [&](double way) {
        return dot(bed.face.finder.nearest(p + across * way + below)->point - p, across) / way * line.wall;
    };
    const auto [narrow, wide] = std::minmax({reach(line.wall), reach(-line.wall)});
    return {narrow, wide};
}
std::vector<Corner> LinesOfBar(const Touch& t, std::vector<Corner>& corners) {
    const Fit& fit = t.search.fit;
    std::vector<Corner> lines;
    for (const Side* s : t.plates[0]->sides_near(t.plates[1]->box, fit.play()))
        for (const Side* below : t.plates[1]->sides_near(s->box, fit.play())) {
            const auto first = bar_of(*s), bar = first ? first : bar_of(*below);
            const auto bed = bar ? bed_below(*bar, first ? *below : *s) : std::nullopt;
            if (!bed) continue;
            const Corner line{.side = {s->tag},
                              .ground = {below->tag},
                              .place = touching_place(*bar, *bed, fit),
                              .wall = filled_depth(bar->round.radius, bed->radius, fit.leg)};
            const auto way_to = [&](const Corner& c) { return c.place.middle - line.place.middle; };
            if (line.place.length <= 2 * fit.leg || // or the bar is modelled in halves, which meet there
                std::ranges::any_of(lines, [&](const Corner& l) { return length(way_to(l)) < fit.leg; }))
                continue;
            const auto [narrow, wide] = flares_on(*bed, line, bar->round.axis);
            const bool lies_at_edge = narrow < 0.98 * line.wall && wide >= 0.98 * line.wall;
            // Below a wide bar the end of a plate stays within the leg for a while, on either side of the line. No
            // fillet is due there: beside the bar it would lie in the flares. One round a hole of that plate is longer.
            std::vector<Corner> left = corners;
            std::erase_if(left, [&](const Corner& c) {
                return (lies_at_edge && narrow >= line.wall / 2) ||
                       (c.place.length <= 2 * line.wall &&
                        std::abs(dot(way_to(c), bar->round.axis)) > 0.4 * line.place.length);
            });
            if (!left.empty() && !lies_at_edge) continue;
            corners = std::move(left);
            lines.push_back(line);
        }
    return lines;
}
} // namespace KYR::Weld::Needed
