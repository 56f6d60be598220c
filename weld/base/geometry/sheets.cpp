// Working sheets extended, cut and sewn.
#include "weld/base/geometry/sheets.h"
#include "host/geometry/heal.h"
#include "weld/base/geometry/attempt.h"
#include <algorithm>

namespace KYR::Weld {
// Wraps the kernel's extending, cutting and sewing of sheets and turns failures into weld faults.
// UniteSheets and TrimSheet share cut, which reports a status, while SewAndHeal builds on
// SewSheets.
void ExtendEdges(BV_span edges, double distance) {
    BV_list alive;
    std::ranges::copy_if(edges, std::back_inserter(alive), BV_ENTITY_is);
    const auto extend = [&] {
        BV_BODY_extend(alive, distance);
        return true;
    };
    if (!alive.empty() && !Attempt(extend))
        ERROR_raise(Fault::extension_failed, ERROR_for_log("FILLWELD__do_extend: Cannot extend sheets"));
}

static int cut(BV_FUNCTION function, SidedSheet target, SidedSheet tool, double tol) {
    // The sides are crossed: the tool's keep decides what stays of the target, and the target's
    // what stays of the tool.
    const BV_boolean_r r = BV_FACE_boolean_2(BV_BODY_ask_faces(target.sheet), BV_BODY_ask_faces(tool.sheet),
                                             {function, tool.keep, target.keep, tol});
    return r.bodies.empty() ? r.status : 0;
}

int UniteSheets(SidedSheet target, SidedSheet tool, double tol) { return cut(BV_unite, target, tool, tol); }

void TrimSheet(BV_ENTITY_t sheet, SidedSheet cutter, double tol) {
    // The cut consumes its tool, so a copy is used up in place of the cutter.
    const Owned copy(BV_ENTITY_copy(cutter.sheet));
    if (const int status = cut(BV_subtract, {sheet}, {copy, cutter.keep}, tol); status && status != BV_boolean_apart)
        ERROR_raise(Fault::toe_cut_failed, ERROR_for_log("FILLWELD__trim_sheet: Could not trim to input sheets."));
}

SewFault SewAndHeal(OwnedList& sheets, double tol, BV_SEW closed) {
    const SewFault fault = SewSheets(sheets, tol, closed);
    // Fewer than two sheets count as sewn, so the list can be empty here.
    if (fault || sheets.get().empty()) return fault;
    // A vertex with a single oriented edge is a loose end, and healing runs only when there is
    // one.
    const auto dangles = [](BV_ENTITY_t vertex) { return BV_VERTEX_ask_oriented_edges(vertex).size() == 1; };
    if (const BV_ENTITY_t body = sheets.get()[0]; std::ranges::any_of(BV_BODY_ask_vertices(body), dangles))
        Join::HealGeometryOfBody(body);
    return sewn;
}
} // namespace KYR::Weld
