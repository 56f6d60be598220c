// A feature has the looks of the objects that it shows.
#include "weld/entry/manager/appearance.h"
#include "host/part/refset.h"
#include "weld/base/feature/feature_set.h"

namespace KYR::Weld {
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
std::vector<int> GetFeatureDiagnostics(tag_t t) {
    std::vector<int> out;
    if (const auto* f = OM::find_as<FEATURE_RECORD>(t))
        for (const FREC_diagnostic& d : f->AskDiagnostics()) out.push_back(d.code);
    return out;
}
std::string GetFeatureIconName(tag_t t) {
    const auto* f = OM::find_as<FEATURE_RECORD>(t);
    return f && f->GetParms() ? f->GetParms()->ask_icon() : "";
}
int GetFeatureLayer(tag_t t) {
    const auto objects = shown(t);
    return objects.empty() ? 0 : objects[0]->ask_layer();
}
int GetFeatureObjectColor(tag_t t) {
    const auto objects = shown(t);
    return objects.empty() ? 0 : objects[0]->ask_colour();
}
std::vector<tag_t> GetFeatureReferenceSets(tag_t t) { // with at least one of its objects
    const auto objects = shown(t);
    if (objects.empty()) return {};
    std::vector<tag_t> out;
    for (const ReferenceSet* set : PART_ask(objects[0]->ask_part()).reference_sets())
        if (set && std::ranges::any_of(objects, [set](const ENTITY* e) { return set->contains(e->ask_tag()); }))
            out.push_back(set->ask_tag());
    return out;
}
std::vector<std::string> GetFeatureReferenceSetStrings(tag_t t) {
    return each(GetFeatureReferenceSets(t), OM::UserObjectName::Get);
}
} // namespace KYR::Weld
