// Collects what lies under a part, each thing once.
#include "host/pdm/contents.h"

using KYR::Assy::Subset::SubsetInstance;
using KYR::Part::PdmDesignFeature;

std::vector<PdmDesignFeature*> PDM_ask_design_features(tag_t part) {
    KYR::OM::Set found;
    const auto look_in = [&](tag_t p) {
        if (!p) return; // not loaded
        for (const KYR::OM::Object* o : KYR::OM::objects_of(p, PdmDesignFeature::ThisClass()))
            found.insert(o->ask_tag());
    };
    look_in(PART_ask(part).ask_tag());
    for (const tag_t c : OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(part)))
        look_in(OCC_ask_prototype_of_occ(c));
    if (const SubsetInstance* i = PART_ask(part).IsSubset() ? KYR::OCC::GetSubsetInstanceForPart(part) : nullptr)
        for (const PdmDesignFeature* f : i->GetDesignFeatureComponentPaths()) found.insert(f->ask_tag());
    std::vector<PdmDesignFeature*> out;
    for (const tag_t t : found) out.push_back(KYR::OM::find_as<PdmDesignFeature>(t));
    return out;
}

std::vector<KYR::FEATURE_RECORD*> PDM_ask_features(tag_t part) {
    std::vector<KYR::FEATURE_RECORD*> out = FREC_ask_all_frecs_of_part(part);
    for (const PdmDesignFeature* f : PDM_ask_design_features(part))
        for (const tag_t t :
             f->GetImplementation() ? f->GetImplementation()->GetTrackedObjects() : std::vector<tag_t>{})
            if (auto* feature = KYR::OM::find_as<KYR::FEATURE_RECORD>(t); feature && feature->ask_part() != part)
                out.push_back(feature);
    return out;
}

std::vector<tag_t> PDM_ask_components(tag_t part) {
    std::vector<tag_t> out = OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(part));
    PDM_drop_repeated_uses(out);
    return out;
}

void PDM_drop_repeated_uses(std::vector<tag_t>& occurrences) {
    std::map<tag_t, std::vector<Matrix4>> places; // of each prototype
    std::erase_if(occurrences, [&places](tag_t t) {
        if (!GetOwningSubsetInstance(OCC_ask_part_occurrence(t))) return false;
        const Matrix4 place = OCC_ask_transform_of_occurrence(t);
        std::vector<Matrix4>& taken = places[OCC_ask_prototype_of_occ(t)];
        const auto is_same = [&place](const Matrix4& other) {
            return std::ranges::equal(place.m, other.m, [](double a, double b) { return std::abs(a - b) < 1e-6; });
        };
        if (std::ranges::any_of(taken, is_same)) return true;
        taken.push_back(place);
        return false;
    });
}
