// Lists the curves of joints, and follows links to them.
#include "weld/kinds/edgeprep/joint_curves.h"
#include "host/feature/links.h"
#include "host/part/occurrence.h"
#include "host/part/xform.h"
#include "host/pdm/design_feature.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld::Bevels {
tag_list GetJointFeatureCurves(tag_t object) {
    // A design feature stands for the first object that it displays; one that displays nothing has
    // no curves.
    if (const auto* design = OM::find_as<Part::PdmDesignFeature>(DIEDES_UTILS_OCC_ask_prototype_of_tag(object))) {
        const tag_list shown = design->GetDisplayableObjects();
        if (shown.empty()) return {};
        object = shown[0];
    }
    const auto* feature = OM::find_as<FEATURE_RECORD>(DIEDES_UTILS_OCC_ask_prototype_of_tag(object));
    // A feature yields its children and anything else yields itself. Both are looked up on the
    // prototype and then turned back into what the assembly shows.
    return DIEDES_UTILS_OCC_convert_tags(feature ? FREC_ask_rm_children(*feature) : tag_list{object});
}
tag_list GetWeldJointCurves(const SELECT_OBJECT_list& picked) {
    // The set drops a curve that was picked both by itself and through its feature.
    OM::Set curves;
    for (const tag_t object : picked.AskObjects())
        for (const tag_t curve : GetJointFeatureCurves(object)) curves.insert(curve);
    return {curves.begin(), curves.end()};
}
bool IsObjectSelected(const SELECT_OBJECT_list& picked, tag_t object) {
    const tag_list own = GetJointFeatureCurves(object);
    // One shared curve is enough. An object without curves counts as not selected, since the
    // search then returns the end.
    return std::ranges::find_first_of(own, GetWeldJointCurves(picked)) != own.end();
}

// Walks back from the curve to the feature that made it, until that is a joint. The joint is
// tested before the count of links, so a copy of a copy is still found, while a third link ends
// the search.
HeldCurve GetJointSplitFeatureOfCurve(tag_t curve) {
    HeldCurve held{nullptr, DIEDES_UTILS_OCC_ask_prototype_of_tag(curve)};
    while (const FEATURE_RECORD* maker = OM::find(held.curve) ? MOD_UI_ask_frec_of_disp_entity(held.curve) : nullptr) {
        if ((held.split = parms_of<JointSplit>(maker))) return held;
        if (held.links.size() == 2 || !parms_of<EXTRACT_curve_parms>(maker)) break;
        held.links.push_back(maker->ask_tag());
        held.place = concat_matrices(held.place, XFORM_ask_place(VEXIL_ask_link_xform(*maker)));
        held.curve = VEXIL_map_link_geom_to_source(*maker, held.curve);
    }
    // What was gathered on the way is dropped, so a null split never comes with links or a curve.
    return {};
}
FEATURE_RECORD& LinkJointCurve(tag_t joint_curve) {
    const tag_t source = OCC_ask_part_occurrence(DIEDES_UTILS_OCC_ask_occ_of_tag(joint_curve));
    return WELDPT_create_linked_curve(joint_curve, WayFrom(source), true);
}
} // namespace KYR::Weld::Bevels
