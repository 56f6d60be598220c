// A weld between panels of several subsets belongs to each of them, and follows them when an edit gives it others.
#include "weld/base/design/design_feature.h"

namespace KYR::Weld {
using Part::PdmDesignFeature;

void CpdCopyDesignElementToSubsets(tag_t part_occ, tag_t source_subset, std::span<const tag_t> subset_parts) {
    const auto* source = CpdGetSubsetInstance(source_subset);
    const auto* element = part_occ ? OM::find_as<OCC_instance>(OCC_ask_instance(part_occ)) : nullptr;
    // Nothing is copied when the source is no subset or the component has no instance; targets
    // that are no subsets are skipped one by one below.
    if (!source || !element) return;
    for (const tag_t part : subset_parts)
        if (auto* subset = CpdGetSubsetInstance(part)) subset->CopyDesignElementsFromSource(*source, *element);
}
void CpdAddDesignFeatureToSubsets(tag_t design_feature, std::span<const tag_t> subset_parts) {
    auto* f = OM::find_as<PdmDesignFeature>(design_feature);
    auto* revision = f ? f->GetDesignFeatureRevision() : nullptr;
    if (!revision) return;
    // Read once before the loop. An effectivity that the revision already had is kept, while one
    // set here for a first subset can be replaced by that of a later one.
    const bool has_effectivity = !revision->GetEffectivityFormula().empty();
    for (const tag_t part : subset_parts) {
        auto* subset = CpdGetSubsetInstance(part);
        if (!subset) continue;
        subset->AddDesignFeatureComponentPath(*f, true);
        // Unlike the effectivity, the partition set is replaced even if the revision had one; the
        // last subset with a target decides.
        if (!subset->GetTargetPartitionSet().empty()) revision->SetPartitionSet(subset->GetTargetPartitionSet());
        if (has_effectivity || subset->GetTargetEffectivity().empty()) continue;
        revision->SetEffectivityFormula(subset->GetTargetEffectivity());
        revision->SetEffectivityDisplayString(subset->GetTargetEffectivityDisplayString());
    }
}

// ---- wherever its panels are --------------------------------------------------------------------------------------

namespace {
// The uses of its part in the displayed workset.
tag_list uses_of(const PdmDesignFeature& f) {
    // Uses outside any subset are dropped, so each use that the functions below get has an owning
    // subset.
    return those(OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), f.ask_part()),
                 [](tag_t use) { return GetOwningSubsetInstance(use); });
}
// The panels that its weld is linked to; none while one of them is missing.
tag_list panels_of(const PdmDesignFeature& f, const tag_list& uses) {
    OM::Set panels;
    auto* weld = ImplementationOf(f.ask_tag());
    // The transforms are resolved from the first use, so `uses` must not be empty; both callers
    // see to that.
    for (const tag_t xform : weld ? weld->GetXformFromFeature() : tag_list{}) {
        const tag_t panel = xform ? XFORM_assy_context_ask_part_occ(xform, uses.front()) : 0;
        // One panel that is not loaded empties the whole answer. Both callers then change nothing,
        // rather than act on a part of the panels.
        if (!OCC_is_part_of_part_occ_loaded(panel)) return {};
        panels.insert(panel);
    }
    return {panels.begin(), panels.end()};
}
tag_t subset_of(tag_t component) {
    const auto* subset = GetOwningSubsetInstance(component);
    return subset ? subset->ask_child() : 0;
}
void add_to_subsets_of_panels(const PdmDesignFeature& f, const tag_list& uses) {
    // With panels in subsets A, B and C and a use in A, B and C remain and get the weld.
    OM::Set further(each(panels_of(f, uses), subset_of));
    for (const tag_t use : uses) further.erase(subset_of(use));
    if (further.empty()) return;
    // The first use serves as the pattern: its instance is copied out of its own subset into the
    // further ones.
    CpdCopyDesignElementToSubsets(uses.front(), subset_of(uses.front()), further.tags());
    CpdAddDesignFeatureToSubsets(f.ask_tag(), further.tags());
}
} // namespace

void LeaveSubsetsWithoutPanels(PdmDesignFeature& f) {
    const tag_list uses = uses_of(f);
    // A weld with a single use is left where it is, wherever its panels are.
    if (uses.size() < 2) return;
    const auto* element = f.GetDesignControlElement(); // its welds are shown together
    const auto features = element ? element->GetDesignFeatures() : std::vector{&f};
    OM::Set subsets; // which show one of the panels there, perhaps beside the one that was picked
    for (const PdmDesignFeature* each : features) {
        const tag_list panels = panels_of(*each, uses);
        // A single feature whose panels are not known stops the removal for the whole control
        // element, since its subsets would be missing from the set.
        if (panels.empty()) return;
        for (const tag_t panel : panels)
            for (const tag_t shown : OCC_ask_uses_in_place(panel)) subsets.insert(subset_of(shown));
    }
    // With uses in A, B and C and panels in A and B, only the use in C goes, and it stays too if
    // the user chose it.
    for (const tag_t use : uses) {
        const auto* component = OM::find_as<Assy::Core::DesignFeatureInstance>(OCC_ask_instance(use));
        if (subsets.empty() || subsets.contains(subset_of(use)) || (component && component->GetChosenByUser()))
            continue;
        UPDATE_log_object_to_delete(OCC_ask_instance(use));
    }
}
void FollowPanels(PdmDesignFeature& f) {
    // Adding must come before leaving. If the panels moved from A to B, the weld first gets its
    // use in B; LeaveSubsetsWithoutPanels asks for the uses anew and can then drop A. The other
    // way round it would find one use, return, and leave A in place.
    if (const tag_list uses = uses_of(f); !uses.empty()) add_to_subsets_of_panels(f, uses);
    LeaveSubsetsWithoutPanels(f);
}
} // namespace KYR::Weld
