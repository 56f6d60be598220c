// What scripts ask every weld, and the linked faces that welds lie on.
#include "host/jam/describe.h"
#include "host/part/refset.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/linked_geometry.h"

namespace weld_feature {
#define JA_PREFIX WELD
NAMED_CLASS(void, "QVOpen.Weld.IFeature", "QVOpen.IQVObject", 0x8C645E9B, tag)
using namespace KYR;

// What stands for the feature comes first: of a point mark whichever of point and solid is shown. A set has its welds'.
static std::vector<tag_t> objects_of(const FEATURE_RECORD& f) {
    std::vector<tag_t> tags{f.GetParms() ? f.GetParms()->AskOwningBody() : 0, FREC_ask_body_eid(f)};
    std::ranges::copy(FREC_ask_rm_children(f), std::back_inserter(tags));
    if (parms_of<WeldFsetParms>(&f))
        for (const FEATURE_RECORD* member : FSET_ask_group_members(f))
            if (WELD_IsAWeldFeature(member)) std::ranges::copy(objects_of(*member), std::back_inserter(tags));
    return tags;
}
// What the user sees of a feature. Of any other object that itself.
static std::vector<const ENTITY*> shown(tag_t t) {
    const auto* f = OM::find_as<FEATURE_RECORD>(t);
    std::vector<const ENTITY*> out;
    for (const tag_t each : f ? objects_of(*f) : std::vector{t})
        if (const auto* e = OM::find_as<ENTITY>(each); e && e->is_displayable()) out.push_back(e);
    return out;
}
static std::vector<int> diagnostics(tag_t t) {
    std::vector<int> out;
    if (const auto* f = OM::find_as<FEATURE_RECORD>(t))
        for (const FREC_diagnostic& d : f->AskDiagnostics()) out.push_back(d.code);
    return out;
}
static std::string icon(tag_t t) {
    const auto* f = OM::find_as<FEATURE_RECORD>(t);
    return f && f->GetParms() ? f->GetParms()->ask_icon() : "";
}
static int layer(tag_t t) {
    const auto objects = shown(t);
    return objects.empty() ? 0 : objects[0]->ask_layer();
}
static int colour(tag_t t) {
    const auto objects = shown(t);
    return objects.empty() ? 0 : objects[0]->ask_colour();
}
static std::vector<tag_t> reference_sets(tag_t t) { // with at least one of its objects
    const auto objects = shown(t);
    if (objects.empty()) return {};
    std::vector<tag_t> out = ES_cycle_entities_by_type(objects[0]->ask_part(), 64);
    std::erase_if(out, [&objects](tag_t set) {
        return std::none_of(objects.begin(), objects.end(),
                            [set](const ENTITY* e) { return OCC_ref_set_member(set, e->ask_tag()); });
    });
    return out;
}
static std::vector<std::string> reference_set_names(tag_t t) {
    std::vector<std::string> out;
    for (const tag_t set : reference_sets(t)) out.push_back(OM::UserObjectName::Get(set));
    return out;
}
METHOD_AS(get_feature_diagnostics, GetFeatureDiagnostics, diagnostics, out("diagnosticcodes"), named("diagnosticCodes"))
METHOD_AS(get_feature_icon_name, GetFeatureIconName, icon, result("iconname"), named("iconName"))
METHOD_AS(get_feature_layer, GetFeatureLayer, layer, result("layer"))
METHOD_AS(get_feature_object_color, GetFeatureObjectColor, colour, result("color"))
METHOD_AS(get_feature_reference_sets, GetFeatureReferenceSets, reference_sets, out("refset", "QVOpen.ReferenceSet"),
          unprinted)
METHOD_AS(get_feature_reference_set_strings, GetFeatureReferenceSetStrings, reference_set_names, out("refset"),
          named("refSet"))
#undef JA_PREFIX
} // namespace weld_feature

namespace weld_extract {
#define JA_PREFIX WELD_EXTRACT
NAMED_CLASS(void, "QVOpen.Weld.Extract", "QVOpen.Features.Feature", 0x9A350B02, tag)
static void compress(tag_t t) {
    auto* f = KYR::OM::find_as<KYR::FEATURE_RECORD>(t);
    if (KYR::parms_of<KYR::WeldExtractFaceParms>(f)) SUP_suppress_feature_list({&f, 1}, true);
}
METHOD_AS(compress_face, CompressFace, compress)
#undef JA_PREFIX
} // namespace weld_extract
