// Lists the curves of joints, and follows links to them.
#include "weld/kinds/edgeprep/joint_curves.h"
#include "host/feature/links.h"
#include "host/part/occurrence.h"
#include "host/pdm/design_feature.h"

namespace KYR::Weld::Bevels {
tag_list GetJointFeatureCurves(tag_t object) {
    if (const auto* design = OM::find_as<Part::PdmDesignFeature>(DIEDES_UTILS_OCC_ask_prototype_of_tag(object))) {
        const tag_list shown = design->GetDisplayableObjects();
        if (shown.empty()) return {};
        object = shown[0];
    }
    const auto* feature = OM::find_as<FEATURE_RECORD>(DIEDES_UTILS_OCC_ask_prototype_of_tag(object));
    return DIEDES_UTILS_OCC_convert_tags(feature ? FREC_ask_rm_children(*feature) : tag_list{object});
}
tag_list GetWeldJointCurves(const SELECT_OBJECT_list& picked) {
    OM::Set curves;
    for (const tag_t object : picked.AskObjects())
        for (const tag_t curve : GetJointFeatureCurves(object)) curves.insert(curve);
    return {curves.begin(), curves.end()};
}
bool IsObjectSelected(const SELECT_OBJECT_list& picked, tag_t object) {
    const tag_list own = GetJointFeatureCurves(object);
    return std::ranges::find_first_of(own, GetWeldJointCurves(picked)) != own.end();
}

HeldCurve GetJointSplitFeatureOfCurve(tag_t curve) {
    HeldCurve held{nullptr, DIEDES_UTILS_OCC_ask_prototype_of_tag(curve)};
    while (const FEATURE_RECORD* maker = OM::find(held.curve) ? MOD_UI_ask_frec_of_disp_entity(held.curve) : nullptr) {
        if ((held.split = parms_of<JointSplit>(maker))) return held;
        if (held.links.size() == 2 || !parms_of<EXTRACT_curve_parms>(maker)) break;
        held.links.push_back(maker->ask_tag());
        held.curve = VEXIL_map_link_geom_to_source(*maker, held.curve);
    }
    return {};
}
} // namespace KYR::Weld::Bevels
