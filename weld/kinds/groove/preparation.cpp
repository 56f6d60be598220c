// Cuts the groove into the plates, which are changed in place.
#include "host/builder/sc_collector.h"
#include "host/feature/bref.h"
#include "host/feature/thickness.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "weld/kinds/groove/bent_floor.h"
#include "weld/kinds/groove/body.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include <algorithm>

namespace KYR::Weld::Groove {
namespace {
constexpr std::array label_shift{20, 40}; // of the faces that the cut leaves on each plate

// As far as both plates are, whatever the limits of the weld. There the cutter runs out of a plate that ends, so that a
// slanting end is bevelled all the way. A plate that goes on keeps the rest of its edge for what else is welded to it,
// unless that is a mere sliver.
std::optional<std::array<End, 2>> whole_edge(const Joint& joint, int side, BV_ENTITY_t plate) {
    if (joint.closed()) return {};
    const Run &first = joint.runs().front(), &last = joint.runs().back();
    const std::array shared{EndWithPlates(joint, {&first, first.shared.from}, false),
                            EndWithPlates(joint, {&last, last.shared.to}, true)};
    if (!first.edge[side]) return shared; // a floor
    const std::array<Joint::Place, 2> ends{{{&first, first.whole[side].from}, {&last, last.whole[side].to}}};
    const double apart = distance(joint.section(ends[0]).rim[side].edge, joint.section(ends[1]).rim[side].edge);

    const double sliver = std::clamp(joint.length() / 400, fine, 0.025);
    std::array<End, 2> out = shared;
    for (const int i : {0, 1}) {
        if (std::abs(ends[i].at - shared[i].place.at) > sliver || (joint.sides().on_floor && joint.goes_on(side, i)))
            continue;
        double beyond = std::max(2 * joint.sizes().depth[0], RoomFor(joint, shared[i]));
        if (apart < joint.length() / 2) beyond = std::min(beyond, apart / 3); // the ends of a ring must not meet
        const auto place_at = [&](double way) { return Joint::Place{ends[i].run, ends[i].at + (i ? way : -way)}; };
        const auto is_metal =
            [&](double share) { // such as the flange of a beam, or beside the mitre of the other plate
                const Section s = joint.section(place_at(share * beyond));
                const Point3 p = middle(s.wall[side].toe(), s.wall[side].root()) - s.rim[side].out * fine;
                return (shared[i].cuts.empty() ? share > 0 : shared[i].CutsOff(p, sliver)) &&
                       BV_BODY_contains_vector(plate, p);
            };
        bool goes_on = false;
        for (double share = -1; share <= 1 && !goes_on; share += 0.125) goes_on = is_metal(share);
        if (!goes_on)
            out[i] = {place_at(beyond)};
        else if (std::abs(ends[i].at - shared[i].place.at) > fine)
            out[i].place = ends[i];
    }
    return out;
}

bool has_nothing_to_lose(const Joint& joint, int side, BV_ENTITY_t plate) {
    const Sizes& z = joint.sizes();
    return z.lean[side] == 0 && !z.is_rounded(side) && z.offset[side] <= 0 &&
           !joint.holds_somewhere([&](const Section& s) {
               return BV_BODY_contains_vector(plate, s.wall[side].root() + s.rim[side].up * (z.depth[side] / 4) -
                                                         s.rim[side].out * (2 * fine));
           });
}
// Along the plate: a step, as between the corners of tubes with other roundings, opens nothing.
Vector3 way_to_other_root(const Section& s, int side) {
    const Vector3& out = s.rim[side].out;
    return out * dot(s.wall[1 - side].root() - s.wall[side].root(), out);
}
// Of a bend, such as that of a tube: on its outside the walls cross, and on its inside they stand apart.
bool is_mitre(const Joint& joint) {
    const auto apart = [](const Section& s) { return s.open && length(way_to_other_root(s, 0)) > loose; };
    return !joint.sides().on_floor && joint.holds_somewhere(apart) &&
           joint.holds_somewhere([](const Section& s) { return !s.open; });
}
// Surfaces that only graze each other confuse the kernel, such as the far side of a tube and a groove that just goes
// through its wall. There the cut goes a hair deeper: straight walls go on, and roundings sink, which need less of it.
double hair_below(const Joint& joint, int side, BV_ENTITY_t plate) {
    const bool is_rounded = joint.sizes().is_rounded(side);
    if ((IsOneSided(joint.sizes().shape) && !is_rounded) || !is_mitre(joint)) return 0;
    BV_list round = BV_BODY_ask_faces(plate);
    std::erase_if(round, [](BV_ENTITY_t f) { return BV_ENTITY_ask_class(BV_FACE_ask_surf(f)) == BV_CLASS::plane; });
    const bool grazes = !round.empty() && joint.holds_somewhere([&](const Section& s) {
        return bool(BV_range(round, s.wall[side].root() + s.rim[side].out * (4 * fine), {fine / 2}));
    });
    return !grazes ? 0 : is_rounded ? fine / 8 : fine;
}

// Between the roots, where the groove is wider than the gap or the plate's end leans, and deeper than the groove. A web
// may stand below a short stretch of the joint only. What a groove through the wall of a tube leaves is a burr.
bool leaves_a_ledge(const Joint& joint, int side, BV_ENTITY_t plate) {
    const double thinnest = joint.sizes().is_rounded(side) ? fine : 4 * fine;
    const auto below = [&](const Section& s) -> std::optional<Point3> {
        const Point3& root = s.wall[side].root();
        Vector3 over = way_to_other_root(s, side);
        const double apart = VEC3_unitize(over);
        if (apart < loose) return {};
        return root + over * std::min(apart / 2, 4 * fine) - s.rim[side].up * (joint.sizes().penetration + thinnest);
    };
    const auto is_metal = [&](const Section& s) {
        const auto p = below(s);
        return p && BV_BODY_contains_vector(plate, *p);
    };
    if (joint.holds_somewhere(is_metal) || is_mitre(joint)) return true;
    return std::ranges::any_of(joint.runs(), [&](const Run& run) {
        std::vector<Point3> points;
        for (const double at : StationsOn(run.guide(), run.shared))
            if (const auto p = below(joint.section({&run, at}))) points.push_back(*p);
        const Owned line(CurveThrough(points));
        return line && BV_range(plate, line.get(), {fine / 2});
    });
}

// Metal of the plate beyond the other one's wall, which must stay.
bool reaches_across(const Joint& joint, int side, BV_ENTITY_t plate) {
    return joint.holds_somewhere([&](const Section& s) {
        const Wall& other = s.wall[1 - side];
        return BV_BODY_contains_vector(plate,
                                       middle(other.toe(), other.flank.back()) + s.rim[1 - side].out * (2 * fine));
    });
}

// How far a wall can go on below its root before it runs into itself, as at the axis of a rod. A rounding goes on only
// where the plate ends with it.
double room_below(const Joint& joint, int side, BV_ENTITY_t plate) {
    if (joint.sizes().is_rounded(side) && joint.sizes().penetration == 0 &&
        joint.holds_somewhere([&](const Section& s) {
            return BV_BODY_contains_vector(plate, s.wall[side].root() + s.rim[side].out * (4 * fine) -
                                                      s.rim[side].up * (2 * fine));
        }))
        return 0;
    if (joint.sides().on_floor && joint.holds_somewhere([&](const Section& s) { // a shaft goes on through its shoulder
            const Wall& w = s.wall[side];
            return BV_BODY_contains_vector(plate, w.root() + (w.root() - w.toe()) * 0.25);
        }))
        return 0;
    double room = joint.sizes().depth[side];
    for (const Run& run : joint.runs())
        for (const Stretch& along : run.stretches()) // a short one may be the rounding of a tube
            for (const double share : {0.1, 0.5, 0.9}) {
                const auto near = [&](double s) { return joint.section({&run, std::lerp(along.from, along.to, s)}); };
                const Section a = near(share), b = near(share + 0.02);
                const double above = distance(a.rim[side].edge, b.rim[side].edge),
                             below = distance(a.wall[side].root(), b.wall[side].root());
                if (below < above) room = std::min(room, joint.sizes().depth[side] * below / (above - below));
            }
    return room < fine ? 0 : room;
}

// Some points within the weld, that share of the way from one wall to the other, half as deep as the lower wall.
std::vector<Point3> within_weld(const Joint& joint, const Limits& limits, int side, double share_of_way) {
    const auto& depth = joint.sizes().depth;
    std::vector<double> places; // on the path, along each of its edges
    for (const Run& run : joint.runs())
        for (const Stretch& along : run.stretches())
            for (const double share : {0.21, 0.47, 0.83})
                places.push_back(run.start + std::lerp(along.from, along.to, share) - run.shared.from);
    std::vector<Point3> points;
    for (const double at : places) {
        if (at < limits.stretch.from || at > limits.stretch.to) continue;
        const Joint::Place place = joint.start_at(at);
        const Section s = joint.section(place);
        const double down = joint.on_bent_floor() ? 0.1 : 0.5; // where the walls may cross below
        const auto on_wall = [&](int k) {
            return s.wall[k].toe() +
                   (s.wall[k].flank.back() - s.wall[k].toe()) * (down * std::min(depth[0], depth[1]) / depth[k]);
        };
        const Point3 p = on_wall(side) + (on_wall(1 - side) - on_wall(side)) * share_of_way;
        const auto is_cut_off = [&](const End& end) { // a ring comes back behind its ends
            const bool is_near =
                end.place.run == place.run && std::abs(end.place.at - place.at) < 3 * Reach(s, joint.sizes());
            return is_near && end.CutsOff(p, -fine);
        };
        const auto ends = EndsOfRun(joint, *place.run, limits.ends);
        if (!ends || std::ranges::none_of(*ends, is_cut_off)) points.push_back(p);
    }
    return points;
}

// Bodies of the weld's own part alone: a component is never changed.
std::vector<BREF*> bodies_at(const GWELD_appl_data_s& groove, int side) {
    const GWELD_data_set_s& set = side && groove.number_of_face_sets != 1 ? groove.second_set : groove.first_set;
    const auto* faces = OM::find_as<SC_collector>(set.faces);
    std::vector<BREF*> bodies;
    for (const auto& [face, xform] : faces ? faces->AskEntities() : std::vector<SC_entity>{})
        if (BREF* body = BREF_ask_bref_of_eidbody(face); body && !xform && !std::ranges::count(bodies, body))
            bodies.push_back(body);
    return bodies;
}

// Of what cuts the groove into a plate that ends at it, and goes out of the plate beside its top and its end.
std::function<Outline(const Section&, bool)> outline_through(const Joint& joint, int side, BV_ENTITY_t plate) {
    Sizes z = joint.sizes();
    z.contour = Contour::none;
    const bool ledge = leaves_a_ledge(joint, side, plate);
    const double hair = ledge ? hair_below(joint, side, plate) : 0, sunk = z.is_rounded(side) ? hair : 0;
    const double room = ledge ? 2 * (hair - sunk) : room_below(joint, side, plate);
    return [z, side, ledge, room, sunk](const Section& s, bool) {
        Outline lines = CutterOutline(s, z, side, ledge, room);
        for (Line& line : lines)
            for (Point3& p : line.through) p = p - s.rim[side].up * sunk;
        return lines;
    };
}
double highest_toe(const Joint& joint) { // above the edges
    double highest = 0;
    joint.holds_somewhere([&](const Section& s) {
        for (const int side : {0, 1})
            highest = std::max(highest, dot(s.wall[side].toe() - s.rim[side].edge, s.rim[side].up));
        return false;
    });
    return highest;
}

// A floor goes on above the groove, and a body that lies on both sides goes on across it: there the cutter must keep to
// the weld's own outline.
Mould cutter_for(const Joint& joint, const GWELD_appl_data_s& groove, int side, BV_ENTITY_t plate, bool on_both_sides) {
    Mould mould{{}, OM_ask_object_tag(groove.frec), label_shift[side]};
    Sizes z = joint.sizes();
    z.contour = Contour::none;
    if (joint.sides().on_floor && (side == 0 || (on_both_sides && z.offset[0] > 0)))
        mould.outline = [z](const Section& s, bool open_root) { return WeldOutline(s, z, open_root); };
    else if (on_both_sides ||
             (groove.prepare_edges == GWELD_preparation::complex && reaches_across(joint, side, plate)))
        mould.outline = [z](const Section& s, bool open_root) { return GrooveOutline(s, z, open_root); };
    else {
        mould.outline = outline_through(joint, side, plate);
        if (!joint.sides().on_floor && z.chamfer == 0) mould.top = highest_toe(joint);
    }
    return mould;
}
} // namespace

std::array<std::vector<BREF*>, 2> PlatesToPrepare(const GWELD_appl_data_s& groove) {
    const GWELD_section_parms_s& s = groove.section;
    if (IsFlared(s.groove_shape) || groove.prepare_edges == GWELD_preparation::none ||
        s.groove_type == GWELD_edges::prepared)
        return {};
    std::array plates{bodies_at(groove, 0), bodies_at(groove, 1)};
    if (KeepsFirstPlate(s)) plates[0].clear();
    for (const auto& bodies : plates)
        for (const BREF* body : bodies)
            if (BV_BODY_ask_type(body->ask_body()) != BV_BODY_TYPE::solid) ERROR_raise(Fault::sheet_to_prepare);
    return plates;
}

std::array<double, 2> ThicknessesAt(const Joint& joint, const GWELD_appl_data_s& groove) {
    const Section s = joint.rims(joint.narrowest());
    std::array<double, 2> thickness{};
    for (const int side : {0, 1}) {
        if (joint.sides().on_floor && side == 0) continue;
        double nearest = HUGE_VAL; // of several bodies side by side
        for (const BREF* body : bodies_at(groove, side)) {
            const double away = BV_range(body->ask_body(), s.rim[side].edge).distance;
            if (away > nearest - fine) continue;
            nearest = away;
            thickness[side] = BVP_BODY_measure_thickness(body->ask_body(), s.rim[side].edge);
        }
    }
    return thickness;
}

// The first plate of a one-sided groove is not cut, so the weld must not lie in it.
static void refuse_buried_weld(const Joint& joint, const Limits& limits, const GWELD_appl_data_s& groove) {
    const std::vector<Point3> inside = within_weld(joint, limits, 0, 0.5);
    for (const BREF* first : bodies_at(groove, 0)) {
        const auto is_metal = [&](const Point3& p) { return BV_BODY_contains_vector(first->ask_body(), p); };
        if (!inside.empty() && !std::ranges::count(bodies_at(groove, 1), first) &&
            std::ranges::all_of(inside, is_metal))
            ERROR_raise(Fault::no_groove_edges);
    }
}

// Two faces of one body leave a joint only where a slit lies between them, which may be closed, too.
void RefuseWithinPlate(const Joint& joint, const GWELD_appl_data_s& groove) {
    const std::vector<BREF*> plates = bodies_at(groove, 0);
    if (IsFlared(joint.sizes().shape) || plates.size() != 1 || plates != bodies_at(groove, 1)) return;
    const Section s = joint.rims(joint.narrowest());
    const Point3 below = middle(s.rim[0].edge, s.rim[1].edge) - (s.rim[0].up + s.rim[1].up) * (4 * fine);
    const BV_ENTITY_t plate = plates[0]->ask_body();
    if (BV_BODY_contains_vector(plate, below) && !FaceFinder(BV_BODY_ask_faces(plate)).nearest(below, fine))
        ERROR_raise(Fault::groove_in_plate);
}

static Cut cut_as(const Bevels::PlateCut& bevel, BV_ENTITY_t plate, int side, tag_t feature) {
    Cut cut{plate, {}, bevel.cutters.inside, bevel.cutters.beside};
    const int wall = 100 + label_shift[side] + static_cast<int>(side ? Face::second_wall : Face::first_wall);
    for (const BV_ENTITY_t c : bevel.cutters.solids.get()) cut.cutters.add(BV_ENTITY_copy(c));
    for (const BV_ENTITY_t c : cut.cutters.get())
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(c)) FREF_set_face_label_of_face(face, {feature, wall});
    return cut;
}

