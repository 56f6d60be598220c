// One stands or lies on the other, they lie end to end, cross, only touch, or end short of each other.
#include "host/kernel/near.h"
#include "host/math/unit.h"
#include "host/part/measure.h"
#include "weld/kinds/needed/stands.h"
#include "weld/kinds/needed/touch.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace KYR::Weld::Needed {
constexpr double a_little = 1e-4, widest_play = 0.0015; // of plates that are meant to lie on each other
// One of the two ends before a side of the other one, or sheets lap with play.
bool ends_short(PlateSearch& search, const Plate& plate, const Plate& other, const BV_range_r& gap) {
    const auto side_across = [](const Plate& own, const Point3& p, const Point3& beyond) {
        const Side* found = nullptr;
        double most = mostly * distance(p, beyond);
        for (const Side* s : own.sides_near({p, p}, a_little))
            if (const auto on = s->finder.nearest(p, a_little); on && dot(on->normal, beyond - p) > most)
                most = dot(on->normal, beyond - p), found = s;
        return found;
    };
    // In a mitre the end lies on a further member, and that on the other one.
    const auto is_free = [&](const Plate& own, const Side& side, const Plate& beyond) {
        const auto on = GEN_BVTPAD_GetPointAndNormalOnFace(side.face);
        const Point3 p = on ? on->point + on->normal * a_little : Point3{};
        return !on || std::ranges::none_of(NeighboursOf({own.tag, beyond.tag}, {p, p}).solids, [&](const Neighbour& n) {
            return n.Holds(p) && (n.weld || search.are_met(n.shown, beyond.tag));
        });
    };
    const Side *a = side_across(plate, gap.a.point, gap.b.point), *b = side_across(other, gap.b.point, gap.a.point);
    if (!a || !b) return false;
    const bool ends = a->is_end(), other_ends = b->is_end(),
               are_sheets = !ends && !other_ends && gap.distance < widest_play && a->is_flat && b->is_flat;
    return (ends != other_ends || are_sheets) && (other_ends || is_free(plate, *a, other)) &&
           (ends || is_free(other, *b, plate));
}

