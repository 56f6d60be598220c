// Looks along the roundings of plates for room between them.
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/math/search.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/needed/grooves.h"
#include "weld/kinds/needed/walk.h"
#include <algorithm>
#include <ranges>

namespace KYR::Weld::Needed {
// The longest stretch of an edge where a rounding goes over into its neighbours. A post is short beside its rail, and
// the two toes of an angle that end there are none together.
template <class Test> static double smooth_length(const Side& rounding, const Fit& fit, const Test& is_meant) {
    double longest = 0;
    for (const BV_ENTITY_t e : rounding.edges) {
        if (!BV_EDGE_is_smooth(e, 0.01)) continue;
        const CurveEvaluator edge(e);
        const double length = edge.length();
        const Steps steps(length, fit.leg, 5);
        double open = 0;
        for (int i = 0; i < steps.count; ++i) {
            open = is_meant(e, edge.at(edge.parameter_at(steps.middle(i))), steps.length) ? open + steps.length : 0;
            longest = std::max(longest, open);
        }
    }
    return longest;
}
static bool is_in_tube(const Point3& p, const Vector3& across, const Neighbours& beside) { // between its walls
    return std::ranges::any_of(beside.solids, [&](const Neighbour& n) {
        if (!lie_near(n.box, {p, p}, touching)) return false;
        const std::vector<BV_pick> line = BV_BODY_pick_faces(n.Solid(), n.There(p), n.There(p + across) - n.There(p));
        return !line.empty() && line.front().t < 0 && line.back().t > 0;
    });
}
static double recedes(double radius, double aside) { // a plate is flat
    return radius == HUGE_VAL ? 0 : radius - std::sqrt((radius - aside) * (radius + aside));
}
// How deep a flare is to be filled, so that the weld is a leg wide there.
static double filled_depth(double radius, double other_radius, double leg) {
    return Math::most_below(std::min(radius, other_radius), 1e-8,
                            [&](double h) { return recedes(radius, h) + recedes(other_radius, h) < leg; });
}
static double radius_at(const Side& s, const Point3& p, const Vector3& out, double aside) { // where it leads away
    if (s.is_flat) return HUGE_VAL;
    const double fall = std::max(s.finder.nearest(p + out * aside)->distance, 1e-9);
    return (aside * aside / fall - fall) / 2;
}
// The next wall of a hole, a channel or a cut-out may close it. Told beside the end of the rounding, and out of it.
static bool is_in_reach(const std::vector<PointNormal>& mouths, PlateSearch& search) {
    return std::ranges::any_of(std::array{1, 2, 3}, [&](std::size_t quarters) {
        const PointNormal& m = mouths[mouths.size() * quarters / 4];
        return search.is_open_to(m.point, m.normal);
    });
}
namespace {
struct Flare {                  // a short stretch of it
    double length, deep, reach; // as far as the face beside the rounding goes on
    PointNormal mouth;
};
} // namespace
// The face goes on beside the rounding, which leads away from it. One of half a leg is a broken edge still, and welded
// over. Where the border of that face runs aslant, the groove ends: it is as deep all along. Its wall is 0 where there
// is none.
static Corner flare_below(const Side& rounding, const Plate& ground, const Side& t, const Neighbours& taken,
                          PlateSearch& search) {
    const Fit& fit = search.fit;
    constexpr double broken = 0.5 * as_measured; // legs
    const double aside = fit.leg / 2, to_rounding = std::hypot(broken * fit.leg, aside) - broken * fit.leg;
    std::vector<Flare> flares;
    const double longest = smooth_length(rounding, fit, [&](BV_ENTITY_t edge, const CurvePoint& at, double length) {
        const Point3& p = at.point;
        if (!lie_near(t.box, {p, p}, fit.play())) return false;
        const auto here = t.finder.nearest(p, fit.play());
        if (!here || std::abs(dot(at.d1, here->normal)) > 0.01 * Math::length(at.d1)) return false; // it leads away
        const Vector3 out = IntoFace(edge, rounding.face, p);
        const Point3 q = p + out * aside;
        const auto on = rounding.finder.nearest(q, to_rounding);
        if (!on || !t.finder.nearest(q, fit.leg / 4)) return false;
        const FaceHit beside = *t.finder.nearest(on->point);
        const Point3 between = on->point + (beside.point - on->point) * 0.5;
        const double opens = dot(on->point - beside.point, beside.normal) - dot(p - here->point, here->normal);
        if (opens <= fit.leg / 400 || // it fits there, as a pin in its bore
            dot(beside.normal, rounding.finder.nearest(p)->normal) >= -mostly || taken.fill(between))
            return false;
        const double radius = radius_at(rounding, p, out, aside),
                     deep = filled_depth(radius, radius_at(t, here->point, out, aside), fit.leg);
        const Point3 border = t.finder.nearest(p + out * deep)->point;
        if (t.is_flat && !IsOverFlare(ground, border, -here->normal, out, fit)) return false;
        flares.push_back({length, deep, dot(border - p, out), {between + out * radius, out}});
        return true;
    });
    if (is_at_most(longest, short_weld * fit.leg)) return {}; // as the two ends that a groove weld leaves
    std::vector<double> reaches = each(flares, &Flare::reach);
    std::erase_if(flares, [least = 0.98 * Math::fullest_level(reaches)](const Flare& f) { return f.reach < least; });
    double open = 0;
    std::vector<PointNormal> mouths;
    for (const Flare& f : flares) open += f.length, mouths.push_back(f.mouth);
    if (is_at_most(open, short_weld * fit.leg) || !is_in_reach(mouths, search)) return {};
    return {.side = {rounding.tag},
            .ground = {t.tag},
            .place = {mouths[mouths.size() / 2].point, open},
            .wall = flares.front().deep};
}
namespace {
struct Overhang { // of the end of a profile, over a place where a rounding ends beside it
    const Side& end;
    Point3 place;
    Vector3 down, out; // from the end, and out of the rounding
    double deep;

