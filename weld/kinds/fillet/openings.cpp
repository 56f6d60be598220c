// Openings in the plates. A patch carries the marks of the face that it continues, so it belongs to that plate.
#include "weld/kinds/fillet/openings.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/box_tree.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/repair/openings.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>
#include <ranges>

namespace KYR::Weld::Fillet {
static OpeningRule rule_of(const Task& task) {
    return {task.metres(std::abs(task.record.face_fill_gap)), task.tol, TOLER_ask_angular_tol()};
}

void fill_holes(const Task& task, const Sheets& sheets, const std::array<double, 2>& extended) {
    const auto [version, fill] = std::pair{task.record.algorithm_version, task.record.fill_face_holes};
    const std::array filled{FilletWeldParms::FillFaceSet1(version, fill), FilletWeldParms::FillFaceSet2(version, fill)};
    for (const int side : {0, 1}) {
        if (filled[side])
            RemoveHoles(sheets[side], task.tol);
        else
            RemoveFarHoles(sheets[side], sheets[1 - side], task.tol + extended[side]);
    }
}

void fill_notches(const Task& task, const Sheets& sheets) {
    for (const Owned& sheet : sheets) FillNotches(sheet, rule_of(task));
}

// A weld that ends at the rim of a hole, such as one round a tube in it, only touches that. The narrow gap round a tube
// that fits loosely is no opening either.
static bool covers_inside_of(BV_ENTITY_t rim, BV_ENTITY_t weld, const BV_list& other_plate, double gap, double tol) {
    const BV_ENTITY_t face = BV_EDGE_ask_faces(rim)[0];
    const CurveEvaluator edge(rim);
    constexpr int places = 32; // and none right in a corner, beside which the weld touches the next rim
    return std::ranges::any_of(std::views::iota(0, places), [&](int i) {
        const Point3 p = edge.at_share((i + 0.5) / places).point;
        const Vector3 in = IntoFace(rim, face, p);
        const BV_range_r tube = BV_range(other_plate, p, {gap});
        return BV_range(weld, p - in * (4 * tol), {tol}) && !(tube && dot(tube.a.point - p, in) < 4 * tol);
    });
}

// By the widest gap that is to be closed: across the opening, the plate goes on no farther off than that.
static bool is_narrow_at(BV_ENTITY_t rim, BV_ENTITY_t plate, double widest, double tol) {
    const BV_ENTITY_t face = BV_EDGE_ask_faces(rim)[0];
    const Point3 p = CurveEvaluator(rim).at_share(0.5).point;
    const Vector3 in = IntoFace(rim, face, p);
    constexpr int steps = 8;
    const double aside = BVP_FACE_is_planar(face) ? tol : widest / 20; // the plate bends away
    return widest > tol && std::ranges::any_of(std::views::iota(0, steps), [&](int i) {
               return bool(BV_range(plate, p - in * (widest * (steps - i) / steps), {aside}));
           });
}

std::array<OwnedList, 2> plates_as_picked(const Task& task) {
    std::array<OwnedList, 2> plates;
    std::vector<BV_track> track;
    for (const int side : {0, 1}) plates[side] = OwnedList(copy_faces(task.faces[side], track));
    return plates;
}

static bool lies_on(const BV_list& plate, BV_ENTITY_t weld, double tol) { // a corner tells it sooner than its faces
    return std::ranges::any_of(BV_BODY_ask_vertices(weld),
                               [&](BV_ENTITY_t v) { return bool(BV_range(plate, BVP_VERTEX_ask_coords(v), {tol})); }) ||
           BV_range(plate, weld, {tol});
}

Ground ground_below(const Task& task, BV_ENTITY_t weld, std::vector<OtherLine>& others) {
    const FILLWELD_appl_data_s& r = task.record;
    const std::array<OwnedList, 2> plates = plates_as_picked(task);
    const Box3 near = FACETOPS_increase_box_3d(BV_TOPOL_find_box(weld), task.tol);
    Ground ground = Ground::plates;
    for (const int side : {0, 1}) {
        if (FILLWELD_fills_holes(r.fill_face_holes, side)) continue;
        if (!task.is_extended(side))
            std::erase_if(others, [&](const OtherLine& line) {
                const auto is_there = [&](const Point3& p) {
                    return bool(BV_range(plates[side].get(), p, {task.tol}));
                };
                return std::ranges::none_of(line.places, is_there);
            });
        BV_list rims;
        for (const BV_ENTITY_t sheet : plates[side].get())
            for (const BV_list& hole : HoleRims(sheet))
                if (std::ranges::none_of(
                        hole, [&](BV_ENTITY_t e) { return is_narrow_at(e, sheet, rule_of(task).widest, task.tol); }))
                    std::ranges::copy(hole, std::back_inserter(rims));
        if (!rims.empty() && !task.is_extended(side) && !lies_on(plates[side].get(), weld, task.tol))
            return Ground::hole;
        std::erase_if(rims, [&](BV_ENTITY_t e) { return squared_gap(BV_TOPOL_find_box(e), near) > 0; });
        for (const BV_ENTITY_t e : rims)
            if (ground == Ground::plates && BV_range(weld, e, {task.tol}) &&
                covers_inside_of(e, weld, plates[1 - side].get(), task.leg(side) / 2, task.tol))
                ground = Ground::interrupted;
    }
    return ground;
}

void fill_slits(const Task& task, BV_ENTITY_t joint) { FillSlits(joint, edges_between_plates(joint), rule_of(task)); }
} // namespace KYR::Weld::Fillet
