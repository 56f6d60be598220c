// Copies of the picked faces, one sheet for each plate, made ready to meet each other.
#include "host/builder/sc_collector.h"
#include "host/feature/thickness.h"
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include "host/geometry/ruled.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/surface_axis.h"
#include "host/math/box_tree.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/loose.h"
#include "weld/base/geometry/sheets.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/terms/faults.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/openings.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Fillet {
// Rounded by up to a third of the leg.
double Task::broken_edge() const {
    return rounded_edge * (record.throat_toggle ? std::numbers::sqrt2 * leg(0) : std::min(leg(0), leg(1)));
}

static BV_list beside_strip(BV_ENTITY_t face) {
    BV_list beside;
    for (const BV_ENTITY_t e : BVP_FACE_ask_long_edges(face))
        std::ranges::copy_if(BV_EDGE_ask_faces(e), std::back_inserter(beside),
                             [face](BV_ENTITY_t f) { return f != face; });
    return beside;
}
static bool is_cone(BV_ENTITY_t face) {
    const auto axis = BV_FACE_ask_axis(face);
    return axis && std::abs(dot(BVP_FACE_GetMidFaceNormal(face).normal, axis->direction)) > 0.01;
}
// Rounded, or chamfered: a flat strip, narrower than the faces beside it, that turns less than square from these, as
// the rim of a sheet does not. A leg reaches over each chamfer that is less deep than the leg is long.
static bool is_broken_edge(BV_ENTITY_t face, double small) {
    const auto area = [](BV_ENTITY_t f) { return BV_TOPOL_eval_mass_props(BV_list{f}).amount; };
    double longest = 0, around = 0;
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(face)) {
        around += BVP_EDGE_GetLength(e);
        longest = std::max(longest, BVP_EDGE_GetLength(e));
    }
    const double own = area(face), along = std::min(longest, around / 2); // the foot of a bar has a single edge
    const bool is_flat = BVP_FACE_is_planar(face), is_chamfer = is_flat || is_cone(face);
    if (own >= (is_chamfer ? chamfered_edge / rounded_edge : 1) * small * along) return false;
    return !is_chamfer || std::ranges::all_of(BVP_FACE_ask_long_edges(face), [&](BV_ENTITY_t e) {
        return std::ranges::all_of(BV_EDGE_ask_faces(e), [&, p = BVP_EDGE_get_mid_point(e)](BV_ENTITY_t f) {
            return f == face || (dot(BVP_FACE_evaluate_normal(f, p), BVP_FACE_evaluate_normal(face, p)) > 0.25 &&
                                 (!is_flat || !BVP_FACE_is_planar(f) || area(f) > own));
        });
    });
}
bool has_broken_edges(const Task& task, int side) {
    if (task.is_extended(0) || task.is_extended(1)) return false;
    return std::ranges::any_of(task.faces[side], [&](const SC_entity& e) {
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(e.entity);
        return BV_ENTITY_ask_class(face) == BV_CLASS::face && is_broken_edge(face, task.broken_edge()) &&
               BV_BODY_ask_type(BV_FACE_ask_body(face)) == BV_BODY_TYPE::solid;
    });
}
// Of the faces of one plate that lie in one part. Broken edges are left out, and their neighbours go on to sharp ones.
struct Sharpened {
    BV_list left_out{};
    std::vector<std::array<BV_ENTITY_t, 2>> upright{}; // the edges beside each; both faces were picked
    BV_list below{};                                   // these go on together, to where the plate stands
    double depth = 0;
};
struct BrokenEdges { // that give way to sharp ones
    double narrower_than;
    Box3 near;
    bool only_below; // where the plate stands on the other one
    std::function<bool(const Point3&)> is_on_other_plate;
};

// From places on the edge along its face to the others, as if these went on evenly.
static void add_ways(std::vector<double>& ways, BV_ENTITY_t edge, BV_ENTITY_t face, const BV_list& others) {
    const FaceFinder ahead(others);
    for (const Point3& p : CurveEvaluator(edge).equal_points(5)) {
        const FaceHit hit = *ahead.nearest(p);
        ways.push_back(-dot(hit.point - p, hit.normal) / dot(IntoFace(edge, face, p), hit.normal));
    }
}

