/*
 * Cuts the two flanks of a flared groove down so that they end at its bottom, and lays a rounding
 * that is slightly askew straight on its neighbour. For the cut, a place between the flanks is
 * sought from the picks, and a line of stations is followed from there along the joint. One
 * station with room for the groove then decides whether the depth can be had and which side of the
 * line stays. The sides are changed in place: their sheets are trimmed or moved, and the help
 * points move to where the groove has room.
 */
#include "weld/kinds/groove/flanks.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/math/box_tree.h"
#include "host/math/unit.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/loose.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/level_stretch.h"
#include <algorithm>

namespace KYR::Weld::Groove {
namespace {
// Probes points about one depth away from the bottom and from the second pick, the likelier ones
// first, until the flanks face each other there with air between them and the joint has a
// direction. Places at the border of a flank are taken only if no other is found.
std::optional<Facing> place_near(const Flanks& flanks, const Facing& behind, const std::array<Side, 2>& side,
                                 double depth) {
    const Point3& bottom = behind.on[0];
    const Vector3 x{depth, 0, 0}, y{0, depth, 0}, z{0, 0, depth};
    // The flanks may touch at the second pick as well, and at the border of a slanting plate only one side has air.
    const Point3 within = flanks.first_near(side[1].help);
    const std::vector<Point3> likely{bottom, bottom + z, bottom + y, bottom + x, side[1].help},
        all_round{within + z, within + y, within + x, within - z, within - y,
                  within - x, bottom - z, bottom - y, bottom - x};
    for (const double outwards : {1., -1.}) { // there is air between them; a sheet may show its back to it
        if (outwards < 0 && side[0].solid) break;
        for (const bool beside : {false, true}) // where the second flank ends there may be no groove
            for (const auto* points : {&likely, &all_round})
                for (const Point3& p : *points) {
                    // Where the flanks touch, the gap is 0 and the place is refused, since it has
                    // no direction from one flank to the other.
                    const Facing f = flanks.near(p);
                    if (f.at_border() != beside || dot(f.on[1] - f.on[0], f.normal[0]) * outwards < Flanks::exact)
                        continue;
                    // The two points of a facing may be shifted along the joint. The place moves
                    // by that share of the gap: if the second point lies 4 further along and 3
                    // across, it moves by 4 and then has the second point straight across.
                    if (const auto along = flanks.way_of_joint(f))
                        return flanks.near(f.on[0] + *along * dot(f.on[1] - f.on[0], *along));
                }
    }
    return {};
}
// Goes from flank to flank, each time to the nearest point of the other, which leads down into the
// groove. For a depth of 5 it first stops where the flanks are 10 apart; if there is no place near
// that, it goes on from there until they are 0.05 apart.
std::optional<Facing> place_in_groove(const Flanks& flanks, const std::array<Side, 2>& side, double depth) {
    Facing behind = flanks.near(flanks.near(side[0].help).on[1]);
    for (const double close : {2 * depth, depth / 100}) { // to where a bar crosses, or the border of a slanting plate
        // Also ends when a step brings the flanks less than a thousandth closer, as between
        // parallel walls, where the limit might not be reached at all.
        for (double before = HUGE_VAL; behind.apart() > close && behind.apart() < 0.999 * before;) {
            before = behind.apart();
            behind = flanks.near(behind.on[1]);
        }
        if (const auto place = place_near(flanks, behind, side, depth)) return place;
    }
    return {};
}

// Tries the plane at the start, then planes a tenth of the depth to either side: 0.5 for a depth
// of 5. Only if none of these gives a station is WholeStation asked.
std::optional<Station> first_station(const Flanks& flanks, const Facing& start, double depth) {
    const Vector3 along = *flanks.way_of_joint(start);
    for (const double aside :
         {0., 0.1, -0.1}) // right beside the wall of a tube that ends there, its edge is in the way
        if (const Point3 p = start.on[0] + along * (aside * depth);
            const auto first = StationAt(flanks, p, {p, along}, depth))
            return first;
    return WholeStation(flanks, {start.on[0], along}, depth);
}

// All along the line, with no web that goes on below it.
bool ends_at(BV_ENTITY_t flank, const CurveEvaluator& line, double tol) {
    // Adds up the border of the flank that runs along the line. With a line of 100 and a tolerance
    // of 0.01, more than 99.9 must be covered.
    const CurveEnds ends = line.ends();
    const bool all_round = line.closed(fine);
    double border = 0;
    for (const BV_list& loop : BV_BODY_find_laminar_edges(flank))
        for (const BV_ENTITY_t e : loop) {
            // Of an edge that reaches beyond the line, only the part between the points nearest to
            // the line's ends counts. A closed line has no such ends, so there the edge counts
            // whole.
            const CurveEvaluator edge(e);
            const double from = all_round ? edge.first() : edge.closest(ends.start).parameter,
                         to = all_round ? edge.last() : edge.closest(ends.end).parameter;
            // The middle of the part stands for all of it. An edge may run against the line, which
            // makes its length negative, hence the absolute value.
            if (line.closest(edge.at((from + to) / 2).point).distance < tol) border += std::abs(edge.length(from, to));
        }
    return border > line.length() - 10 * tol;
}
bool is_flat(const Side& s) {
    return std::ranges::all_of(BV_BODY_ask_faces(s.sheet), [](BV_ENTITY_t f) {
        return BV_ENTITY_ask_class(BV_FACE_ask_surf(f)) == BV_CLASS::plane;
    });
}
// A flank may end some hundredths behind the other one, and no kernel tells its border from the end of the line there.
std::vector<Point3> over_border(std::vector<Point3> line, double by) {
    // A straight line from 0 to 100 with 0.5 to add becomes one from -0.5 to 100.5; the points
    // between are not needed for it. A bent line comes back as it was, and so does a closed one,
    // whose ends are no distance apart and give no direction.
    const Point3 start = line.front(), end = line.back();
    const bool is_straight = distance(start, end) > by && std::ranges::all_of(line, [&](const Point3& p) {
                                 return PNT3_is_colinear(start, end, p, 10 * Flanks::exact);
                             });
    if (!is_straight) return line;
    const Vector3 onwards = (end - start) * (by / distance(start, end));
    return {start - onwards, end + onwards};
}
// The first cylinder among the faces counts, even if there are others; empty if there is none.
std::optional<BV_round> round_of(const Side& s) { // of its rounding
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(s.sheet))
        if (const BV_ENTITY_t surface = BV_FACE_ask_surf(face); BV_ENTITY_ask_class(surface) == BV_CLASS::cylinder)
            return BV_CYL_ask(surface);
    return {};
}
// The foot of the point on the axis, which must have length 1 for this.
Point3 on_axis(const BV_round& r, const Point3& p) { return r.centre + r.axis * dot(p - r.centre, r.axis); }
} // namespace

