// Looks along the roundings of plates for room between them.
#include "weld/kinds/fillet/flares.h"
#include "host/geometry/curve.h"
#include "weld/base/geometry/cut_down.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
// Places on the edges where a rounding goes over into its neighbours. A post is short beside its rail.
template <class Test> static double smooth_length(const Side& rounding, const Fit& fit, const Test& is_meant) {
    double total = 0;
    for (const BV_ENTITY_t e : rounding.edges) {
        if (!BV_EDGE_is_smooth(e, 0.01)) continue;
        const CurveEvaluator edge(e);
        const double length = edge.length();
        const int steps = std::clamp(static_cast<int>(std::ceil(length / fit.leg)), 5, 2000);
        for (int i = 0; i < steps; ++i)
            if (is_meant(e, edge.at(edge.parameter_at((i + 0.5) / steps * length)).point)) total += length / steps;
    }
    return total;
}
static bool is_taken(const Point3& p, const Neighbours& beside) { // by a further plate, or a groove weld
    return std::ranges::any_of(beside.solids, [&](const Neighbour& n) {
        return lie_near(n.box, {p, p}, touching) && BV_BODY_contains_vector(n.Solid(), n.There(p));
    });
}
// The face goes on beside the rounding, which leads away from it.
static double flare_below(const Side& rounding, const Side& t, const Neighbours& taken, const Fit& fit) {
    return smooth_length(rounding, fit, [&](BV_ENTITY_t edge, const Point3& p) {
        if (!lie_near(t.box, {p, p}, fit.gap)) return false;
        const auto here = t.finder.nearest(p, fit.gap);
        if (!here) return false;
        const Point3 q = p + IntoFace(edge, rounding.face, p) * (fit.leg / 2);
        const auto on = rounding.finder.nearest(q, fit.leg / 8); // a broken edge is welded over
        if (!on || !t.finder.nearest(q, fit.leg / 4)) return false;
        const FaceHit beside = *t.finder.nearest(on->point);
        return beside.distance - here->distance > fit.leg / 400 && // else it fits there, as a pin in its bore
               dot(beside.normal, rounding.finder.nearest(p)->normal) < -0.7 &&
               !is_taken(on->point + (beside.point - on->point) * 0.5, taken);
    });
}
// The end of a profile reaches over the rounding to the side of the other one, where no fillet has room. A further
// plate on that side leaves a pocket, to which no torch gets, and a wall that stands farther out hangs beside it.
static double flare_below_end(const Side& rounding, const Side& end, const Neighbours& beside, const Fit& fit) {
    const Vector3 down = end.middle.normal;
    const auto depth = [&](const Point3& p) { return dot(p - end.middle.point, down); };
    if (std::ranges::none_of(rounding.edges, [&](BV_ENTITY_t e) { // begins where the end rests
            return BV_EDGE_is_smooth(e, 0.01) && std::abs(depth(BVP_EDGE_get_mid_point(e))) < fit.gap;
        }))
        return 0;
    int filled = 0, free = 0; // places; a groove weld ends a little before the corners
    const double open = smooth_length(rounding, fit, [&](BV_ENTITY_t, const Point3& p) {
        const double deep = depth(p);
        if (deep < fit.gap || !lie_near(end.box, {p, p}, deep + fit.leg)) return false;
        const Vector3 way = p - end.finder.nearest(p)->point, out = rounding.finder.nearest(p)->normal;
        const auto end_above = [&](double inwards) { // in the plane of the end, from there
            const Vector3 to_end = end.finder.nearest(p - out * inwards)->point - (p - out * inwards);
            return to_end - down * dot(to_end, down);
        };
        const Vector3 beside_it = end_above(deep / 4);
        const double outwards = dot(beside_it, out);
        const bool runs_across =
            !end.hole_edges.empty() && length(end_above(3 * deep)) < touching; // a tube's other wall
        if (runs_across || outwards > touching || length(beside_it - out * outwards) > touching ||
            length(way - down * dot(way, down)) >= 0.7 * fit.leg || std::abs(dot(out, down)) >= 0.5 ||
            is_taken(p + out * (fit.leg / 2), beside))
            return false;
        const double begins = std::max(dot(end_above(deep), out), deep / 4);
        const Point3 root = p - down * deep - out * (deep - begins);
        ++(is_taken(root + (down + out) * (deep / 50), beside) ? filled : free);
        return true;
    });
    if (filled > free) return 0;
    const Rectangle foot = RectangleLike(end.size.amount, end.size.periphery);
    return end.hole_edges.empty() && foot.is_of_plate() && open < 3 * foot.thickness ? 0 : open; // a narrow end
}
std::vector<Corner> FlaresBeside(const Plate& plate, const Plate& other, const Neighbours& beside, const Fit& fit) {
    std::vector<Corner> flares;
    const auto look = [&](const Side& rounding, const Side& t, const Plate& its) {
        const double open = t.is_flat && is_end(t, its) ? flare_below_end(rounding, t, beside, fit)
                                                        : flare_below(rounding, t, beside, fit);
        if (open > 2 * fit.leg) flares.push_back({{rounding.tag}, {t.tag}});
    };
    for (const Side* s : sides_near(plate, other.box, fit.gap))
        for (const Side* t : sides_near(other, s->box, fit.gap)) {
            if (!s->is_flat) look(*s, *t, other);
            if (s->is_flat && !t->is_flat) look(*t, *s, plate);
        }
    return flares;
}
} // namespace KYR::Weld::Fillet