// With all that they run into. Below, where a plate stands on the other one, each edge counts as sharp: the legs begin
// where the plates themselves would meet. Elsewhere a chamfer beside a face that wasn't picked stays.
static Sharpened sharpen(const BV_list& picked, const BrokenEdges& which, const Matrix4& place) {
    const auto is_on_other = [&](const Point3& p) { return which.is_on_other_plate(Math::apply(place, p)); };
    const auto rests = [&](BV_ENTITY_t f) { // as the ring below a nut, between the chamfers of its sides and its thread
        const auto inside = BVP_FACE_is_planar(f) ? GEN_BVTPAD_GetPointAndNormalOnFace(f) : std::nullopt;
        return inside && is_on_other(inside->point);
    };
    const auto stands = [&](BV_ENTITY_t f) {
        return std::ranges::any_of(BVP_FACE_ask_long_edges(f),
                                   [&](BV_ENTITY_t e) { return is_on_other(BVP_EDGE_get_mid_point(e)); });
    };
    const auto is_narrow = [&](BV_ENTITY_t f) {
        return squared_gap(MovedBox(BV_TOPOL_find_box(f), place), which.near) == 0 &&
               is_broken_edge(f, which.narrower_than) && !rests(f);
    };
    const auto is_in = [](const BV_list& faces) {
        return [&faces](BV_ENTITY_t f) { return std::ranges::count(faces, f) > 0; };
    };
    BV_list broken;
    std::ranges::copy_if(picked, std::back_inserter(broken), is_narrow);
    for (const BV_ENTITY_t side : picked) // a nut may have a chamfer at each corner
        for (const BV_ENTITY_t f : BVP_FACE_FindAllAdjacentFaces(side))
            if (!is_in(broken)(f) && is_narrow(f) && stands(f)) broken.push_back(f);
    for (std::size_t i = 0; i < broken.size(); ++i)
        for (const BV_ENTITY_t f : BVP_FACE_FindAllAdjacentFaces(broken[i]))
            if (!is_in(broken)(f) && is_narrow(f)) broken.push_back(f);
    BV_list below, feet;
    std::ranges::copy_if(broken, std::back_inserter(below), stands);
    for (const BV_ENTITY_t f : below)
        std::ranges::copy_if(beside_strip(f), std::back_inserter(feet),
                             [&](BV_ENTITY_t g) { return !is_in(broken)(g) && !is_in(picked)(g); });
    for (const BV_ENTITY_t f : broken) // the corners between them
        if (const BV_list beside = beside_strip(f);
            !is_in(below)(f) && std::ranges::all_of(beside, is_in(broken)) && std::ranges::any_of(beside, is_in(below)))
            below.push_back(f);

    Sharpened s;
    if (!feet.empty()) s.left_out = below;
    if (!which.only_below)
        for (const BV_ENTITY_t f : broken) {
            const BV_list edges = BVP_FACE_ask_long_edges(f), beside = beside_strip(f);
            const auto is_flat_side = [&](BV_ENTITY_t g) {
                return is_in(picked)(g) && !is_in(broken)(g) && BVP_FACE_is_planar(g);
            };
            if (is_in(below)(f) || edges.size() != 2 || !std::ranges::all_of(beside, is_flat_side)) continue;
            s.left_out.push_back(f);
            s.upright.push_back({edges[0], edges[1]});
        }
    bool is_any_left = false;
    std::vector<double> ways;
    for (const BV_ENTITY_t f : picked) {
        if (is_in(s.left_out)(f)) continue;
        is_any_left = true;
        if (below.empty() || feet.empty()) continue;
        for (const BV_ENTITY_t e : BV_FACE_ask_edges(f))
            if (std::ranges::any_of(BV_EDGE_ask_faces(e),
                                    [&](BV_ENTITY_t g) { return is_in(below)(g) || is_in(feet)(g); })) {
                s.below.push_back(e);
                add_ways(ways, e, f, feet);
            }
    }
    if (!ways.empty()) {
        const auto [least, most] = std::ranges::minmax(ways);
        s.depth = most - least < touching ? most : most + 4 * fine; // where it is uneven, they are to cross the plate
    }
    return is_any_left && s.depth < 5 * which.narrower_than ? s : Sharpened{};
}

