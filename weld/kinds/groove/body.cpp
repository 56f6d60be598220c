// Where a groove weld starts and ends, how its ends slope, and the body between them.
#include "weld/kinds/groove/body.h"
#include "host/feature/bref.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/math/search.h"
#include "host/part/xform.h"
#include "weld/base/geometry/combine.h"
#include "weld/base/geometry/display_info.h"
#include "weld/base/geometry/drawn_solid.h"
#include "weld/base/geometry/mid_curve.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/fillet/neighbours.h"
#include "weld/kinds/groove/bent_floor.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/taken_off.h"
#include "weld/kinds/groove/terms.h"
#include <algorithm>

namespace KYR::Weld::Groove {
namespace {
// From the end face, an end is turned about the line from the first edge down to the root, like a door. From the top
// face it leans: about the root, by as much as the first wall swings when it is turned by the angle, and a V about its
// top as well. Where that would leave the end as it is, it leans about the root by the angle itself.
std::vector<EndPlane> taper(const Section& s, const GWELD_appl_data_s& groove, bool at_start) {
    const double angle = (at_start ? groove.taper_start : groove.taper_end).value * degrees, sense = at_start ? 1 : -1;
    if (std::abs(angle) <= 1e-12) return {};
    if (std::abs(angle) > 85 * degrees)
        ERROR_raise(Fault::groove_end, "An end cannot be tapered by more than 85 degrees");
    const GWELD_shape shape = groove.section.groove_shape;
    const Vector3 inwards = s.tangent * sense;
    const Point3 &edge = s.rim[0].edge, &root = s.wall[0].root();
    const auto leaning = [&](const Vector3& axis, double by) { return turn(MTX3_rot_about_axis(axis, by), inwards); };
    const int first = static_cast<int>(at_start ? EndFace::start : EndFace::end),
              second = static_cast<int>(at_start ? EndFace::second_start : EndFace::second_end);

    if (groove.taper_method == GWELD_taper::from_end_face || (shape != GWELD_shape::v && shape != GWELD_shape::bevel))
        return {{edge, leaning(IsFlared(shape) ? -s.rim[0].up : root - edge, sense * angle), first}};

    const Vector3 over = s.wall[0].toe() - s.wall[1].toe(), wall = edge - root;
    // How far the wall leans along the path once it is turned: its outward part times the sine,
    // against its height. A wall at 45 degrees turned by 30 gives atan(0.5 / 1), about 26.6
    // degrees; an upright one gives 0.
    const double swing = std::atan2(std::abs(dot(wall, s.rim[0].out) * std::sin(angle)), dot(wall, s.rim[0].up));
    const bool cuts_from_top = shape == GWELD_shape::v && angle > 0;
    // A V leans by the swing when its angle is positive, and by the size of the angle when it is
    // negative. A bevel takes the angle with its sign.
    const double about_root = cuts_from_top ? swing : shape == GWELD_shape::v ? -angle : angle;
    std::vector<EndPlane> planes{{s.wall[1].root(), leaning(over, sense * about_root), first}};
    if (cuts_from_top) planes.push_back({s.wall[1].toe(), leaning(over, -sense * angle), second});
    // With an upright first wall the plane through the root would not lean at all, so the one
    // about the top stays alone and takes the first label.
    if (cuts_from_top && swing < 1e-6) planes = {{planes[1].point, planes[1].inwards, first}};
    return planes;
}

void tell_faces(BV_ENTITY_t body, const Joint& joint, const Limits& limits, tag_t feature) {
    using enum FILLWELD_face_type_t;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(body)) {
        // A label holds the stretch in its hundreds and the kind of face in the rest: 300 + kind
        // is that kind on stretch 3. `number` keeps the old label for the tests below, even where
        // the face is given that of a flank next.
        const int number = FREF_ask_face_label_of_face(face).value_or(FaceLabel{}).number;
        if (const auto kind = Face(number % 100); IsFoundByFlanks(joint.sizes().shape) && number > 100 &&
                                                  (kind == Face::first_wall || kind == Face::second_wall))
            FREF_set_face_label_of_face(
                face, {feature, static_cast<int>(kind == Face::first_wall ? Flank::first : Flank::second)});
        const auto is = [&](EndFace f) { return number == static_cast<int>(f); };
        if (is(EndFace::start) || is(EndFace::second_start))
            FILLWELD_set_display_info(face, FILLWELD_flow_t::u,
                                      limits.stretch.from > 1e-13 ? start : start_at_path_end);
        else if (is(EndFace::end) || is(EndFace::second_end))
            FILLWELD_set_display_info(face, FILLWELD_flow_t::u,
                                      limits.stretch.to < joint.length() - 1e-13 ? end : end_at_path_end);
        else if (number % 100 == static_cast<int>(Face::top)) {
            const BV_point_on mid = BVP_FACE_GetMidFaceNormal(face);
            const auto& runs = joint.runs();
            // Searched from the back for the last run that begins at or before the face's stretch:
            // where runs begin at the stretches 1, 3 and 6, a face of stretch 4 belongs to the
            // second. The first run has to begin no later than the face's stretch, since the
            // result is used as found.
            const auto run = std::ranges::find_if(runs.rbegin(), runs.rend(),
                                                  [&](const Run& r) { return r.first_stretch <= number / 100; });
            const bool along_u = std::abs(dot(mid.tangent, run->guide().closest(mid.point).tangent)) > std::sqrt(0.5);
            FILLWELD_set_display_info(face, along_u ? FILLWELD_flow_t::u : FILLWELD_flow_t::v, weld);
        }
    }
}
} // namespace

