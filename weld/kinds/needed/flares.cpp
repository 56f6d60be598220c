// Finds the lines along which a side that bulges comes near a face of the other plate, as the rounding of a tube does
// or a round bar. Beside each of them a flare opens.
#include "host/geometry/curve.h"
#include "host/math/grain.h"
#include "host/math/search.h"
#include "host/math/unit.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/needed/touch.h"
#include <algorithm>

namespace KYR::Weld::Needed {
namespace {
// A side as a cylinder, though some systems tell it as a free form.
std::optional<BV_round> bulge_of(const Side& s) {
    if (s.is_flat || s.is_hollow()) return {};
    std::vector<PointNormal> border;
    for (const BV_ENTITY_t e : s.edges)
        for (const double share : {0.25, 0.5}) {
            const Point3 p = CurveEvaluator(e).at_share(share).point;
            border.push_back({p, BVP_FACE_evaluate_normal(s.face, p)});
        }
    const auto axis = GrainOf(each(border, &PointNormal::normal), 0.02);
    if (!axis) return {};
    const Vector3& normal = s.middle.normal;
    const PointNormal turned =
        std::ranges::min(border, {}, [&](const PointNormal& p) { return dot(p.normal, normal); });
    const Vector3 turn = turned.normal - normal;
    const double radius =
        dot(turned.point - s.middle.point, turn) / dot(turn, turn); // the normals of both meet on the axis
    return BV_round{s.middle.point - normal * radius, *axis, normal, radius};
}
double recedes(double radius, double aside) { // a plate is flat
    return radius == HUGE_VAL ? 0 : radius - std::sqrt((radius - aside) * (radius + aside));
}
struct Flare {
    const Plate& ground;     // that bulges
    const Side &side, &face; // of that, and of the other plate
    Point3 start;            // of the line
    Vector3 along, up, out;  // up: out of the side, and into the face; out: away from the line
    double length, radius, other_radius;
    double deep; // where it is a leg wide
    // How far the face lies over it: the end of a tube does with its wall only.
    std::array<double, 2> covered(const Point3& top) const {
        std::vector<std::array<double, 2>> parts;
        for (const Skin::Cut& c : face.cut(top, along)) {
            if (dot(c.normal, up) >= 0) continue; // beyond the middle of a tube
            const auto [from, to] = std::minmax({dot(c.from - top, out), dot(c.to - top, out)});
            parts.push_back({from, to});
        }
        std::ranges::sort(parts);
        std::array over{0., 0.};
        for (const auto& [from, to] : parts)
            if (from <= over[1] + touching)
                over[1] = std::max(over[1], to);
            else if (face.is_flat && (from < deep || face.is_end()))
                over = {from, to};
        return over;
    }
    double wall(const Point3& top, const Fit& fit) const { // how deep a groove goes
        const auto [from, to] = covered(top); // a profile may begin beyond the place where they would touch
        return face.is_end() ? std::min(std::max(fit.leg, deep - from), to - from) : deep;
    }
    std::optional<Spot> place(const Point3& top, double length, const Fit& fit) const { // where no fillet has room
        const auto [from, to] = covered(top);
        const double reach = std::min(to, from < deep ? deep : radius), aside = std::lerp(from, reach, 0.7),
                     low = recedes(radius, aside), high = recedes(other_radius, aside);
        Spot s{top, top + out * aside + up * ((high - low) / 2), along, length};
        s.side = {&side, &face}, s.way = {out, out}, s.normal = {up, -up}, s.reach = reach;
        s.mouth = top + out * (radius + fit.leg / 2) - up * (fit.leg / 2) - s.at;
        const auto beside = side.nearest(s.at, (low + high) / 2 + fit.most_play());
        const bool is_open = from < reach && side.is_near(top, fit.play()) && beside &&
                             std::abs(dot(beside->point - s.at, along)) < 1e-4 && // else it has ended before
                             (!face.is_flat || IsOverFlare(ground, top + out * reach, up, out, fit));
        return is_open ? std::optional(s) : std::nullopt;
    }
    std::vector<Run> runs(const Touch& t) const {
        const Fit& fit = t.search.fit;
        Spots places;
        const Steps steps(length, std::max(fit.leg, length / 200));
        for (int i = 0; i < steps.count; ++i)
            if (auto s = place(start + along * steps.middle(i), steps.length, fit)) {
                for (const Neighbour& n : t.welds) // or one lies before it
                    if (t.search.skin(n).way_to_surface(s->at, out) < radius) s->is_welded = true, s->weld = n.weld;
                places.push_back(*s);
            }
        const double reach = places.empty() ? 0 : std::ranges::max(each(places, &Spot::reach));
        std::erase_if(places, [&](const Spot& s) { return s.reach < 0.95 * reach; }); // it is as deep all along
        return RunsOf(places);
    }
};
std::vector<Flare> flares_between(const Plates& plates, const Fit& fit) {
    std::vector<Flare> flares;
    const auto add_beside = [&](int k, const Side& s, const BV_round& b, const Side& face) {
        const auto other = k == 0 ? bulge_of(face) : std::nullopt; // two that bulge are found once
        const Vector3 normal = face.middle.normal;
        if (other ? !VEC3_is_parallel(b.axis, other->axis, askew)
                  : !face.is_flat || std::abs(dot(b.axis, normal)) > askew)
            return;
        const Vector3 up = square_to(b.axis, other ? other->centre - b.centre : -normal);
        const Point3 nearest = other ? other->centre - up * other->radius : face.middle.point;
        const bool is_broken_edge = is_at_most(b.radius, fit.leg / 2) && !face.is_end(); // and welded over
        if (is_broken_edge || std::abs(dot(nearest - b.centre, up) - b.radius) > fit.play()) return;
        const Box3 common = common_box(s.box, face.box);
        const Vector3 size = common.hi - common.lo;
        const double length = std::abs(b.axis.x) * size.x + std::abs(b.axis.y) * size.y + std::abs(b.axis.z) * size.z,
                     start = dot(middle(common.lo, common.hi) - b.centre, b.axis) - length / 2,
                     other_radius = other ? other->radius : HUGE_VAL,
                     deep = Math::most_below(std::min(b.radius, other_radius), 1e-8, [&](double aside) {
                         return recedes(b.radius, aside) + recedes(other_radius, aside) < fit.leg;
                     });
        for (const double way : {-1, 1})
            if (length > 0)
                flares.push_back({*plates[k], s, face, b.centre + b.axis * start + up * b.radius, b.axis, up,
                                  cross(b.axis, up) * way, length, b.radius, other_radius, deep});
    };
    for (const int k : both)
        for (const Side* s : plates[k]->sides_near(plates[1 - k]->box, fit.play()))
            if (const auto bulge = bulge_of(*s))
                for (const Side* face : plates[1 - k]->sides_near(s->box, fit.play())) add_beside(k, *s, *bulge, *face);
    return flares;
}
// The foot of a tube as wide as the one below it turns over the rounding of that: neither a fillet nor a groove goes on
// round there.
bool leaves_corner(const Flare& f, const Plate& standing, const Touch& t) {
    const Fit& fit = t.search.fit;
    const auto has_fillet = [&](const Side& s, double length) { // round most of it
        return total(t.corners, [&](const Run& r) { return std::ranges::count(r.side, &s) ? r.length : 0; }) >
               length / 2;
    };
    return f.face.is_end() && std::ranges::any_of(standing.sides, [&](const Side& s) {
               return s.leads_into_flat() && !s.is_hollow() && std::ranges::any_of(s.edges, [&](BV_ENTITY_t e) {
                          const double off = f.side.way_off(BVP_EDGE_get_mid_point(e), f.radius);
                          return std::ranges::count(f.face.edges, e) && off > fit.play() && off < f.radius &&
                                 is_missed(BVP_EDGE_GetLength(e), fit.leg, Bare::between_welds) &&
                                 !has_fillet(s, BVP_EDGE_GetLength(e));
                      });
           });
}
} // namespace

std::vector<Corner> FlaresBeside(Touch& t) {
    const Fit& fit = t.search.fit;
    const auto is_grooved = [&](const Run& r) {
        return std::ranges::any_of(t.welds, [&](const Neighbour& n) { return n.weld == r.weld && IsGrooveWeld(n); });
    };
    // What only touches along a line is welded before others are put on.
    const tag_list first = t.contacts.Rest() ? tag_list{} : tag_list{t.plates[0]->tag, t.plates[1]->tag};
    const auto is_closed = [&](const Run& r) { // by more than a narrow bar that crosses it
        int closed = 0;
        for (double at = 0.1; at < 0.95 && closed < 3; at += 0.1) closed += !t.search.is_open_at(r.place(at), first);
        return closed == 3;
    };
    std::vector<Corner> named;
    for (const Flare& f : flares_between(t.plates, fit)) {
        std::vector<Run> runs = f.runs(t);
        Runs open;
        for (Run& r : runs)
            if (!r.is_welded) open.push_back(&r);
        LeaveGaps({open}, runs, fit.leg);
        for (Run& r : runs) {
            const char* why_not = r.is_welded                                   ? "it is welded"
                                  : *r.verdict.rule                             ? r.verdict.rule
                                  : !is_missed(r.length, fit.leg, Bare::across) ? "it is short"
                                  : is_closed(r)                                ? "no torch gets there"
                                                                                : nullptr;
            r.verdict = {
                {}, why_not ? why_not : "a rounding falls away there", r.length, most_bare(fit.leg, Bare::across)};
            t.flares.push_back(r);
            if (!why_not || is_grooved(r)) t.leaves_corners |= leaves_corner(f, *t.plates[&f.ground == t.plates[0]], t);
            if (why_not) continue;
            // The slit in which it begins is no corner.
            std::erase_if(t.corners, [&](const Run& c) { return std::ranges::is_permutation(c.side, r.side); });
            if (named.empty() || named.back().side[0] != f.side.tag || named.back().ground[0] != f.face.tag)
                named.push_back({.side = {f.side.tag},
                                 .ground = {f.face.tag},
                                 .place = {middle(r.places.front().root, r.places.back().root), r.length},
                                 .wall = f.wall(r.root, fit)});
        }
    }
    return named;
}
} // namespace KYR::Weld::Needed
