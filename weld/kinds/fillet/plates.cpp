// Copies of the picked faces, one sheet for each plate, made ready to meet each other.
#include "host/builder/sc_collector.h"
#include "host/builder/sc_section.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/math/box_tree.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/sheets.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/terms/faults.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/openings.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>
#include <map>
#include <numbers>

namespace KYR::Weld::Fillet {
bool Task::is_extended(int side) const {
    const auto* edges = OM::find_as<SC_section>(set[side]->section);
    return !as_they_lie && edges && !edges->IsEmpty();
}

// Rounded by up to a third of the leg.
double Task::broken_edge() const {
    return 0.55 * (record.throat_toggle ? std::numbers::sqrt2 * leg(0) : std::min(leg(0), leg(1)));
}

// At which a strip doesn't end.
static BV_list long_edges(BV_ENTITY_t face) {
    BV_list edges = BV_FACE_ask_edges(face);
    double longest = 0;
    for (const BV_ENTITY_t e : edges) longest = std::max(longest, BVP_EDGE_GetLength(e));
    std::erase_if(edges, [longest](BV_ENTITY_t e) { return BVP_EDGE_GetLength(e) <= longest / 2; });
    return edges;
}
static BV_list beside_strip(BV_ENTITY_t face) {
    BV_list beside;
    for (const BV_ENTITY_t e : long_edges(face))
        std::ranges::copy_if(BV_EDGE_ask_faces(e), std::back_inserter(beside),
                             [face](BV_ENTITY_t f) { return f != face; });
    return beside;
}
// Rounded, or chamfered: a flat strip, narrower than the faces beside it, that turns less than square from these, as
// the rim of a sheet does not. A leg reaches over each chamfer that is less deep than the leg is long.
static bool is_broken_edge(BV_ENTITY_t face, double small) {
    const auto area = [](BV_ENTITY_t f) { return BV_TOPOL_eval_mass_props(BV_list{f}).amount; };
    double longest = 0;
    for (const BV_ENTITY_t e : BV_FACE_ask_edges(face)) longest = std::max(longest, BVP_EDGE_GetLength(e));
    const double own = area(face);
    if (own >= 2.4 * small * longest || (!BVP_FACE_is_planar(face) && own >= small * longest)) return false;
    const Vector3 normal = BVP_FACE_GetMidFaceNormal(face).normal;
    return !BVP_FACE_is_planar(face) || std::ranges::all_of(long_edges(face), [&](BV_ENTITY_t e) {
        return std::ranges::all_of(BV_EDGE_ask_faces(e), [&, p = BVP_EDGE_get_mid_point(e)](BV_ENTITY_t f) {
            return f == face ||
                   (dot(BVP_FACE_evaluate_normal(f, p), normal) > 0.25 && (!BVP_FACE_is_planar(f) || area(f) > own));
        });
    });
}
bool has_broken_edges(const Task& task, int side) {
    const auto* picked = OM::find_as<SC_collector>(task.set[side]->collector);
    if (!picked || task.is_extended(0) || task.is_extended(1)) return false;
    return std::ranges::any_of(picked->AskEntities(), [&](const SC_entity& e) {
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(e.entity);
        return BV_ENTITY_ask_class(face) == BV_CLASS::face && is_broken_edge(face, task.broken_edge()) &&
               BV_BODY_ask_type(BV_FACE_ask_body(face)) == BV_BODY_TYPE::solid;
    });
}
// With all that they run into. Below, where a plate stands on the other one, each edge counts as sharp: the legs begin
// where the plates themselves would meet. Elsewhere a chamfer beside a face that wasn't picked stays.
static BV_list edges_to_sharpen(const BV_list& picked, const BrokenEdges& which, const Matrix4& place) {
    BV_list broken;
    const auto is_narrow = [&](BV_ENTITY_t f) {
        return squared_gap(MovedBox(BV_TOPOL_find_box(f), place), which.near) == 0 &&
               is_broken_edge(f, which.narrower_than);
    };
    std::ranges::copy_if(picked, std::back_inserter(broken), is_narrow);
    for (std::size_t i = 0; i < broken.size(); ++i)
        for (const BV_ENTITY_t f : BVP_FACE_FindAllAdjacentFaces(broken[i]))
            if (!std::ranges::count(broken, f) && is_narrow(f)) broken.push_back(f);
    const auto is_broken = [&](BV_ENTITY_t f) { return std::ranges::count(broken, f) > 0; };
    const auto stands = [&](BV_ENTITY_t f) {
        return std::ranges::any_of(long_edges(f), [&](BV_ENTITY_t e) {
            return which.is_on_other_plate(Math::apply(place, BVP_EDGE_get_mid_point(e)));
        });
    };
    BV_list below;
    std::ranges::copy_if(broken, std::back_inserter(below), stands);
    const auto is_below = [&](BV_ENTITY_t f) { return std::ranges::count(below, f) > 0; };
    BV_list sharpened;
    std::ranges::copy_if(broken, std::back_inserter(sharpened), [&](BV_ENTITY_t f) {
        const BV_list beside = beside_strip(f);
        const bool is_corner = std::ranges::all_of(beside, is_broken);
        if (is_below(f) || (is_corner && std::ranges::any_of(beside, is_below))) return true;
        return !which.only_below && (!BVP_FACE_is_planar(f) || std::ranges::all_of(beside, [&](BV_ENTITY_t g) {
            return std::ranges::count(picked, g) || is_broken(g);
        }));
    });
    return sharpened;
}

// Of copies of the bodies on which the neighbours of each of these broken edges go on to a sharp one. Where they
// cannot, the faces are taken as they are.
static BV_list copy_sharpened(const BV_list& faces, const BV_list& sharpened, std::vector<BV_track>& track) {
    OwnedList bodies;
    std::map<BV_ENTITY_t, BV_ENTITY_t> copy_of, original_of;
    for (const BV_ENTITY_t f : faces) {
        const BV_ENTITY_t body = BV_FACE_ask_body(f);
        if (copy_of.contains(f)) continue;
        const BV_ENTITY_t copy = BV_ENTITY_copy(body);
        bodies.add(copy);
        const BV_list before = BV_BODY_ask_faces(body), after = BV_BODY_ask_faces(copy);
        for (std::size_t i = 0; i < before.size(); ++i) copy_of[before[i]] = after[i];
    }
    BV_list kept, gone;
    for (const BV_ENTITY_t f : sharpened) gone.push_back(copy_of[f]);
    for (const BV_ENTITY_t f : faces)
        if (!std::ranges::count(sharpened, f)) {
            kept.push_back(copy_of[f]);
            original_of[copy_of[f]] = f;
        }
    std::vector<BV_track> own;
    const auto sharpen = [&] { // a face may go with its broken edges
        BV_FACE_delete_2(gone);
        return BV_FACE_make_sheet_bodies(kept, &own);
    };
    const BV_list sheets = Attempt(sharpen);
    if (sheets.empty()) return BV_FACE_make_sheet_bodies(faces, &track);
    for (const BV_track& t : own)
        if (const auto original = original_of.find(t.from[0]); original != original_of.end())
            track.push_back({t.kind, {original->second}, t.to});
    return sheets;
}

BV_list copy_faces(const SC_collector& picked, std::vector<BV_track>& track, const BrokenEdges& broken) {
    std::vector<std::pair<tag_t, BV_list>> groups; // by the way from their part
    for (const SC_entity& e : picked.AskEntities()) {
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(e.entity);
        if (BV_ENTITY_ask_class(face) != BV_CLASS::face) continue;
        auto group = std::ranges::find(groups, e.xform, &std::pair<tag_t, BV_list>::first);
        if (group == groups.end()) group = groups.insert(group, {e.xform, {}});
        group->second.push_back(face);
    }
    BV_list sheets;
    for (const auto& [xform, faces] : groups) {
        const Owned move(xform ? XFORM_ask_kernel_transform(xform) : BV_ENTITY_null);
        BV_list sharpened;
        if (broken.narrower_than > 0)
            sharpened = edges_to_sharpen(faces, broken, xform ? BV_TRANSF_ask(move) : Matrix4());
        const BV_list copies =
            sharpened.empty() ? BV_FACE_make_sheet_bodies(faces, &track) : copy_sharpened(faces, sharpened, track);
        if (xform)
            for (const BV_ENTITY_t c : copies) BV_BODY_transform(c, move);
        sheets.insert(sheets.end(), copies.begin(), copies.end());
    }
    return sheets;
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

// Where the weld may lie.
Box3 box_beside(const Task& task, int side) {
    Box3 box = empty_box;
    for (const SC_entity& e : OM::find_as<SC_collector>(task.set[side]->collector)->AskEntities()) {
        const Box3 own = BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(e.entity));
        grow(box, e.xform ? MovedBox(own, BV_TRANSF_ask(Owned(XFORM_ask_kernel_transform(e.xform)))) : own);
    }
    return FACETOPS_increase_box_3d(box, std::max(task.leg(0), task.leg(1)));
}

TakenPlate take_plate(const Task& task, int side) {
    const auto* faces = OM::find_as<SC_collector>(task.set[side]->collector);
    std::vector<BV_track> track;
    BrokenEdges broken{.only_below = !task.is_sharpened};
    std::optional<std::array<OwnedList, 2>> picked;
    broken.is_on_other_plate = [&](const Point3& p) {
        if (!picked) picked = plates_as_picked(task);
        return bool(BV_range((*picked)[1 - side].get(), p, {task.tol}));
    };
    if (has_broken_edges(task, side)) {
        broken.narrower_than = task.broken_edge();
        broken.near = box_beside(task, 1 - side);
    }
    OwnedList sheets(faces ? copy_faces(*faces, track, broken) : BV_list{});
    if (sheets.get().empty())
        ERROR_raise(Fault::plate_without_faces,
                    ERROR_for_log("FILLWELD__create_fillet_weld: Collector does not have any faces."));
    mark_faces(track, side);
    TakenPlate plate;
    if (task.is_extended(side))
        plate.extended = copies_of(OM::find_as<SC_section>(task.set[side]->section)->AskKernelEntities(), track);
    if (SewAndHeal(sheets, fine, BV_sew_to_sheet) != sewn)
        ERROR_raise(Fault::faces_not_connected,
                    ERROR_for_log("FILLWELD__make_sheet_body_from_faces: Sheets with gaps not supported at this time"));
    plate.sheet = Owned(sheets.release()[0]);
    if (task.set[side]->direction_flag) BV_BODY_reverse_orientation(plate.sheet);
    return plate;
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

void extend(const Task& task, std::array<TakenPlate, 2>& plates) {
    const BV_list &a = plates[0].extended, &b = plates[1].extended;
    if (a.empty() && b.empty()) return;
    std::array<double, 2> by;
    // A weld bridges no more than its legs. An edge that rises beside it, as a snipe does, reaches farther.
    const double at_most = 10 * (task.leg(0) + task.leg(1)) + task.metres(task.record.face_fill_gap);
    if (task.record.extension_method == FILLWELD_extension::by_value)
        by[0] = by[1] = task.metres(task.record.extension.value);
    else if (!a.empty() && !b.empty())
        std::tie(by[0], by[1]) = BVP_CalcExtensionDistToMakeCorner_2(a, b, at_most);
    else
        by[0] = by[1] = a.empty() ? BVP_CalcExtensionDistToTarget_2(b, BV_BODY_ask_faces(plates[0].sheet), at_most)
                                  : BVP_CalcExtensionDistToTarget_2(a, BV_BODY_ask_faces(plates[1].sheet), at_most);
    if (task.record.extension_method == FILLWELD_extension::automatic) // they are to cross, not just to touch
        for (double& d : by) d = std::max(1.15 * d, d + 4 * task.tol);
    for (const int k : {0, 1}) {
        BV_list curved = curved_faces_beside(plates[k].extended);
        ExtendEdges(plates[k].extended, std::max(by[k], fine));
        std::erase_if(curved, std::not_fn(BV_ENTITY_is));
        if (std::ranges::any_of(curved, runs_through_itself))
            ERROR_raise(Fault::extension_failed, ERROR_for_log("FILLWELD__create_trim_extend: Cannot extend sheets"));
    }
}
} // namespace

Sheets take_plates(const Task& task) {
    std::array<TakenPlate, 2> plates{take_plate(task, 0), take_plate(task, 1)};
    extend(task, plates);
    Sheets sheets{std::move(plates[0].sheet), std::move(plates[1].sheet)};
    fill_holes(task, sheets);
    fill_notches(task, sheets);
    return sheets;
}
} // namespace KYR::Weld::Fillet