static std::vector<std::pair<tag_t, BV_list>> by_way_from_part(const std::vector<SC_entity>& picked) {
    std::vector<std::pair<tag_t, BV_list>> groups;
    for (const SC_entity& e : picked) {
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(e.entity);
        if (BV_ENTITY_ask_class(face) != BV_CLASS::face) continue;
        auto group = std::ranges::find(groups, e.xform, &std::pair<tag_t, BV_list>::first);
        if (group == groups.end()) group = groups.insert(group, {e.xform, {}});
        group->second.push_back(face);
    }
    return groups;
}
// A plate may be divided into several faces that lie in one plane. Extended one by one they would part at their seams.
static void join_flat_faces(BV_ENTITY_t sheet, std::vector<BV_track>& track) {
    const auto divides_plane = [](BV_ENTITY_t edge) {
        return std::ranges::all_of(BV_EDGE_ask_faces(edge), BVP_FACE_is_planar) && BV_EDGE_is_smooth(edge, 4e-5);
    };
    if (std::ranges::none_of(BV_BODY_ask_edges(sheet), divides_plane)) return;
    std::vector<BV_track> joined;
    BV_BODY_simplify_geom(sheet, &joined);
    for (const BV_track& j : joined)
        for (BV_track& t : track)
            for (BV_ENTITY_t& copy : t.to)
                if (std::ranges::count(j.from, copy)) copy = j.to[0];
}
BV_list copy_faces(const std::vector<SC_entity>& picked, std::vector<BV_track>& track, const BV_list& left_out) {
    BV_list sheets;
    for (auto& [xform, faces] : by_way_from_part(picked)) {
        std::erase_if(faces, [&](BV_ENTITY_t f) { return std::ranges::count(left_out, f) > 0; });
        if (faces.empty()) continue;
        const BV_list copies = BV_FACE_make_sheet_bodies(faces, &track);
        for (const BV_ENTITY_t c : copies) join_flat_faces(c, track);
        if (const Owned move(xform ? XFORM_ask_kernel_transform(xform) : BV_ENTITY_null); xform)
            for (const BV_ENTITY_t c : copies) BV_BODY_transform(c, move);
        sheets.insert(sheets.end(), copies.begin(), copies.end());
    }
    return sheets;
}

Box3 box_beside(const Task& task, int side) {
    Box3 box = empty_box;
    for (const auto& [face, xform] : task.faces[side])
        grow(box, MovedBox(BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(face)), XFORM_ask_place(xform)));
    return FACETOPS_increase_box_3d(box, task.longer_leg());
}

namespace {
struct TakenPlate {
    Owned sheet;
    BV_list extended; // edges that go on towards the other plate
};

void mark_faces(const std::vector<BV_track>& track, int side) {
    for (const BV_track& t : track) {
        if (BV_ENTITY_ask_class(t.from[0]) != BV_CLASS::face) continue;
        const tag_t host = pxlook(t.from[0]);
        for (const BV_ENTITY_t copy : t.to) {
            write_side(copy, side);
            if (host) write_origins(copy, {&host, 1});
        }
    }
}

BV_list copies_of(const BV_list& edges, const std::vector<BV_track>& track) {
    BV_list copies;
    for (const BV_track& t : track)
        if (std::ranges::count(edges, t.from[0])) copies.insert(copies.end(), t.to.begin(), t.to.end());
    return copies;
}

Sharpened sharpen(const Task& task, int side) {
    Sharpened all;
    if (!has_broken_edges(task, side)) return all;
    std::optional<std::array<OwnedList, 2>> as_picked;
    const auto is_on_other_plate = [&](const Point3& p) {
        if (!as_picked) as_picked = plates_as_picked(task);
        return bool(BV_range((*as_picked)[1 - side].get(), p, {task.tol}));
    };
    const BrokenEdges which{task.broken_edge(), box_beside(task, 1 - side), !task.is_sharpened, is_on_other_plate};
    for (const auto& [xform, faces] : by_way_from_part(task.faces[side])) {
        const Sharpened s = sharpen(faces, which, XFORM_ask_place(xform));
        std::ranges::copy(s.left_out, std::back_inserter(all.left_out));
        std::ranges::copy(s.upright, std::back_inserter(all.upright));
        std::ranges::copy(s.below, std::back_inserter(all.below));
        all.depth = std::max(all.depth, s.depth);
    }
    return all;
}
} // namespace

bool has_broken_sides(Task task) {
    task.is_sharpened = true;
    return !sharpen(task, 0).upright.empty() || !sharpen(task, 1).upright.empty();
}