std::vector<Cut> CutsInPlates(const Joint& joint, const Limits& limits,
                              const std::optional<Bevels::PlateCuts>& of_joint, const GWELD_appl_data_s& groove) {
    const auto plates = PlatesToPrepare(groove);
    const bool limited = groove.prepare_edges == GWELD_preparation::weld_limits && !joint.closed();
    if (KeepsFirstPlate(groove.section) && !plates[1].empty()) refuse_buried_weld(joint, limits, groove);
    std::vector<Cut> cuts;
    for (const int side : {1, 0})
        for (const BREF* body : plates[side]) {
            const BV_ENTITY_t plate = body->ask_body();
            const bool on_both_sides = std::ranges::count(bodies_at(groove, 1 - side), body);
            if (on_both_sides && side == 0) continue;
            if (has_nothing_to_lose(joint, side, plate) && (!on_both_sides || has_nothing_to_lose(joint, 0, plate)))
                continue;
            const tag_t feature = OM_ask_object_tag(groove.frec);
            if (of_joint && (*of_joint)[side].cutters.solids.get().empty()) continue;
            const auto ends = limited ? limits.ends : whole_edge(joint, side, plate);
            if (of_joint)
                cuts.push_back(cut_as((*of_joint)[side], plate, side, feature));
            else if (side == 1 && joint.on_bent_floor())
                cuts.push_back(cut_as(CutsBesideBentFloor(joint, ends, feature)[1], plate, 1, feature));
            else
                cuts.push_back({plate, SolidsAlong(joint, ends, cutter_for(joint, groove, side, plate, on_both_sides)),
                                within_weld(joint, limits, side, 0.25)});
        }
    return cuts;
}
} // namespace KYR::Weld::Groove
