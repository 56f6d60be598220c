// The weld's body: what lies of the plates between root and toes, closed by the weld's own face and its ends.
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/terms/faults.h"
#include "weld/kinds/fillet/origin.h"
#include "weld/kinds/fillet/outlines.h"
#include "weld/kinds/fillet/surface.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Fillet {
namespace {
// What users take for a fillet now and then, in the middle of the weld.
void refuse_other_joints(const Joint& joint, const Strand& strand) {
    const Section s = strand.at_share(0.5);
    const Vector3 first = s.toe[0] - s.root, second = s.toe[1] - s.root;
    if (length(cross(first, second)) < 1e-4 * length(first) * length(second) && dot(first, second) < 0)
        ERROR_raise(Fault::weld_face_failed, "The plates lie flush, as for a groove weld: there is no corner to fill");
    const auto normal = [&](int side) {
        return BVP_FACE_evaluate_normal(joint.face_beside(strand.edge, side), s.root);
    };
    if (dot(normal(0), normal(1)) < -1 + 1e-8)
        ERROR_raise(Fault::toe_cut_failed, "The plates only touch there, as for a flared groove weld");
}

// Leaves what the border encloses round the root. The kernel refuses when the lines do not close within this tolerance.
bool cut_out(BV_ENTITY_t joint, BV_span border, const Point3& on_root, double tol) {
    const BV_list lines = BV_BODY_imprint_curves(joint, border, {.tolerance = tol}).edges;
    const BV_ENTITY_t root = BV_range(BV_BODY_ask_edges(joint), on_root).a.entity;
    BV_BODY_trim(joint, lines, BV_EDGE_ask_faces(root).at(0));
    return true;
}

// Circles that begin on the seam of a tube, the kernel may draw there without dividing it. Empty: there are none.
OwnedList begun_elsewhere(const OwnedList& border) {
    const auto is_ring = [](BV_ENTITY_t c) {
        const auto [low, high] = BV_CURVE_ask_interval(c);
        return BV_ENTITY_ask_class(c) == BV_CLASS::circle && high - low > 2 * std::numbers::pi - 1e-9;
    };
    OwnedList turned;
    if (std::ranges::none_of(border.get(), is_ring)) return turned;
    for (const BV_ENTITY_t c : border.get()) {
        const auto [low, high] = BV_CURVE_ask_interval(c);
        turned.add(is_ring(c) ? BV_CURVE_trim(c, {low + 1, high + 1}) : BV_ENTITY_copy(c));
    }
    return turned;
}

// A toe whose pieces meet a hair beside an edge of the plate leaves an edge that is shorter than its ends are wide.
bool has_sliver(BV_ENTITY_t strips) {
    constexpr double least = 2e-5;
    return std::ranges::any_of(BV_BODY_ask_edges(strips), [](BV_ENTITY_t e) {
        const auto [start, end] = BV_EDGE_ask_vertices(e);
        return start != end && distance(BVP_VERTEX_ask_coords(start), BVP_VERTEX_ask_coords(end)) < least &&
               BVP_EDGE_GetLength(e) < least;
    });
}

bool close(BV_ENTITY_t strips, const std::vector<Owned>& sheets, double tol) {
    OwnedList copies;
    for (const Owned& s : sheets) copies.add(BV_ENTITY_copy(s));
    BV_list pieces = copies.get();
    pieces.insert(pieces.begin(), strips);
    return BV_BODY_sew_bodies(pieces, tol).unsewn.empty() && BV_BODY_ask_type(strips) == BV_BODY_TYPE::solid &&
           BV_BODY_check(strips, 1, false).empty();
}
} // namespace

Owned build_body(const Task& task, const Joint& joint, const Course& course) {
    const Strand& any = *std::ranges::find_if(course.strands, [](const Strand& s) { return !s.root.is_point(); });
    refuse_other_joints(joint, any);
    if (auto body = Attempt([&] { return body_from_outlines(task, joint, course); })) return std::move(*body);
    std::vector<Owned> sheets = weld_sheets(task, joint, course);
    OwnedList border;
    for (const Strand& s : course.strands)
        for (const Rail& toe : s.toe) border.add(toe.curves());
    if (!course.closed)
        for (const WhichEnd side : {WhichEnd::start, WhichEnd::end}) {
            End end =
                close_end(task, joint,
                          side == WhichEnd::start ? course.strands.front().start() : course.strands.back().end(), side);
            border.add(end.on_plates.release());
            sheets.push_back(std::move(end.sheet));
        }

    // Toes on bent plates are fitted curves, and imported plates are not exact themselves.
    bool was_cut = false;
    Owned best;
    for (const double tol : {1e-6, 5e-6, 1.2 * std::max(fine, task.tol)}) {
        Owned body(BV_ENTITY_copy(joint.body));
        const auto cut = [&](BV_span lines) { return cut_out(body, lines, any.root.at_share(0.5), tol); };
        if (!Attempt([&] { return cut(border); })) {
            const OwnedList turned = begun_elsewhere(border);
            body = Owned(BV_ENTITY_copy(joint.body));
            if (turned.get().empty() || !Attempt([&] { return cut(turned); })) continue;
        }
        was_cut = true;
        const bool clean = !has_sliver(body);
        if (!Attempt([&] { return close(body, sheets, std::max(1e-5, 2 * tol)); })) continue;
        if (clean || !best) best = std::move(body);
        if (clean) break;
    }
    if (best) return best;
    if (!was_cut)
        ERROR_raise(Fault::toe_cut_failed, ERROR_for_log("FILLWELD__trim_sheet: Could not trim to input sheets."));
    ERROR_raise(Fault::weld_not_closed, ERROR_for_log("FILLWELD__trim_and_sew_sheets: FILLWELD__SewBodies failed."));
}

void leave_room(const Neighbour& other, const Task& task, BV_ENTITY_t weld) {
    const Owned taken = other.Copy();
    forget_origins(taken);
    FILLWELD_set_display_info(taken, FILLWELD_flow_t::none, FILLWELD_face_type_t::none);
    Attempt([&] { return BV_BODY_boolean_2(weld, taken.get(), {.function = BV_subtract}).status; });
    label_cut(weld, task.record.frec);
}
} // namespace KYR::Weld::Fillet
