// Collects what lies under a part, each thing once.
#include "host/pdm/contents.h"

using KYR::Assy::Subset::SubsetInstance;
using KYR::Part::PdmDesignFeature;

// Gathers design features, feature records and components by walking the occurrence tree below a
// part, and tells whether the links of a weld can be followed in the tree that is open. Here the
// features are first sorted by the part they lie in, so that each part met on the walk costs one
// lookup. The set drops those met twice, and the tags become objects only at the end.
std::vector<PdmDesignFeature*> PDM_ask_design_features(tag_t part) {
    std::map<tag_t, std::vector<tag_t>> of_parts;
    for (const auto* o : KYR::OM::objects_of<PdmDesignFeature>(0)) of_parts[o->ask_part()].push_back(o->ask_tag());
    if (of_parts.empty()) return {};
    KYR::OM::Set found;
    const auto look_in = [&](tag_t p) {
        for (const tag_t f : of_parts[p]) found.insert(f);
    };
    look_in(PART_ask(part).ask_tag());
    for (const tag_t c : OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(part)))
        look_in(OCC_ask_prototype_of_occ(c));
    // Features of other subsets are known through the subset's instance, which is found only while
    // the subset is shown below the root part. Without it the answer ends at the part's own tree.
    if (const SubsetInstance* i = PART_ask(part).IsSubset() ? KYR::OCC::GetSubsetInstanceForPart(part) : nullptr)
        for (const PdmDesignFeature* f : i->GetDesignFeatureComponentPaths()) found.insert(f->ask_tag());
    std::vector<PdmDesignFeature*> out;
    for (const tag_t t : found) out.push_back(KYR::OM::find_as<PdmDesignFeature>(t));
    return out;
}

// Who welds in a subset that is opened alone leaves the weld in the subset itself.
static std::vector<tag_t> with_subsets(tag_t part) {
    std::vector<tag_t> out{PART_ask(part).ask_tag()};
    // Direct children only; a subset used twice counts once.
    for (const tag_t c : OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part)))
        if (const tag_t child = OCC_ask_prototype_of_occ(c);
            child && PART_ask(child).IsSubset() && !std::ranges::count(out, child))
            out.push_back(child);
    return out;
}
std::vector<KYR::FEATURE_RECORD*> PDM_ask_features(tag_t part) {
    std::vector<KYR::FEATURE_RECORD*> out;
    for (const tag_t p : with_subsets(part))
        for (KYR::FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(p)) out.push_back(f);
    for (const PdmDesignFeature* f : PDM_ask_design_features(part))
        for (const tag_t t :
             f->GetImplementation() ? f->GetImplementation()->GetTrackedObjects() : std::vector<tag_t>{})
            if (auto* feature = KYR::OM::find_as<KYR::FEATURE_RECORD>(t); feature && feature->ask_part() != part)
                out.push_back(feature);
    return out;
}

bool PDM_is_shown_whole(tag_t weld) {
    const tag_t part = PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(weld));
    if (PART_ask(part).ask_kind() == PART_kind::ordinary) return true;
    // One link is enough for false: it leads to a component that is not lost, yet has no
    // occurrence for it in the open tree. Links to what lies in the ancestor itself do not count.
    return std::ranges::none_of(KYR::OM::objects_of<KYR::XFORM>(part), [](const KYR::XFORM* o) {
        const auto* way = o->ask_context();
        return way && way->leads_to_component() && !way->has_lost_component() &&
               !XFORM_assy_context_ask_part_occ(o->ask_tag(), 0);
    });
}

std::vector<tag_t> PDM_ask_components(tag_t part) {
    std::vector<tag_t> out = OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(part));
    PDM_drop_repeated_uses(out);
    return out;
}

void PDM_drop_repeated_uses(std::vector<tag_t>& occurrences) {
    std::map<tag_t, std::vector<Matrix4>> places; // of each prototype
    std::erase_if(occurrences, [&places](tag_t t) {
        // A use outside all subsets stays, even when another one covers it.
        if (!GetOwningSubsetInstance(OCC_ask_part_occurrence(t))) return false;
        const Matrix4 place = OCC_ask_transform_of_occurrence(t);
        std::vector<Matrix4>& taken = places[OCC_ask_prototype_of_occ(t)];
        // With one panel at the places A, A and B, the second A finds its like and goes, while B
        // is recorded and stays.
        if (std::ranges::any_of(taken, [&place](const Matrix4& other) { return OCC_is_same_place(other, place); }))
            return true;
        taken.push_back(place);
        return false;
    });
}