namespace {
// Two flat faces go on to each other, and so do the edges at their ends: a strip for each.
void add_sharp_corner(OwnedList& sheets, BV_ENTITY_t first, BV_ENTITY_t second) {
    for (const auto& [edge, other] : {std::pair{first, second}, std::pair{second, first}}) {
        const BV_ENTITY_t face = BV_EDGE_ask_faces(edge)[0];
        const BV_point_on ahead = BVP_FACE_GetMidFaceNormal(BV_EDGE_ask_faces(other)[0]);
        const auto corner = [&](const Point3& end) {
            BV_list beside = BV_FACE_ask_edges(face);
            std::erase(beside, edge);
            const Vector3 along = BVP_EDGE_EvalTangentAtPoint(BV_range(beside, end).a.entity, end);
            return end + along * (dot(ahead.point - end, ahead.normal) / dot(along, ahead.normal));
        };
        const Owned line(BVP_EDGE_ask_curve(edge));
        const CurveEnds ends = CurveEvaluator(line.get()).ends();
        const Point3 from = corner(ends.start), to = corner(ends.end);
        const BV_ENTITY_t sheet = RuledSheet(line, [&](double share) { return from + (to - from) * share; });
        sheets.add(sheet);
        const BV_ENTITY_t strip = BV_BODY_ask_faces(sheet)[0];
        if (dot(BVP_FACE_GetMidFaceNormal(strip).normal, BVP_FACE_GetMidFaceNormal(face).normal) < 0)
            BV_BODY_reverse_orientation(sheet);
        write_side(strip, side_of(face));
        write_origins(strip, origins_of(BV_list{face}));
    }
}

TakenPlate take_plate(const Task& task, int side, const Sharpened& sharpened) {
    std::vector<BV_track> track;
    OwnedList sheets(copy_faces(task.faces[side], track, sharpened.left_out));
    if (sheets.get().empty())
        ERROR_raise(Fault::plate_without_faces,
                    ERROR_for_log("FILLWELD__create_fillet_weld: Collector does not have any faces."));
    if (side == 0 && task.as_meant)
        for (const BV_ENTITY_t sheet : sheets.get()) BV_BODY_transform(sheet, Owned(BV_TRANSF_create(*task.as_meant)));
    mark_faces(track, side);
    TakenPlate plate;
    if (task.is_extended(side)) plate.extended = copies_of(task.reaching[side], track);
    for (const auto& [a, b] : sharpened.upright)
        add_sharp_corner(sheets, copies_of({a}, track).at(0), copies_of({b}, track).at(0));
    if (SewAndHeal(sheets, sharpened.upright.empty() ? fine : touching, BV_sew_to_sheet) != sewn)
        ERROR_raise(Fault::faces_not_connected,
                    ERROR_for_log("FILLWELD__make_sheet_body_from_faces: Sheets with gaps not supported at this time"));
    if (!sharpened.upright.empty()) BV_BODY_simplify_geom(sheets.get()[0]);
    if (!sharpened.below.empty()) ExtendEdges(copies_of(sharpened.below, track), sharpened.depth);
    plate.sheet = Owned(sheets.release()[0]);
    if (task.set[side]->direction_flag) BV_BODY_reverse_orientation(plate.sheet);
    return plate;
}
TakenPlate take_plate(const Task& task, int side) {
    const Sharpened sharpened = sharpen(task, side);
    if (sharpened.left_out.empty()) return take_plate(task, side, {});
    try {
        return take_plate(task, side, sharpened);
    } catch (const Error::Exception&) { // what the kernel cannot sharpen is taken as it is
        return take_plate(task, side, {});
    }
}

BV_list curved_faces_beside(const BV_list& edges) {
    BV_list faces;
    for (const BV_ENTITY_t e : edges)
        for (const BV_ENTITY_t f : BV_EDGE_ask_faces(e))
            if (!BVP_FACE_is_planar(f) && !std::ranges::count(faces, f)) faces.push_back(f);
    return faces;
}
bool runs_through_itself(BV_ENTITY_t face) { // as a curled one may when it goes on
    std::vector<BV_track> track;
    const OwnedList alone(BV_FACE_make_sheet_bodies(BV_list{face}, &track));
    return std::ranges::count(BV_BODY_check(alone.get()[0]), BV_FAULT::self_crossing, &BV_fault::state) > 0;
}

// For the edges to get past the plate wherever that lies ahead of them. One that touches the plate, and runs on beyond
// a rounding at its end, reaches no farther: the weld ends there, as at the side of a rail below a longer flat.
double way_to(BV_ENTITY_t plate, const BV_list& edges) {
    double most = 0;
    for (const BV_ENTITY_t e : edges) {
        double way = 0, way_at_contact = 0, dip_at_contact = 0, least_dip = 1;
        std::vector<Point3> places = places_along(e);
        if (const BV_range_r over = place_over(e, plate, misfit)) places.push_back(over.a.point);
        for (const Point3& p : places) {
            const BV_range_r r = BV_range(plate, p);
            if (BV_ENTITY_ask_class(r.a.sub) != BV_CLASS::face) continue;
            const Vector3 normal = BVP_FACE_evaluate_normal(r.a.sub, r.a.point);
            const double dip = dot(IntoFace(e, BV_EDGE_ask_faces(e)[0], p), normal);
            if (dip > 0.01) way = std::max(way, r.distance / dip);
            if (r.distance > misfit)
                least_dip = std::min(least_dip, dip);
            else if (dip > dip_at_contact)
                dip_at_contact = dip, way_at_contact = dot(p - r.a.point, normal);
        }
        const bool runs_on = least_dip < 0.65 * dip_at_contact; // 0.7 at the side of a rail that is as wide
        most = std::max(most, runs_on ? way_at_contact : way);
    }
    return most;
}
std::array<double, 2> extend(const Task& task, std::array<TakenPlate, 2>& plates) { // answers by how much
    const BV_list &a = plates[0].extended, &b = plates[1].extended;
    std::array<double, 2> by{};
    if (a.empty() && b.empty()) return by;
    if (task.record.extension_method == FILLWELD_extension::by_value)
        by[0] = by[1] = task.metres(task.record.extension.value);
    else if (!a.empty() && !b.empty()) {
        // A weld bridges no more than its legs. An edge that rises beside it, as a snipe does, reaches farther.
        const double at_most = 10 * (task.leg(0) + task.leg(1)) + task.metres(task.record.face_fill_gap);
        std::tie(by[0], by[1]) = BVP_CalcExtensionDistToMakeCorner_2(a, b, at_most);
    } else
        by[0] = by[1] = a.empty() ? way_to(plates[0].sheet, b) : way_to(plates[1].sheet, a);
    if (task.record.extension_method == FILLWELD_extension::automatic) // they are to cross, not just to touch
        for (double& d : by) d = std::max(1.15 * d, d + 4 * task.tol);
    for (const int k : {0, 1}) {
        BV_list curved = curved_faces_beside(plates[k].extended);
        ExtendEdges(plates[k].extended, std::max(by[k], fine));
        std::erase_if(curved, std::not_fn(BV_ENTITY_is));
        if (std::ranges::any_of(curved, runs_through_itself))
            ERROR_raise(Fault::extension_failed, ERROR_for_log("FILLWELD__create_trim_extend: Cannot extend sheets"));
    }
    return by;
}
// A line in which a flat plate meets half of a tube, a little aslant, winds round and round that when it is drawn out.
bool winds_round(BV_ENTITY_t tube, BV_ENTITY_t plate) {
    const auto axis = BV_FACE_ask_axis(tube);
    return axis && std::ranges::any_of(BV_BODY_ask_faces(plate), [&](BV_ENTITY_t f) {
               if (!BVP_FACE_is_planar(f)) return false;
               const double slope = length(cross(BVP_FACE_GetMidFaceNormal(f).normal, axis->direction));
               return slope > 1e-7 && slope < 0.1;
           });
}
// Of such tubes, and of free-form faces, only what lies near the other plate: with whole ones the kernel would take
// seconds for each step.
void cut_what_takes_long(const Task& task, const std::array<TakenPlate, 2>& plates) {
    for (const int k : {0, 1}) {
        BV_list faces = BV_BODY_ask_faces(plates[k].sheet);
        std::erase_if(faces, [&](BV_ENTITY_t f) {
            return BV_ENTITY_ask_class(BV_FACE_ask_surf(f)) < BV_CLASS::bsurface &&
                   !winds_round(f, plates[1 - k].sheet);
        });
        if (faces.empty()) continue;
        double reach = 3 * task.longer_leg();
        for (const BV_ENTITY_t e : plates[1 - k].extended)
            for (const Point3& p : places_along(e))
                reach = std::max(reach, 2 * BV_range(plates[k].sheet.get(), p).distance);
        const Box3 near = FACETOPS_increase_box_3d(BV_TOPOL_find_box(plates[1 - k].sheet.get()), reach);
        const auto sticks_out = [&](BV_ENTITY_t f) {
            Box3 both = near;
            grow(both, BV_TOPOL_find_box(f));
            return diagonal(both) > diagonal(near);
        };
        if (std::ranges::any_of(faces, sticks_out))
            KeepInBox(plates[k].sheet, BV_BODY_ask_faces(plates[1 - k].sheet), reach);
    }
}
} // namespace

Sheets take_plates(const Task& task) {
    std::array<TakenPlate, 2> plates{take_plate(task, 0), take_plate(task, 1)};
    cut_what_takes_long(task, plates);
    const std::array<double, 2> extended = extend(task, plates);
    Sheets sheets{std::move(plates[0].sheet), std::move(plates[1].sheet)};
    fill_holes(task, sheets, extended);
    fill_notches(task, sheets);
    return sheets;
}
} // namespace KYR::Weld::Fillet