// A negative distance counts as 0. On a path of 0.1 m in a part in millimetres, distances of 10
// and 20 leave the stretch from 0.01 to 0.08.
Limits LimitsOf(const Joint& joint, const GWELD_appl_data_s& groove, double start, double end) {
    const double to_kernel = groove.scale.to_kernel;
    Limits limits{{std::max(start, 0.) * to_kernel, joint.length() - std::max(end, 0.) * to_kernel}, {}};
    if (limits.stretch.length() < groove.distance_tol * to_kernel)
        ERROR_raise(Fault::path_too_short, "Start and end too big.");
    if (joint.closed() && std::max(start, end) <= 1e-10) return limits;
    const Joint::Place from = joint.start_at(limits.stretch.from), to = joint.end_at(limits.stretch.to);
    const auto end_at = [&](const Joint::Place& place, bool at_end) {
        const std::vector<EndPlane> planes = taper(joint.section(place), groove, !at_end);
        if (planes.empty()) return EndWithPlates(joint, place, at_end);
        End end{place};
        // Each plane makes a cut of its own. For a V cut from the top the last one is that about
        // the top, and CentreLine goes by the last.
        for (const EndPlane& p : planes) end.cuts.push_back({p});
        return end;
    };
    limits.ends = {end_at(from, false), end_at(to, true)};
    return limits;
}

// What a plate holds of the weld that has run into the other one: some hundredths all along. Where the kernel would
// take more, it stays.
static void leave_out_sunk(BV_ENTITY_t body, const Joint& joint, tag_t feature) {
    const auto volume = [&] { return BV_TOPOL_eval_mass_props(body).amount; };
    for (const int k : {0, 1}) {
        if (!joint.sides().side[k].sunk) continue;
        const Owned metal(BV_ENTITY_copy(joint.sides().side[k].sunk));
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(metal))
            FREF_set_face_label_of_face(face,
                                        {feature, 100 + static_cast<int>(k ? Face::second_wall : Face::first_wall)});
        // The volume before is taken when the lambda is made, ahead of the cut: of 100, a result
        // of 85 is kept and one of 75 is not.
        Combine(body, BV_list{metal}, BV_subtract, [&, before = volume()] { return volume() > 0.8 * before; });
    }
}

