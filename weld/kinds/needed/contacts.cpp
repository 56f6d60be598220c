// Tells ends from sides, and finds the holes that go on from plate to plate.
#include "weld/kinds/needed/contacts.h"
#include "weld/base/geometry/cut_down.h"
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

// An end stands on a side. Else the smaller side rests on the larger one, and of equal ones the smaller plate goes
// first.
static int standing_at(const Contact& c, const Plates& plates) {
    if (const bool is_end = c.is_end(1); is_end != c.is_end(0)) return is_end;
    const double own = c.side[0]->size().amount, its = c.side[1]->size().amount;
    return Joints::IsLess(own, its) || Joints::IsLess(its, own) ? its < own
                                                                : plates[1]->volume < 0.999 * plates[0]->volume;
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

static Sides holes_in(const Side& face, const Plate& plate) {
    Sides holes;
    for (const Side& s : plate.sides)
        if (const auto axis = s.axis(); axis && &s != &face && s.hangs_on(face) && s.is_hollow() &&
                                        std::abs(dot(face.nearest(s.middle.point)->normal, axis->direction)) > mostly)
            holes.push_back(&s);
    return holes;
}
static bool goes_on_in(const Side& wall, const Sides& holes) { // that of a hole, or of a shank
    constexpr double clearance = 0.002;
    const auto own = wall.axis();
    return own && std::ranges::any_of(holes, [&](const Side* hole) {
               const auto axis = hole->axis();
               return VEC3_is_parallel(axis->direction, own->direction, std::sin(5 * degrees)) &&
                      length(cross(axis->point - own->point, axis->direction)) < clearance;
           });
}
// Below its head there may be a rounding. A ring that is cut into that has a round wall, too, but above the plate.
static bool has_shank(const Plate& screw, const Side& target, const Sides& holes) {
    return !holes.empty() && std::ranges::any_of(screw.sides, [&](const Side& shank) {
        if (!goes_on_in(shank, holes) || shank.is_hollow()) return false;
        const FaceHit above = *target.finder.nearest(shank.middle.point); // which may be round, as the wall of a tank
        return dot(above.point - shank.middle.point, above.normal) > 0;
    });
}
tag_t Contacts::AskScrew(const Plates& plates) const {
    for (const Contact& c : *this)
        for (const int k : both) {
            const Side& target = *c.side[1 - k];
            if (has_shank(*plates[k], target, holes_in(target, *plates[1 - k]))) return plates[k]->tag;
        }
    return 0;
}
bool Contacts::AreBolted(const Plates& plates) const {
    return std::ranges::any_of(*this, [&](const Contact& c) {
        const Sides below = holes_in(*c.side[1], *plates[1]);
        Sides through = holes_in(*c.side[0], *plates[0]);
        std::erase_if(through, [&](const Side* hole) { return !goes_on_in(*hole, below); });
        return std::ranges::any_of(through, [&](const Side* hole) { return !goes_on_in(*hole, {through[0]}); });
    });
}
} // namespace KYR::Weld::Needed