// False when both are flat, and after a swap of the two, so EndFlanksAtBottom calls itself once at
// most.
bool IsFlatSecond(const std::array<Side, 2>& side) { return is_flat(side[1]) && !is_flat(side[0]); }

// Moves the sheet of a rounding so that its axis runs along the other flank and it no longer
// reaches into it. This is for small deviations: if one of them is beyond `askew` or `misfit`, the
// sides stay as they are. Both must belong to solids.
void LayFlanksAsMeant(std::array<Side, 2>& side) {
    // 0 if the first side has a rounding, otherwise 1. Of two roundings it is thus the first that
    // moves, and the second is the ground for it.
    const int first = !round_of(side[0]);
    Side &own = side[first], &other = side[1 - first];
    const auto round = round_of(own), beside = round_of(other);
    if (!round || !own.solid || !other.solid) return;
    const FaceFinder flank(own.sheet.get()), ground(other.sheet.get());
    const Box3 common = common_box(BV_TOPOL_find_box(own.sheet.get()), BV_TOPOL_find_box(other.sheet.get()));
    // The middle of the stretch that both flanks share, so that a lean shows equally at both ends
    // of it.
    const Point3 centre = on_axis(*round, middle(common.lo, common.hi));
    const Vector3 up = beside ? unit(centre - on_axis(*beside, centre)) : ground.nearest(centre)->normal;
    const FaceHit on = *flank.nearest(centre - up * round->radius), below = *ground.nearest(on.point);
    // The lowest point of the rounding has to lie at the border of its sheet, where the rounding
    // passes into the flat beside it. If it lies amid the sheet, nothing is moved.
    const bool is_beside_flat = std::ranges::any_of(BV_BODY_find_laminar_edges(own.sheet), [&](const BV_list& loop) {
        return BV_range(loop, on.point).distance < askew * round->radius;
    });
    const Vector3 axis = beside ? beside->axis : round->axis,
                  along = square_to(below.normal, dot(axis, round->axis) < 0 ? -axis : axis);
    // Each is 0 for a rounding that lies as it should. `sunk` is how far its lowest point is below
    // the surface of the other flank; a gap above that surface counts as 0 and is not closed.
    const double leaning = length(along - round->axis), turned = length(on.normal + below.normal),
                 sunk = std::max(0., dot(below.point - on.point, below.normal));
    // A lean is also measured by what it makes at the ends: 0.001 over a common length of 400
    // gives 0.001 * 200 = 0.2, and that has to stay within `misfit`.
    if (!is_beside_flat || std::max(leaning, turned) > askew || sunk > misfit ||
        leaning * length(common.hi - common.lo) / 2 > misfit)
        return;
    // The copy has to be made before the sheet moves, as it keeps the place where the rounding
    // really is. It is made three times as thick as the rounding has sunk: 0.3 for 0.1.
    if (constexpr double a_hair = 1e-6; sunk > a_hair) {
        own.sunk = Owned(BV_ENTITY_copy(own.sheet));
        BV_BODY_thicken(own.sunk, 0, 3 * sunk, 1e-6);
    }
    // Turns the sheet about its lowest point and lifts it by `sunk`, so that this point comes to
    // lie on the surface of the other flank.
    const Matrix4 meant = MTX4_csys_to_csys(on.point, round->axis, square_to(round->axis, on.normal),
                                            on.point + below.normal * sunk, along, -below.normal);
    if (!MTX4_is_identity(meant, Flanks::exact)) BV_BODY_transform(own.sheet, BV_TRANSF_create(meant));
}