namespace {
std::vector<Neighbour> welds_between(PlateSearch& search, const Plate& a, const Plate& b) {
    std::vector<Neighbour> welds = BodiesNear(common_box(FACETOPS_increase_box_3d(a.box, touching),
                                                         FACETOPS_increase_box_3d(b.box, touching))); // it touches both
    std::erase_if(welds, [&](const Neighbour& n) {
        return !n.weld || !std::ranges::count(search.joined_by(n), a.tag) ||
               !std::ranges::count(search.joined_by(n), b.tag);
    });
    return welds;
}

bool run_into_each_other(const Plates& plates, double deep) {
    return std::ranges::any_of(both, [&](int k) { return plates[k]->reaches_into(*plates[1 - k], deep); });
}
// They touch, and no face rests on another.
void tell_line(PlatePair& pair, const Touch& t) {
    pair.grooves = std::exchange(pair.flares, {});
    // They close what lies across the ends of the line, and beside it, but for an edge within the flare.
    const auto is_closed = [&](const Corner& c) {
        return c.due == Due::Line && std::ranges::all_of(pair.grooves, [&](const Corner& line) {
                   return distance(c.place.middle, line.place.middle) > line.wall / 2;
               });
    };
    if (!pair.grooves.empty()) std::erase_if(pair.corners, is_closed);
    pair.meeting = !pair.grooves.empty() || !pair.corners.empty()         ? Meeting::AlongLine
                   : run_into_each_other(t.plates, t.search.fit.leg / 50) ? Meeting::Crossing
                                                                          : Meeting::InPoint; // as thin sheets do
}

// What a groove weld closes as well, such as a step, or the roundings beside a flush side.
void leave_to_grooves(PlatePair& pair, const Plates& plates, double beside) {
    const auto is_near = [&](const tag_list& faces, const Point3& p, double reach) {
        return std::ranges::any_of(plates, [&](const Plate* plate) {
            return std::ranges::any_of(plate->sides, [&](const Side& s) {
                return std::ranges::count(faces, s.tag) && s.finder.nearest(p, reach);
            });
        });
    };
    const auto is_closed = [&](const Corner& c) {
        const Point3& p = c.place.middle;
        return std::ranges::any_of(pair.grooves, [&](const Corner& g) { // at a step one side of it lies farther off
            const double deep = g.wall + beside;
            return is_near(g.side, p, 2 * deep) && is_near(g.ground, p, 2 * deep) &&
                   (is_near(g.side, p, deep) || is_near(g.ground, p, deep));
        });
    };
    std::erase_if(pair.corners, [&](const Corner& c) { return c.due == Due::Line && is_closed(c); });
    std::erase_if(pair.flares, is_closed);
}

bool is_open_outside_only(const PlatePair& pair, const Touch& t) { // as round the lid of a tube
    return !pair.corners.empty() && std::ranges::none_of(t.corners, &Run::is_welded) &&
           std::ranges::all_of(pair.corners, [](const Corner& c) { return c.due == Due::Hollow; });
}
// A further plate covers all corners, or there are none, as between a neck and its shell below a pad. Nothing opens
// round a pin or a screw that is sunk in the other plate.
bool have_no_corner(const PlatePair& pair, const Touch& t) {
    const auto is_small_hole = [&](const Side& s, const Plate& plate) {
        const auto axis = s.is_hollow() ? s.axis() : std::nullopt;
        return axis && is_at_most(HoleBehind(plate, s, axis->direction).thickness, for_a_screw);
    };
    return pair.corners.empty() && std::ranges::none_of(t.corners, &Run::is_welded) &&
           std::ranges::none_of(t.contacts, [&](const Contact& c) {
               return is_small_hole(*c.side[0], *t.plates[0]) || is_small_hole(*c.side[1], *t.plates[1]);
           });
}
// Where their sides are flush, or cut to each other.
bool groove_seams(PlatePair& pair, Touch& t) {
    const bool is_lid = is_open_outside_only(pair, t);
    const bool is_butted =
        t.standing >= 0 && !t.contacts.AreInLine() && !is_lid; // flush with a side of the other, as tubes may be
    const bool is_held_lap =                                   // and no cap, which is flush all round
        is_butted && pair.type == FILLWELD_joint::lap && t.has_outside;
    Seams seams;
    if (is_lid || have_no_corner(pair, t) ||
        ((t.is_butted || std::ranges::any_of(t.contacts, &Contact::are_cut)) && !is_held_lap))
        seams = SeamsBetween(t, is_butted);
    if (seams.grooves.empty() && !(t.is_butted && t.standing < 0)) return false;
    pair.meeting = seams.are_flush && !is_butted ? Meeting::InLine : Meeting::Mitred;
    pair.comes_first = pair.meeting == Meeting::InLine && seams.run_past_end;
    pair.leaves_corners |= seams.leaves_corners;
    pair.grooves = std::move(seams.grooves);
    if (!is_butted) return true;
    // A bevel groove cuts the second plate: that which ends at the side of the other, or else the rim of a cap.
    const int is_cut = seams.run_past_end ? t.standing : 1 - t.standing;
    for (Corner& groove : pair.grooves)
        if (is_cut == 0) std::swap(groove.side, groove.ground);
    return true;
}

// A plug in the end of a tube, or plates of one outline that lie on each other, as washers do: outside, nothing but
// their edges is left for a weld.
bool have_rims_only(const PlatePair& pair, const Touch& t) {
    const auto is_hole = [](const Corner& c) { return c.due == Due::Hole; };
    const bool are_free = std::ranges::all_of(pair.corners, is_hole) && t.welds.empty(),
               lie_inside = t.standing >= 0 && !t.has_outside; // as the corner of a ring on a disc
    return pair.flares.empty() && std::ranges::none_of(t.welds, IsGrooveWeld) &&
           std::ranges::all_of(t.contacts, &Contact::are_sides) &&
           (is_open_outside_only(pair, t) ||
            ((are_free || lie_inside) && std::ranges::any_of(t.contacts, &Contact::are_cut)));
}

// How plates meet that touch, and where groove welds go.
void tell_meeting(PlatePair& pair, Touch& t) {
    WalkEdges(t);
    pair.screw = t.contacts.AskScrew(t.plates);
    if (t.search.with_joint.contains({pair.plate, pair.other})) return;
    t.is_butted = t.contacts.AreInLine() && !pair.screw;
    std::vector<Corner> flares = FlaresBeside(t);
    TellCorners(pair, t);
    // A sharp lid runs into the roundings of its tube, and is welded all the same.
    const double deep = pair.corners.empty() ? t.search.fit.play() : t.search.fit.leg;
    if (!pair.is_joined && run_into_each_other(t.plates, deep)) {
        pair.meeting = Meeting::Crossing;
        return pair.corners.clear();
    }
    if (t.contacts.AreBolted(t.plates)) { // and nobody welds them unasked
        pair.is_joined = true;
        return pair.corners.clear();
    }
    if (pair.meeting == Meeting::Bevelled) pair.grooves = {GrooveBeyondBevels(t)};
    if (pair.meeting != Meeting::Resting) return;
    pair.leaves_corners = t.leaves_corners;
    const bool has_seams = groove_seams(pair, t);
    pair.flares = std::move(flares);
    if (!has_seams && have_rims_only(pair, t)) {
        pair.grooves = RimsBetween(t);
        if (!pair.grooves.empty()) pair.meeting = Meeting::InLine;
    }
    if (has_seams || !pair.grooves.empty()) return leave_to_grooves(pair, t.plates, t.search.fit.play());
    const bool have_fold = std::ranges::any_of(t.corners, &Run::is_between_flats);
    if (!pair.is_joined && !have_fold && !t.contacts.Rest()) tell_line(pair, t);
}
} // namespace