// A bevel, given or made for a bent floor, is filled with what its cuts open. Otherwise solids are
// drawn along the path, united, and freed of what is sunk into the plates. Both ways tell_faces
// comes last, since it reads the labels that the steps before it have set.
Owned WeldBody(const Joint& joint, const Limits& limits, const std::optional<Bevels::PlateCuts>& of_joint,
               tag_t feature) {
    if (of_joint || joint.on_bent_floor()) {
        Owned body = of_joint ? WhatTheyOpen(joint, *of_joint, feature)
                              : WhatTheyOpen(joint, CutsBesideBentFloor(joint, limits.ends, feature), feature);
        tell_faces(body, joint, limits, feature);
        return body;
    }
    const auto outline = [&](const Section& s, bool open_root) {
        return WeldOutline(joint.ended_on_floor(s), joint.sizes(), open_root);
    };
    OwnedList drawn = SolidsAlong(joint, limits.ends, {outline, feature});
    BV_list solids = drawn.release();
    Owned body(solids.front());
    const OwnedList others(BV_list(solids.begin() + 1, solids.end()));
    if (!others.get().empty() && !Combine(body, others, BV_unite, [] { return true; }))
        ERROR_raise(Fault::groove_corner);
    leave_out_sunk(body, joint, feature);
    tell_faces(body, joint, limits, feature);
    return body;
}

tag_list LeaveOutWelds(BV_ENTITY_t body, const FEATURE_RECORD& own) {
    const Box3 room = BV_TOPOL_find_box(body);
    const auto volume = [&] { return BV_TOPOL_eval_mass_props(body).amount; };
    const auto loses = [&](BV_ENTITY_t other) {
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(other))
            FREF_set_face_label_of_face(face, {own.ask_tag(), 100 + static_cast<int>(Face::mitre)});
        // A cut counts when it takes more than a thousandth, leaves more than a hundredth, and the
        // body still passes the check: of 1000, a rest of 999.5 is refused, and so is one of 5.
        return Combine(body, BV_list{other}, BV_subtract, [&, before = volume()] {
            return volume() < 0.999 * before && volume() > 0.01 * before && BV_BODY_check(body, 1, false).empty();
        });
    };
    const std::vector<SC_collector*> picked = parms_of<WeldGrooveBCParms>(&own)->Inputs().faces;
    const OwnedList further = FurtherPlates({picked.front(), picked.back()}, room);
    for (const BV_ENTITY_t plate : further.get())
        if (std::ranges::count(BV_TOPOL_clash(BV_list{body}, BV_list{plate}, true), BV_CLASH::crossing,
                               &BV_clash::kind))
            loses(plate);

    const tag_list plates = JoinedPlates(own.ask_tag(), UseAtWork());
    const auto is_on_them = [&](const Neighbour& weld) {
        return std::ranges::any_of(Fillet::PlatesJoinedBy(weld),
                                   [&](tag_t plate) { return std::ranges::count(plates, plate) > 0; });
    };
    tag_list holding;
    // The cut is tried last because it changes the body; a weld has to pass the other tests first.
    // Taking earlier welds alone keeps two of them from cutting each other.
    for (const Neighbour& n : BodiesNear(room))
        if (n.IsWeldBefore(&own) && Fillet::IsGrooveWeld(n) && is_on_them(n) && loses(n.Copy()))
            holding.push_back(n.shown);
    return holding;
}

double LengthOfMetal(BV_ENTITY_t body, const Joint& joint, const Stretch& along) {
    const auto is_filled = [&](double at) { // below the top of the weld
        // The place is kept a hair inside the stretch, off the end faces, where inside and outside
        // meet. The point tested lies a quarter of the way from the top to the root, so 2 mm down
        // in a groove of 8.
        const Section s = joint.section(joint.start_at(std::clamp(at, along.from + fine, along.to - fine)));
        const Point3 top = middle(s.wall[0].toe(), s.wall[1].toe()), root = middle(s.wall[0].root(), s.wall[1].root());
        return BV_BODY_contains_vector(body, top + (root - top) / 4);
    };
    // About one step for each depth of the groove, within bounds: 1 m at a depth of 5 mm makes 200
    // steps, and a short weld still gets 16.
    const int steps = static_cast<int>(std::clamp(along.length() / joint.sizes().depth[0], 16., 400.));
    double filled = 0, from = along.from;
    bool was_filled = is_filled(from);
    for (int i = 1; i <= steps; ++i) {
        const double to = std::lerp(along.from, along.to, double(i) / steps);
        const bool now = is_filled(to);
        const double change = now == was_filled
                                  ? to
                                  : Math::end_between(from, to, [&](double at) { return is_filled(at) == was_filled; });
        // Without a change `change` equals `to`, so a filled step counts whole and an empty one 0.
        // In a step from 10 to 12 that changes at 11.5, the metal counts 1.5 if it stops there and
        // 0.5 if it begins there.
        filled += was_filled ? change - from : to - change;
        from = to, was_filled = now;
    }
    return filled;
}

