// The weld's body: what lies of the plates between root and toes, closed by the weld's own face and its ends.
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/fillet/origin.h"
#include "weld/fillet/surface.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
// Leaves what the border encloses round the root.
void cut_out(BV_ENTITY_t joint, BV_span border, const Point3& on_root) {
    // Imprinting the border divides the faces of the joint, and the new edges become the lines
    // along which it is trimmed.
    const BV_list lines = BV_BODY_imprint_curves(joint, border, {.tolerance = 1e-6}).edges;
    // The edge found at the given point is the root, and one of its faces tells the trim which
    // region to keep.
    const BV_ENTITY_t root = BV_TOPOL_range_array_vector(BV_BODY_ask_edges(joint), on_root).a.entity;
    try {
        BV_BODY_trim(joint, lines, BV_EDGE_ask_faces(root).at(0));
    } catch (const Error::Exception&) { ERROR_raise(3630014, "FILLWELD__trim_sheet: Could not trim to input sheets."); }
}
} // namespace

Owned build_body(const Task& task, Joint joint, const std::vector<Strand>& strands, const Extent& extent) {
    std::vector<Owned> sheets = weld_sheets(task, strands, extent.whole);
    OwnedList border;
    for (const Strand& s : strands)
        for (const Rail& toe : s.toe) border.add(toe.curves());
    // A weld over the whole extent gets no end sheets. Otherwise the strands must be in order
    // along the weld, since its start is taken from the first and its end from the last.
    if (!extent.whole)
        for (const Side side : {Side::start, Side::end}) {
            End end =
                close_end(task, joint, side == Side::start ? strands.front().start() : strands.back().end(), side);
            border.add(end.on_plates.release());
            sheets.push_back(std::move(end.sheet));
        }
    // At least one strand must have a root that is more than a point. Its middle is used, away
    // from the corners where strands meet.
    const Strand& any = *std::ranges::find_if(strands, [](const Strand& s) { return !s.root.is_point(); });
    cut_out(joint.body, border, any.root.at_share(0.5));

    BV_list pieces{joint.body};
    for (const Owned& s : sheets) pieces.push_back(s);
    const BV_sew_r sewn = BV_BODY_sew_bodies(pieces, 1e-5);
    // The result counts only if no sheet is left over, the body is solid and the kernel's check
    // finds nothing.
    if (!sewn.unsewn.empty() || BV_BODY_ask_type(sewn.body) != BV_BODY_TYPE::solid ||
        !BV_BODY_check(sewn.body, 1, false).empty())
        ERROR_raise(3630009, "FILLWELD__trim_and_sew_sheets: FILLWELD__SewBodies failed.");
    label_faces(sewn.body, task.record.frec);
    return std::move(joint.body);
}
} // namespace KYR::Weld::Fillet