std::vector<PlatePair> met_by(PlateSearch& search, const Plate& plate, const Plate& other) {
    if (!BV_TOPOL_are_near(plate.solid, other.solid, search.fit.leg)) return {};
    Touch touch{search, {&plate, &other}, welds_between(search, plate, other)};
    PlatePair pair{.plate = plate.tag, .other = other.tag, .is_joined = !touch.welds.empty()};
    if (BV_TOPOL_are_near(plate.solid, other.solid, search.fit.play() + Joints::hair)) {
        tell_meeting(pair, touch);
        LeaveBevelsToGrooves(pair, touch);
        pair.rules = RulesOf(touch);
    } else if (pair.is_joined) // by a groove weld, in its root opening
        pair.meeting = Meeting::InLine;
    else if (const BV_range_r gap = BV_range(plate.solid, other.solid, {search.fit.leg});
             ends_short(search, plate, other, gap)) {
        pair.meeting = Meeting::Apart;
        pair.gap = gap.distance;
    } else
        return {};
    return {pair};
}

// With an opening for the root between them, plates in line take a groove weld all the same.
PlatePair parted(PlateSearch& search, const Plate& plate, const Plate& other, double gap) {
    constexpr double widest_root = 0.0035;
    PlatePair pair{.plate = plate.tag, .other = other.tag, .meeting = Meeting::Apart};
    pair.gap = gap;
    if (gap < widest_root)
        for (const Joints::Picks& butt : search.joints.Between({plate.piece, other.piece, gap}).butts) {
            const auto [side, ground] = GroovedSides(butt);
            pair.grooves.push_back(
                {.side = Joints::Shown(side), .ground = Joints::Shown(ground), .wall = ThinnerWall(butt)});
        }
    if (!pair.grooves.empty()) pair.meeting = Meeting::InLine;
    return pair;
}
} // namespace KYR::Weld::Needed