// Midway between the edges; that of a one-sided groove half its root opening from the straight wall.
tag_t CentreLine(const Joint& joint, const Limits& limits, const GWELD_appl_data_s& groove) {
    const double to_part = groove.scale.to_part;
    double share = 0.5;
    if (IsOneSided(groove.section.groove_shape)) {
        const double gap = groove.section.measured_root_opening;
        // A share of 0 is the edge of the first side, and 1 that of the second. An opening of 2 in
        // a measured gap of 5 gives 0.2. A gap within the tolerance is not divided by, and gives
        // the middle.
        share = !GWELD_has_root_opening(groove) ? 0
                : gap > groove.distance_tol     ? groove.section.root_opening.value / 2 / gap
                                                : 0.5;
    }
    const auto reached = [&](const End& end) { // a tapered end meets the line elsewhere than the path
        if (end.cuts.empty()) return end.place.at;
        const Section s = joint.rims(end.place);
        const EndPlane& p = end.cuts.back().back();
        const Point3 centre = s.rim[0].edge + (s.rim[1].edge - s.rim[0].edge) * share;
        // Where the line through the centre, along the path, meets the end's plane. If the plane
        // leans by 45 degrees and its point lies 3 below the centre, the end moves by 3 along the
        // path.
        return end.place.at + dot(p.point - centre, p.inwards) / dot(s.tangent, p.inwards);
    };
    const Run *first = limits.ends ? (*limits.ends)[0].place.run : &joint.runs().front(),
              *last = limits.ends ? (*limits.ends)[1].place.run : &joint.runs().back();

    std::vector<std::array<std::vector<Point3>, 2>> rows;
    for (const Run* run = first; run <= last; ++run) {
        const Stretch own{
            limits.ends && run == first ? std::max(reached((*limits.ends)[0]), run->shared.from) : run->shared.from,
            limits.ends && run == last ? std::min(reached((*limits.ends)[1]), run->shared.to) : run->shared.to};
        auto& row = rows.emplace_back();
        for (const double at : StationsOn(run->guide(), own)) {
            const Section s = joint.rims({run, at});
            for (const int side : {0, 1}) row[side].push_back(s.rim[side].above_root() * to_part);
        }
    }
    // On a ring of several runs the first one also meets the last, which the modulo finds. An open
    // path, or a single run, has no corner before its first row.
    for (std::size_t i = limits.ends || rows.size() == 1 ? 1 : 0; i < rows.size(); ++i) { // they meet in the corners
        auto &before = rows[(i + rows.size() - 1) % rows.size()][1], &after = rows[i][1];
        const Point3 corner = rows[i][0].front();
        const Vector3 a = before.back() - corner, b = after.front() - corner, sum = a + b;
        // Both rows get the mitre point: offsets of (1, 0) and (0, 1) add up to (1, 1) and give
        // (1, 1), and two equal offsets give that same offset. Where they cancel out there is no
        // such point, and the corner itself serves.
        before.back() = after.front() = dot(sum, a) > 1e-12 ? corner + sum * (dot(a, a) / dot(sum, a)) : corner;
    }
    tag_list curves;
    for (const auto& [one, other] : rows)
        curves.push_back(WELDPT_create_mid_point_spline(one, other, share, groove.distance_tol));
    if (curves.size() == 1) return curves[0];
    const tag_t line = GEN_BVTPAD_combine_curves(curves, join_any, groove.distance_tol).curve;
    for (const tag_t t : curves) OM::destroy(OM::find(t));
    return line;
}
} // namespace KYR::Weld::Groove
