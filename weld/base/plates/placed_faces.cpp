// Copies of picked faces and curves, moved from their components into the part of the weld.
#include "weld/base/plates/placed_faces.h"
#include "host/feature/links.h"
#include "host/kernel/modify.h"
#include "host/part/xform.h"
#include "weld/base/geometry/face_queries.h"
#include <algorithm>

namespace KYR::Weld {
// These are faces of the copies, not the picked ones, listed sheet by sheet in the order of
// `sheets`.
BV_list PlacedFaces::faces() const {
    BV_list all;
    for (const BV_ENTITY_t sheet : sheets.get()) std::ranges::copy(BV_BODY_ask_faces(sheet), std::back_inserter(all));
    return all;
}

static bool is_face(tag_t t) { return BV_ENTITY_ask_class(PX_ask_ptag_of_ky_eid(t)) == BV_CLASS::face; }

// A face picked with an xform, or whose link is broken, not loaded or not associative, comes back
// unchanged, as does one whose source is no face. Otherwise the link's xform goes with the source.
SC_entity BehindLink(const SC_entity& picked) {
    const FEATURE_RECORD* maker = picked.xform ? nullptr : MOD_UI_ask_frec_of_disp_entity(picked.entity);
    const auto* link = parms_of<EXTRACT_surface_parms>(maker);
    if (!link || !link->GetAssociative() || link->IsBroken() || !link->IsLoaded()) return picked;
    const tag_t source = link->MapToSource(picked.entity);
    return is_face(source) ? SC_entity{source, VEXIL_ask_link_xform(*maker)} : picked;
}

PlacedFaces PlaceFaces(const SC_collector* collector, std::optional<double> smooth_within) {
    // Without a collector the result has no sheets and zero bodies.
    return PlaceFaces(collector ? collector->AskEntities() : std::vector<SC_entity>{}, smooth_within);
}
PlacedFaces PlaceFaces(const std::vector<SC_entity>& picked, std::optional<double> smooth_within) {
    struct Group {
        tag_t body, xform;
        tag_list faces{};
    };
    // Xforms are compared by their assembly context, so two different tags with the same context
    // share a group; no xform counts as 0.
    const auto way = [](tag_t xform) { return xform ? XFORM_ask_assy_context_of_xform(xform) : 0; };
    std::vector<Group> groups;
    for (SC_entity e : picked) {
        if (!is_face(e.entity)) continue;
        // This has to precede the body lookup: it may replace both face and xform, and the group
        // must be that of the source body.
        if (smooth_within) e = BehindLink(e);
        const tag_t body = ES_solid_ask_body(e.entity);
        auto group = std::ranges::find_if(
            groups, [&](const Group& g) { return g.body == body && way(g.xform) == way(e.xform); });
        if (group == groups.end()) group = groups.insert(group, {body, e.xform});
        if (!std::ranges::count(group->faces, e.entity)) group->faces.push_back(e.entity);
    }

    // A body picked in two contexts makes two groups and counts as 2.
    PlacedFaces placed{.sheets = {}, .bodies = static_cast<int>(groups.size())};
    for (const Group& g : groups) {
        BV_list faces = each(smooth_within ? FILLWELD_ask_smoothly_connected_faces(g.faces, *smooth_within) : g.faces,
                             PX_ask_ptag_of_ky_eid);
        const BV_list copies = BV_FACE_make_sheet_bodies(faces);
        placed.sheets.add(copies);
        // Keeps `origin` parallel to `sheets`: a group that yields three copies adds three equal
        // entries.
        placed.origin.insert(placed.origin.end(), copies.size(), {g.body, g.xform});
        // Without an xform the copies stay where the body lies.
        if (!g.xform) continue;
        const Owned move(XFORM_ask_kernel_transform(g.xform));
        for (const BV_ENTITY_t copy : copies) BV_BODY_transform(copy, move);
    }
    return placed;
}

ScratchCurve CurveOfLoop(const SC_loop& loop, double tol) {
    const CurveEvaluator& course = loop.AskCourse();
    const OwnedList curves(course.curves(course.first(), course.last()));
    return ScratchCurve(DIEDES_UTILS_curve_from_edges(curves, tol));
}

// No picks, or picks without any xform, give false before the parents are looked at.
bool HasLostItsPicks(const SC_base* picks) {
    return picks && !picks->AskAllXforms().empty() &&
           (picks->IsAnyParentNotLoaded() || picks->IsAnyParentDeleted() || picks->RefersToBrokenLink());
}
} // namespace KYR::Weld
