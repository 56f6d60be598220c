// Questions about weld points, their sets and their objects.
#include "weld/kinds/point/queries.h"
#include "host/part/occurrence.h"
#include "host/ui/display.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/sheet/weld_sheet.h"
#include "weld/kinds/point/feature.h"

using namespace KYR;
using namespace KYR::Weld;

// ---- objects ------------------------------------------------------------------------------------------------------

tag_list WELDPT_ask_frec_object_tags(const FEATURE_RECORD* f) {
    // No feature gives an empty list, so callers need not test first.
    if (!f) return {};
    tag_list objects = FREC_ask_body_eids(*f);
    for (const tag_t t : FREC_ask_rm_children(*f)) objects.push_back(t);
    return objects;
}

// ---- sets ---------------------------------------------------------------------------------------------------------

WELDPT_set_members WELDPT_get_all_WeldPtParms(FEATURE_RECORD* set) {
    if (!FSET_frec_is_a_group(set)) return {};
    WELDPT_set_members members{.set = set};
    // Keeps the order of the set. If several members are weld sheets, the last one stays in
    // `sheet`.
    for (FEATURE_RECORD* m : FSET_ask_group_members(*set)) {
        if (WELDPT_is_weldpt_type(m)) members.points.push_back(m);
        if (WELDPT_is_extract_face_frec(m)) members.linked_faces.push_back(m);
        if (WeldSheetParms::IsWeldSheetFrec(m)) members.sheet = m;
    }
    return members;
}
WELDPT_set_members WELDPT_get_WeldFsetParms_children(FEATURE_RECORD* f) {
    // Both a weld point and the set itself are accepted; other features give an empty answer with
    // index -1.
    if (!WELDPT_is_weldpt_type(f) && !parms_of<WeldFsetParms>(f)) return {};
    WELDPT_set_members members = WELDPT_get_all_WeldPtParms(SetOf(*f));
    // Must come before the search, because the index counts in feature order: the second point
    // gets 1. When the set itself was asked for it is not among the points, and the index stays
    // -1.
    FREC_sort_frecs(members.points);
    if (const auto place = std::ranges::find(members.points, f); place != members.points.end())
        members.index = static_cast<int>(place - members.points.begin());
    return members;
}

// ---- layers -------------------------------------------------------------------------------------------------------

static void put(tag_span objects, int layer, bool hidden) {
    tag_list changed;
    for (const tag_t object : objects) {
        const tag_t work = UseAtWork();
        // An occurrence is paired with its prototype, and any other object with its occurrence in
        // the work occurrence. Without a work occurrence there is no counterpart, and the 0 is
        // dropped by the lookup below.
        const tag_t counterpart = OCC_is_occurrence(object) ? OCC_ask_prototype_of_occ(object)
                                  : work                    ? OCC_find_occurrence(work, object)
                                                            : 0;
        for (const tag_t t : {object, counterpart})
            if (OM::find(t) && (ES_ask_entity_layer(t) != layer || ES_is_blanked(t) != hidden)) {
                // Reached only when the layer or the blank status differs, so objects already in
                // place are neither written nor redrawn.
                ES_layer_move_entity(t, layer);
                ES_write_blank_status(t, hidden);
                changed.push_back(t);
            }
    }
    // The views are redrawn once for all changed objects, after the loop, and not at all when
    // nothing changed.
    if (!changed.empty()) DSS_REGEN_regen_objs_in_views(changed);
}
void WELD_move_objs_to_work_layer2(tag_span objects) { put(objects, base_Layer_AskWork(), false); }
void WELD_put_objs_in_const_layer2(tag_span objects) { put(objects, LAYER_discarded, true); }
