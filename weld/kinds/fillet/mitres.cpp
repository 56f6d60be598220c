// Finds the outsides of tubes at their common end, and measures the walls behind them.
#include "weld/kinds/fillet/mitres.h"
#include "host/geometry/curve.h"
#include "weld/base/geometry/cut_down.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
// The sides all round it rise from it, as round the head of a screw that is sunk there.
static bool is_bottom_of_hole(const Side& face, const Plate& plate) {
    // An edge counts when it belongs to a hole of the face, or when another side leaves it upwards
    // by a sine of more than 0.1, about 6 degrees. A single edge with neither means that the face
    // is no bottom.
    return std::ranges::all_of(face.edges, [&](BV_ENTITY_t e) {
        return std::ranges::count(face.hole_edges, e) || std::ranges::any_of(plate.sides, [&](const Side& s) {
                   return &s != &face && std::ranges::count(s.edges, e) &&
                          dot(IntoFace(e, s.face, BVP_EDGE_get_mid_point(e)), face.middle.normal) > 0.1;
               });
    });
}
bool is_end(const Plate& plate, const Joints::Foot& foot) {
    return std::ranges::all_of(sides_of(plate, foot.faces),
                               [&](const Side* s) { return is_end(*s, plate) && !is_bottom_of_hole(*s, plate); });
}
// Between the end and a side may lie a sliver, as of rounded numbers.
static tag_list outside_of(const Plate& tube, const Joints::Foot& foot) {
    tag_list round;
    for (const Side* end : sides_of(tube, foot.faces)) {
        if (end->hole_edges.empty()) continue;
        BV_list rim = end->edges;
        std::erase_if(rim, [&](BV_ENTITY_t e) { return std::ranges::count(end->hole_edges, e) > 0; });
        std::vector<const Side*> beside{end};
        // The rim grows while it is walked, hence the index. The edges of a sliver join it, which
        // leads on to the side behind, and beside sees to it that no side is taken twice and the
        // walk comes to an end.
        for (std::size_t i = 0; i < rim.size(); ++i)
            for (const Side& s : tube.sides) {
                if (!std::ranges::count(s.edges, rim[i]) || std::ranges::count(beside, &s)) continue;
                beside.push_back(&s);
                if (RectangleLike(s.size.amount, s.size.periphery).thickness < touching)
                    rim.insert(rim.end(), s.edges.begin(), s.edges.end());
                else
                    round.push_back(s.tag);
            }
    }
    std::ranges::sort(round);
    return round;
}
static double wall_of(const Plate& tube, const tag_list& ring) {
    double wall = HUGE_VAL;
    for (const Side& s : tube.sides)
        if (std::ranges::count(ring, s.tag)) wall = std::min(wall, metal_behind(tube, s.middle.point, s.middle.normal));
    return wall;
}

std::optional<Mitre> MitreOf(const Plate& a, const Plate& b, const Joints::Feet& feet) {
    for (const auto& both : feet) {
        // The first pair of feet counts at which both plates stand with an end and both have an
        // outside. outside_of finds nothing at an end without a hole, so solid bars give no mitre.
        if (!is_end(a, both[0]) || !is_end(b, both[1])) continue;
        const tag_list own = outside_of(a, both[0]), its = outside_of(b, both[1]);
        if (!own.empty() && !its.empty()) return Mitre{{own, its}, std::min(wall_of(a, own), wall_of(b, its))};
    }
    return {};
}

static double length_beside(const Side& s, const Side& t, double gap) {
    double length = 0;
    // An edge counts with its whole length or not at all, by whether its middle lies nearer to the
    // other side than the gap.
    for (const BV_ENTITY_t e : s.edges)
        if (const auto on = t.finder.nearest(BVP_EDGE_get_mid_point(e)); on && on->distance < gap)
            length += BVP_EDGE_GetLength(e);
    return length;
}
static double room_for_groove(const Plate& plate, const Side& s) { // as deep as the plate, and as wide as the side
    const auto on = GEN_BVTPAD_GetPointAndNormalOnFace(s.face);
    // For a ring, twice the area over the periphery is its width: with diameters of 100 and 80
    // this gives 2 * 2827 / 565 = 10.
    const double wide = s.hole_edges.empty() ? RectangleLike(s.size.amount, s.size.periphery).thickness
                                             : 2 * s.size.amount / s.size.periphery;
    return on ? std::min(metal_behind(plate, on->point, on->normal), wide) : 0;
}
std::vector<Corner> FlushSeams(const Plate& plate, const Plate& other, double gap) {
    std::vector<Corner> seams;
    for (const Side* s : sides_near(plate, other.box, gap))
        for (const Side* t : sides_near(other, s->box, gap)) {
            if (!s->is_flat || !t->is_flat || dot(s->middle.normal, t->middle.normal) < 0.9999) continue;
            const double length = length_beside(*s, *t, gap);
            if (length == 0) continue;
            const double wall = std::min(room_for_groove(plate, *s), room_for_groove(other, *t));
            // Sides that lie beside each other for no longer than the groove would be deep give no
            // seam: a length of 8 with a wall of 10 is left out.
            if (length > wall) seams.push_back({.side = {s->tag}, .ground = {t->tag}, .wall = wall});
        }
    return seams;
}
} // namespace KYR::Weld::Fillet
