// Links for weld points, and the list of all weld points.
#include "weld/tools/queries/weld_points.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/point/feature.h"

using namespace KYR;

// Provides links to faces of other components for weld points, and lists the weld points of the
// whole assembly. WELD_ADV_link_face_to_work_part first looks here for a link in the weld's set,
// and creates one only if this comes back empty. WELD_ADV_reorder_linked_faces then puts new links
// in place and into the set, where a later search can find them.
static WELD_ADV_linked_face link_in_set(tag_t source, const FEATURE_RECORD* weld) {
    const FEATURE_RECORD* set = weld ? FSET_frec_ask_group_of_member(*weld) : nullptr;
    if (!set) return {};
    const tag_t face = DIEDES_UTILS_OCC_ask_prototype_of_tag(source);
    for (FEATURE_RECORD* member : FSET_ask_group_members(*set)) {
        // The prototype alone isn't enough: two occurrences of a component share it. The link must
        // also lead through its own transform to exactly the source that was asked for.
        const auto* link = parms_of<WeldExtractFaceParms>(member);
        if (link && !link->IsBroken() && std::ranges::count(link->AskSources(), face) &&
            Weld::ShownThrough(link->GetXform().tag, face) == source)
            return {member, WELDPT_ask_linked_face(member)};
    }
    return {};
}

WELD_ADV_linked_face WELD_ADV_link_face_to_work_part(tag_t source, tag_t weld) {
    if (!source || !weld) return {};
    const Part::Context::CoreContextStateSaver context;
    // The work occurrence is switched before the source is tested, as that answer depends on the
    // context. The saver above puts the old context back on every return.
    if (OCC_is_occurrence(weld) && Weld::UseAtWork()) CONTEXT_set_work_occ_quiet(OCC_ask_part_occurrence(weld));

    const auto elsewhere = IP_is_object_not_in_work_context(source);
    WELD_ADV_linked_face linked = elsewhere ? link_in_set(source, Weld::WeldOf(weld)) : WELD_ADV_linked_face{};
    if (!linked.feature) {
        const tag_t xform = elsewhere ? Weld::WayFrom(*elsewhere) : 0;
        FEATURE_RECORD& link = WELDPT_create_linked_face(source, xform);
        // Only a link created here is marked as new, which tells the caller to order it and add it
        // to the set.
        linked = {&link, WELDPT_ask_linked_face(&link), true};
    }
    Weld::PlaceLinks({&linked.feature, 1});
    return linked;
}

void WELD_ADV_reorder_linked_faces(FEATURE_RECORD& weld, std::span<FEATURE_RECORD* const> links) {
    Weld::OrderLinks(links, *Weld::FindEarliestFeature(&weld));
    if (FEATURE_RECORD* set = FSET_frec_ask_group_of_member(weld)) FSET_append_members(*set, links);
}

std::vector<WELD_ADV_weld_point> WELD_ADV_ask_assembly_weld_points() {
    std::vector<WELD_ADV_weld_point> out;
    for (const tag_t t : Weld::GetWeldsInAssembly({.entire_assembly = true, .features = true})) {
        const auto* f = OM::find_as<FEATURE_RECORD>(t);
        if (!WELDPT_is_weldpt_type(f) && !Weld::PointMarkPoint::IsPointMarkPoint(f)) continue;
        // Welds without a point are left out of the list.
        if (const tag_t point = parms_of<Weld::WeldParms>(f)->AskPoint())
            out.push_back({point, Weld::GetCenterLocation(point)});
    }
    return out;
}
