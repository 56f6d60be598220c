// Points, symbols and faces of marks, for code outside of the module.
#include "weld/kinds/mark/queries.h"

using namespace KYR;
using namespace KYR::Weld;

FEATURE_RECORD* Utils::AskJointmarkElementFrec(FEATURE_RECORD* f) {
    return JointmarkElementParms::IsJointmarkElement(f) ? f : nullptr;
}
FEATURE_RECORD* Utils::AskJointmarkFrec(FEATURE_RECORD* f) {
    // An element that stands alone gives null here, not itself; callers that want the element have
    // to fall back on it, as WELD_ask_jointmark_master_feature does.
    if (const auto* element = parms_of<JointmarkElementParms>(f)) return element->GetMasterFrec();
    return JointmarkParms::IsWeldJointmark(f) ? f : nullptr;
}

tag_t WELD_ask_jointmark_master_feature(tag_t feature) {
    auto* f = OM::find_as<FEATURE_RECORD>(feature);
    // A null master leaves the element itself in place.
    if (FEATURE_RECORD* master = Utils::AskJointmarkFrec(f)) f = master;
    // Compares the exact class, so a feature whose parameters are of a derived class gives 0.
    const OM::Class* c = f && f->GetParms() ? &f->GetParms()->ask_class() : nullptr;
    return c == &JointmarkParms::ThisClass() || c == &JointmarkElementParms::ThisClass() ? f->ask_tag() : 0;
}
std::optional<JA_POINTMARK_BUILDER_WeldTypes> WELD_ask_pointmark_weld_type(tag_t feature) {
    const auto* f = OM::find_as<FEATURE_RECORD>(feature);
    // A point and its master both carry a weld type; for other features the result is empty.
    if (const auto* point = parms_of<PointMarkPoint>(f)) return point->GetWeldType();
    if (const auto* master = parms_of<PointMark>(f)) return master->GetWeldType();
    return {};
}

// A master is told from its elements, an element from its own cached data. The points follow the
// order of AskElements.
WELD_jointmark_info WELD_ask_jointmark_weld_info(tag_t feature) {
    const auto* f = OM::find_as<FEATURE_RECORD>(feature);
    WELD_jointmark_info info;
    if (const auto* master = parms_of<JointmarkParms>(f)) {
        info.construction_method = master->GetConstructionMethod();
        info.outputs = master->GetOutputs();
        info.bodies = master->AskBodyIds();
        for (const FEATURE_RECORD* e : master->AskElements())
            info.points.push_back(parms_of<JointmarkElementParms>(e)->GetPoint());
        // An image has no use for a sheet, so sheet bodies and face sets stay empty for it.
        if (HasSourceMark(info.construction_method) || !master->AskSheet()) return info;
        info.sheet_bodies = FREC_ask_body_eids(*master->GetSheetFrec());
        for (const WELDPT_face_set_s& set : master->AskSheet()->GetFaceSetInfo().face_sets)
            info.face_sets.push_back(DIEDES_UTILS_OCC_convert_tags(set.faces));
    } else if (const auto* element = parms_of<JointmarkElementParms>(f)) {
        info.construction_method = element->GetConstructionMethod();
        // With one of the two present both lists get an entry, so that they stay in step: point
        // 501 without a symbol gives {501} and {0}. With neither, both stay empty.
        if (element->GetPoint() || element->GetSymbol()) {
            info.points = {element->GetPoint()};
            info.bodies = {element->GetSymbol()};
        }
        info.face_sets = element->GetCachedFaces();
    }
    return info;
}