    Vector3 to_end(double inwards) const { // from there, in the plane of the end
        const Point3 p = place - out * inwards;
        const Vector3 way = end.finder.nearest(p)->point - p;
        return way - down * dot(way, down);
    }
    bool follows_rounding() const { // and is neither a wall that hangs beside it, nor the other wall of a tube
        const Vector3 beside = to_end(deep / 4);
        const double outwards = dot(beside, out);
        return outwards <= touching && length(beside - out * outwards) <= touching &&
               (end.hole_edges.empty() || length(to_end(3 * deep)) >= touching);
    }
    double root() const { return dot(to_end(deep), out); } // from where the rounding begins to where the wall does
    Point3 in_groove(double root) const {                  // hardly below the end, beside the root of the weld
        return place - down * (0.98 * deep) - out * (0.9 * (deep - std::max(root, deep / 4)));
    }
};
} // namespace
// The end of a profile reaches over the rounding to the side of the other one, where no fillet has room. A further
// plate on that side leaves a pocket, to which no torch gets, and a wall that stands farther out hangs beside it.
static Corner flare_below_end(const Side& rounding, const Plate& ground, const Side& end, const Neighbours& beside,
                              PlateSearch& search) {
    const Fit& fit = search.fit;
    const Vector3 down = end.middle.normal;
    const auto depth = [&](const Point3& p) { return dot(p - end.middle.point, down); };
    if (std::ranges::none_of(rounding.edges, [&](BV_ENTITY_t e) { // begins where the end rests
            return BV_EDGE_is_smooth(e, 0.01) && std::abs(depth(BVP_EDGE_get_mid_point(e))) < fit.play();
        }))
        return {};
    std::vector<Overhang> places;
    std::vector<PointNormal> mouths;
    const double open = smooth_length(rounding, fit, [&](BV_ENTITY_t, const CurvePoint& at, double) {
        const Point3& p = at.point;
        const double deep = depth(p);
        if (deep < fit.play() || !lie_near(end.box, {p, p}, deep + fit.leg)) return false;
        const Overhang over{end, p, down, rounding.finder.nearest(p)->normal, deep};
        const Point3 above = p + over.out * (fit.leg / 2);
        if (length(over.to_end(0)) >= fit.leg || std::abs(dot(over.out, down)) >= mostly ||
            !IsOverFlare(ground, p - down * deep + over.to_end(0), -down, over.out, fit) || !over.follows_rounding() ||
            beside.fill(above) || is_in_tube(above, cross(over.out, down), beside))
            return false;
        places.push_back(over), mouths.push_back({above, over.out});
        return true;
    });
    if (places.empty()) return {};
    // A groove weld has the same root all along, and ends a little before the corners.
    const double root = std::ranges::max(places | std::views::transform(&Overhang::root));
    const auto filled =
        std::ranges::count_if(places, [&](const Overhang& o) { return beside.fill(o.in_groove(root)); });
    if (2 * filled > std::ssize(places)) return {};
    const Rectangle foot = RectangleLike(end.size().amount, end.size().periphery);
    const bool is_of_tube = !end.hole_edges.empty();
    if (is_at_most(open, short_weld * fit.leg) || (!is_of_tube && foot.is_of_plate() && open < 3 * foot.thickness) ||
        !is_in_reach(mouths, search))
        return {};
    const double deep = std::max(fit.leg, filled_depth(places[0].deep, HUGE_VAL, fit.leg) - std::max(root, 0.));
    return {.side = {rounding.tag},
            .ground = {end.tag},
            .place = {places[places.size() / 2].place, open},
            .wall = is_of_tube ? std::min(deep, 2 * end.size().amount / end.size().periphery) : deep}; // flush with it
}

namespace {
struct Bar {
    BV_round round;
    double from, to; // along its axis, seen from the centre
    Point3 at(double way) const { return round.centre + round.axis * (from + way); }
};
} // namespace
static std::optional<Bar> bulge_of(const Side& s) { // also of a bent plate, or of the rounding of a tube
    const BV_ENTITY_t surface = s.is_flat ? BV_ENTITY_null : BV_FACE_ask_surf(s.face);
    if (s.is_flat || BV_ENTITY_ask_class(surface) != BV_CLASS::cylinder || s.is_hollow()) return {};
    Bar bulge{BV_CYL_ask(surface), HUGE_VAL, -HUGE_VAL};
    for (const BV_ENTITY_t e : s.edges) {
        const double along = dot(BVP_EDGE_get_mid_point(e) - bulge.round.centre, bulge.round.axis);
        bulge.from = std::min(bulge.from, along), bulge.to = std::max(bulge.to, along);
    }
    return bulge;
}
static std::optional<Bar> bar_of(const Side& s) { // of which there is half at radius
    auto bar = bulge_of(s);
    if (bar && s.size().amount < 3 * bar->round.radius * (bar->to - bar->from)) return {};
    return bar;
}
// Below a wide bar the end of a plate stays within the leg for a while, on either side of the line. No fillet is due
// there: beside the bar it would lie in the flares. One round a hole of that plate is longer, and so are those of a lug
// that stands across the bar than the line is.
static bool is_end_of_line(const Corner& corner, const Corner& line, const Vector3& axis, const Plates& plates) {
    const auto leads_along = [&](const Side& s) {
        return s.is_flat && (std::ranges::count(corner.side, s.tag) || std::ranges::count(corner.ground, s.tag)) &&
               !std::ranges::count(line.side, s.tag) && !std::ranges::count(line.ground, s.tag) &&
               std::abs(dot(s.middle.normal, axis)) < 0.99;
    };
    return corner.place.length <= std::min(2 * line.wall, line.place.length) &&
           std::ranges::none_of(plates, [&](const Plate* p) { return std::ranges::any_of(p->sides, leads_along); });
}
namespace {
struct Bed { // of a bar: a plate, another bar, or what is bent
    const Side& face;
    Vector3 down;  // from the axis of the bar
    double radius; // endless where it is flat
};
} // namespace
static std::optional<Bed> bed_below(const Bar& bar, const Side& face) {
    const Vector3& axis = bar.round.axis;
    if (const auto bulge = bulge_of(face)) {
        if (length(cross(axis, bulge->round.axis)) > askew) return {};
        const Vector3 over = bulge->round.centre - bar.round.centre;
        Vector3 down = over - axis * dot(over, axis);
        VEC3_unitize(down);
        return Bed{face, down, bulge->round.radius};
    }
    const Vector3 down = face.middle.normal * -1;
    if (!face.is_flat || std::abs(dot(down, axis)) > askew) return {};
    return Bed{face, down, HUGE_VAL};
}
static Place touching_place(const Bar& bar, const Bed& bed, const Fit& fit) {
    const Steps steps(bar.to - bar.from, fit.leg, 20); // the plate may lie across a long one
    std::vector<Point3> places;
    for (int i = 0; i < steps.count; ++i) {
        const Point3 p = bar.at(steps.middle(i)) + bed.down * bar.round.radius;
        if (lie_near(bed.face.box, {p, p}, fit.play()) && bed.face.finder.nearest(p, fit.play())) places.push_back(p);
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
std::vector<Corner> LinesOfBar(const Plates& plates, std::vector<Corner>& corners, const Fit& fit) {
    std::vector<Corner> lines;
    const auto is_known = [&](const Corner& line) { // a bar may be modelled in halves, which meet there
        return std::ranges::any_of(
            lines, [&](const Corner& l) { return distance(l.place.middle, line.place.middle) < fit.leg; });
    };
    for (const Side* s : plates[0]->sides_near(plates[1]->box, fit.play()))
        for (const Side* t : plates[1]->sides_near(s->box, fit.play())) {
            const auto first = bar_of(*s), second = bar_of(*t);
            if (!first && !second) continue;
            const Bar& bar = first ? *first : *second;
            const auto bed = bed_below(bar, first ? *t : *s);
            if (!bed) continue;
            const Corner line{.side = {s->tag},
                              .ground = {t->tag},
                              .place = touching_place(bar, *bed, fit),
                              .wall = filled_depth(bar.round.radius, bed->radius, fit.leg)};
            if (line.place.length <= 2 * fit.leg || is_known(line)) continue;
            const auto [narrow, wide] = flares_on(*bed, line, bar.round.axis);
            const bool is_cut_off = narrow < 0.98 * line.wall, lies_at_edge = is_cut_off && wide >= 0.98 * line.wall;
            if (is_cut_off && !bed->face.is_flat) continue; // as by the end of a tube's rounding
            std::vector<Corner> left = corners;
            std::erase_if(left, [&](const Corner& c) {
                return is_end_of_line(c, line, bar.round.axis, plates) || (lies_at_edge && narrow >= line.wall / 2);
            });
            if (!left.empty() && !lies_at_edge) continue;
            corners = std::move(left);
            lines.push_back(line);
        }
    return lines;
}
std::vector<Corner> FlaresBeside(PlateSearch& search, const Plates& plates) {
    const Fit& fit = search.fit;
    const Neighbours beside =
        NeighboursOf({plates[0]->tag, plates[1]->tag},
                     FACETOPS_increase_box_3d(common_box(plates[0]->box, plates[1]->box), fit.leg));
    std::vector<Corner> flares;
    const auto look = [&](const Side& rounding, const Plate& ground, const Side& t) {
        const Corner flare = t.is_flat && t.is_end() ? flare_below_end(rounding, ground, t, beside, search)
                                                     : flare_below(rounding, ground, t, beside, search);
        if (flare.wall > 0) flares.push_back(flare);
    };
    for (const Side* s : plates[0]->sides_near(plates[1]->box, fit.play()))
        for (const Side* t : plates[1]->sides_near(s->box, fit.play())) {
            if (!s->is_flat && !bar_of(*s)) look(*s, *plates[0], *t);
            if (s->is_flat && !t->is_flat && !bar_of(*t)) look(*t, *plates[1], *s);
        }
    return flares;
}
} // namespace KYR::Weld::Needed
