// Hatches the faces of a weld body.
#include "weld/base/feature/hatching.h"
#include "host/kernel/curve.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/ui/display.h"
#include "weld/base/geometry/display_info.h"
#include "weld/base/preferences/preferences.h"
#include <algorithm>

// Covers the faces of a weld body with hatching lines whose distance follows the weld size. This
// overload takes the two relative distances from the preferences, or both from the defaults if
// either is practically zero, and calls the other one. That one treats each face by itself, writes
// or removes its hatching, and redraws the body once at the end.
void KYR::Weld::HatchWeld(tag_t body, double weld_size) {
    double along = WELD_ask_pref_arc_weld_grid_top_disp(), at_ends = WELD_ask_pref_arc_weld_grid_endcap_disp();
    if (std::min(std::abs(along), std::abs(at_ends)) <= 1e-10) { // never set
        along = WELD_ask_def_arc_weld_grid_top_disp();
        at_ends = WELD_ask_def_arc_weld_grid_endcap_disp();
    }
    HatchWeld(body, weld_size, along, at_ends);
}

void KYR::Weld::HatchWeld(tag_t body, double weld_size, double along, double at_ends) {
    constexpr int kind = 22, most_lines = 2000;
    constexpr double none = 1e-5;
    const BV_ENTITY_t solid = PX_ask_ptag_of_ky_eid(body);
    if (solid == BV_ENTITY_null) return;
    const double size_in_metres = weld_size * scale_of(body).to_kernel;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(solid)) {
        const auto info = FILLWELD_ask_display_info(face);
        const tag_t host = info ? pxlook(face) : 0;
        if (!host) continue;
        const bool is_top = info->type == FILLWELD_face_type_t::weld || info->type == FILLWELD_face_type_t::corner;
        const double wanted = is_top ? along : at_ends;
        // With wanted 0.5, a size of 0.01 m and a face 0.1 m long, this gives 0.1 / 0.005 = 20
        // lines; over a parameter range of 0 to 1 the spacing is then 0.05. A size of 0 would
        // divide by zero, so it gives no lines.
        const double lines =
            wanted > none && weld_size > 0 ? std::min<double>(info->length / (wanted * size_in_metres), most_lines) : 0;
        std::array<double, 4> spacing{};
        if (lines > 0) {
            const BV_interval_uv box = BV_FACE_find_uvbox(face);
            if (info->flow == FILLWELD_flow_t::u)
                spacing[0] = (box.u.high - box.u.low) / lines;
            else
                spacing[1] = (box.v.high - box.v.low) / lines;
        }
        // A face that gets no lines now may still carry some from an earlier call, so they are
        // removed.
        if (std::max(spacing[0], spacing[1]) > none)
            ES_write_hatching(host, kind, spacing);
        else
            ES_remove_hatching(host);
    }
    DSS_REGEN_regen_object(body);
}