// Gives the stations along the bottom, the one at which to judge the groove, and whether the line
// is a level stretch. Raises if the picks lead to no groove, and throws TooDeep with the depth
// that would still go.
FlareLine FindFlareLine(const Flanks& flanks, const std::array<Side, 2>& side, const GWELD_appl_data_s& groove) {
    const double depth = groove.section.penetration_depth.value * groove.scale.to_kernel;
    const bool one_sided = IsOneSided(groove.section.groove_shape);
    const auto start = place_in_groove(flanks, side, depth);
    const auto first = start ? first_station(flanks, *start, depth) : std::nullopt;
    if (!first) ERROR_raise(Fault::groove_not_flared);
    std::deque<Station> line = BottomLine(flanks, *first, depth);
    const auto span = [](const std::deque<Station>& l) {
        return distance(l.front().bottom.on[0], l.back().bottom.on[0]);
    };
    // A line that short may have started in a corner. For a depth of 5, one of 12 is under 15, so
    // another is tried from amid the flanks, and it is taken if it is longer than 24.
    if (span(line) < 3 * depth)
        if (const auto amid = StationAmid(flanks, *first, depth))
            if (auto other = BottomLine(flanks, *amid, depth); span(other) > 2 * span(line)) line = std::move(other);
    const auto refuse = [&](const std::string& beside, double most) {
        throw TooDeep("The groove is deeper than " + beside, most, depth, groove.scale);
    };
    if (HasToBeLevel(line)) {
        // A level line is given by its two ends alone, and judged at its middle.
        const auto level = LongestLevel(flanks, line, depth);
        if (level && flanks.section(level->at(0.5), one_sided, depth).holds(depth))
            return {{level->at(0), level->at(1)}, level->at(0.5), true};
        // This depth is named only if there is a level stretch for it too, and if it is more than
        // a hundredth of the wanted one; otherwise the message gets 0.
        const double most = DeepestAlong(flanks, line, depth, one_sided);
        refuse("the end of the plate or profile beside the rounding is thick",
               most > depth / 100 && LongestLevel(flanks, line, most) ? most : 0);
    }
    const auto room = [](const Station& s) { // little beside the slanting end of a plate
        return std::min(distance(s.above.on[0], s.bottom.on[0]), distance(s.above.on[1], s.bottom.on[1]));
    };
    // The station with the most room always outlasts the next step, so the line cannot become
    // empty there.
    const double most = room(*std::ranges::max_element(line, {}, room));
    std::erase_if(line, [&](const Station& s) { return room(s) < most / 100; }); // at the very corner of a plate
    const auto from_ends = [&](const Station& s) { // a mitre takes the flank away above the bottom there
        return std::min(distance(s.bottom.on[0], line.front().bottom.on[0]),
                        distance(s.bottom.on[0], line.back().bottom.on[0]));
    };
    // Compared in this order, with false before true: enough room first, then more than 1.1 depths
    // from both ends, and only then nearness to the start. A roomy station far off thus beats a
    // cramped one right beside it.
    const auto away = [&](const Station& s) { // from the pick
        return std::tuple(room(s) < most / 2, from_ends(s) < 1.1 * depth, distance(s.above.on[0], start->on[0]));
    };
    const Station& within = *std::ranges::min_element(line, {}, away);
    if (!flanks.section(within, one_sided, depth).holds(depth))
        refuse("the rounding beside it is high", DeepestAlong(flanks, line, depth, one_sided));
    return {line, within, false};
}

