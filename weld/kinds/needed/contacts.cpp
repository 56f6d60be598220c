// Tells ends from sides, and finds the holes that go on from plate to plate.
#include "weld/kinds/needed/contacts.h"
#include "host/geometry/curve.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/kinds/joint/foot.h"
#include <algorithm>

namespace KYR::Weld::Needed {
double Contact::share() const {
    const auto share_of = [&](int k) { return length[k] / total(side[k]->edges, BVP_EDGE_GetLength); };
    return std::max(share_of(0), share_of(1));
}
void Contacts::Add(const Side& own, const Side& other, double length, bool is_second) {
    const std::array side{is_second ? &other : &own, is_second ? &own : &other};
    auto known = std::ranges::find(*this, side, &Contact::side);
    if (known == end()) known = insert(known, {side});
    known->length[is_second] += length;
}
void Contacts::TellBottoms(const Plates& plates) { // walls rise all round it, whether it is in pieces or not
    for (Contact& c : *this)
        for (const int k : both)
            c.is_bottom[k] =
                c.side[k]->is_flat && std::ranges::all_of(c.side[k]->edges, [&, &floor = *c.side[k]](BV_ENTITY_t e) {
                    const Point3 p = BVP_EDGE_get_mid_point(e);
                    const Vector3 into = IntoFace(e, floor.face, p);
                    return std::ranges::count(floor.hole_edges, e) ||
                           plates[k]->way_to_surface(p + (into + floor.middle.normal) * 1e-4, -into) < HUGE_VAL;
                });
}

static int standing_at(const Contact& c, const Plates& plates) {
    return Joints::StandingOf({c.is_end(0), c.is_end(1)}, {c.side[0]->size().amount, c.side[1]->size().amount},
                              [&](int plate) { return plates[plate]->volume; });
}
Contacts::Standing Contacts::AskStanding(const Plates& plates) const {
    if (empty()) return {};
    // What stands on one place as much as it lies on the next, such as a screw, lies there.
    const Contact& most = std::ranges::max(*this, {}, [&](const Contact& c) {
        return std::pair(std::llround(c.share() * 1e6), !c.is_end(standing_at(c, plates)));
    });
    const int plate = standing_at(most, plates);
    return {plate, most.is_end(plate)};
}
bool Contacts::AreInLine() const {
    double most = 0;
    for (const Contact& c : *this) most = std::max(most, c.share());
    return std::ranges::any_of(*this, [&](const Contact& c) { return 1.5 * c.share() > most && c.are_ends(); });
}

// ---- bolts and screws ---------------------------------------------------------------------------------------------

static bool are_coaxial(const Side& a, const Side& b) {
    constexpr double clearance = 0.002;
    const auto own = a.axis(), its = b.axis();
    return own && its && VEC3_is_parallel(own->direction, its->direction, std::sin(5 * degrees)) &&
           length(cross(own->point - its->point, own->direction)) < clearance;
}
static bool goes_half_round(const Side& s) { // unlike a rounding in the corner of a tube
    return std::ranges::any_of(s.edges, [&](BV_ENTITY_t e) {
        return dot(BVP_FACE_evaluate_normal(s.face, CurveEvaluator(e).at_share(0.25).point), s.middle.normal) < hardly;
    });
}
// The round sides of the one that go on in holes of the other: shanks, and its own holes. Across a hole there is its
// other wall, and none across the end of a tube that is cut to a pipe.
static Sides round_in_holes(const Contact& c, const Plates& plates, int own) {
    const Side& target = *c.side[1 - own];
    Sides found;
    for (const Side& hole : plates[1 - own]->sides)
        if (const auto axis = hole.axis();
            axis && &hole != &target && hole.hangs_on(target) && hole.is_hollow() && goes_half_round(hole) &&
            std::abs(dot(target.nearest(hole.middle.point)->normal, axis->direction)) > mostly &&
            plates[1 - own]->way_to_surface(hole.middle.point + hole.middle.normal * 1e-4, hole.middle.normal) <
                HUGE_VAL)
            for (const Side& s : plates[own]->sides)
                if (are_coaxial(s, hole)) found.push_back(&s);
    return found;
}
// Below its head there may be a rounding. The rim of a pad, or of a ring that is cut into the head, is round, too, but
// rises above the plate. That may be round, as the wall of a tank: the middle of such a wavy rim lies off it, and only
// its borders tell how high it is.
static bool lies_below(const Side& shank, const Side& target) {
    double high = 0;
    for (const BV_ENTITY_t edge : shank.edges) {
        const Point3 p = BVP_EDGE_get_mid_point(edge);
        const FaceHit below = *target.finder.nearest(p);
        high += dot(p - below.point, below.normal);
    }
    return high < 0;
}
tag_t Contacts::AskScrew(const Plates& plates) const {
    for (const Contact& c : *this)
        for (const int k : both)
            for (const Side* shank : round_in_holes(c, plates, k))
                if (!shank->is_hollow() && lies_below(*shank, *c.side[1 - k])) return plates[k]->tag;
    return 0;
}
bool Contacts::AreBolted(const Plates& plates) const {
    return std::ranges::any_of(*this, [&](const Contact& c) {
        Sides holes = round_in_holes(c, plates, 0);
        std::erase_if(holes, [&](const Side* s) { return !s->is_hollow() || !s->hangs_on(*c.side[0]); });
        return std::ranges::any_of(holes, [&](const Side* hole) { return !are_coaxial(*hole, *holes[0]); });
    });
}
} // namespace KYR::Weld::Needed