void EndFlanksAtBottom(std::array<Side, 2>& side, const GWELD_appl_data_s& groove) {
    // The work below wants the flat flank first. The sides are swapped for it and swapped back, so
    // the caller finds them in its own order.
    if (IsFlatSecond(side)) {
        std::swap(side[0], side[1]);
        EndFlanksAtBottom(side, groove);
        std::swap(side[0], side[1]);
        return;
    }
    const double to_kernel = groove.scale.to_kernel, tol = groove.distance_tol * to_kernel,
                 depth = groove.section.penetration_depth.value * to_kernel;
    const Flanks flanks(side);
    const auto& [stations, within, is_level] = FindFlareLine(flanks, side, groove);
    for (const int k : {0, 1}) {
        // Halfway up the flank from the bottom of the groove, hence on the part that has to stay.
        // The cuts below tell by this point which side to keep.
        const Point3 inside = middle(within.bottom.on[k], within.above.on[k]);
        side[k].help = inside; // where there is room for the groove
        std::vector<Point3> points;
        for (const Station& s : stations) points.push_back(s.bottom.on[k]);
        // A level line has exactly two points, and the flank is cut off at both, since the groove
        // does not go beyond them.
        if (is_level) KeepBetween(side[k].sheet, points[0], points[1], inside);
        const Owned curve(CurveThrough(points, 1e-7));
        // No cut is made where the line gives no curve, or where the flank ends along it already.
        if (!curve || ends_at(side[k].sheet, CurveEvaluator(curve.get()), tol)) continue;
        if (BV_BODY_find_laminar_edges(side[k].sheet).size() != 1) { // it wraps round the joint
            // A flank that goes all round, like a tube, would not fall apart along one line, so it
            // is first cut to a box about the line. With a depth of 5 and a reach of 8 its size is
            // 10.4; with a reach of 4 it is 7.5.
            const double reach = flanks.section(within, IsOneSided(groove.section.groove_shape), depth).reach(depth);
            KeepInBox(side[k].sheet, curve.get(), std::max(1.5 * depth, 1.3 * reach), inside);
        }
        // The line is made longer by a tenth of the depth at each end if it is straight, so that
        // the cut goes right through the border.
        const Owned cut(CurveThrough(over_border(points, depth / 10), 1e-7));
        KeepOneSide(side[k].sheet, cut.get(), inside, tol);
    }
}
} // namespace KYR::Weld::Groove
