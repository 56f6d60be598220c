// Copies of what was picked for welds that are made several at a time, and the exchange of those that a set has.
#include "weld/base/commit/skip_welds.h"
#include "weld/base/commit/faults.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/feature_set.h"

namespace KYR::Weld {
void CheckMayHaveSegments(const FEATURE_RECORD& weld, int segments) {
    if (segments > 1 && GetDesignFeature(weld.ask_tag()) && !PART_ask(weld.ask_part()).IsDesignControlElement())
        ERROR_raise(Fault::weld_not_made,
                    "A weld in a design part of its own cannot be divided into segments: delete it and make "
                    "an intermittent weld in its place");
}

void CopyInputs(std::initializer_list<tag_t*> inputs) {
    for (tag_t* t : inputs) {
        if (!*t) continue;
        const auto* original = OM::find_as<SC_base>(*t);
        if (!original) ERROR_raise(Fault::collector_not_copied, "Could not copy the collector.");
        *t = original->Copy()->ask_tag();
    }
}

void ReplaceSegments(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> links,
                     std::span<FEATURE_RECORD* const> welds, std::span<FEATURE_RECORD* const> surplus) {
    for (FEATURE_RECORD* f : surplus) {
        for (FEATURE_RECORD* child : f->AskAttached()) {
            f->Detach(*child);
            welds.front()->Attach(*child);
        }
        UPDATE_log_object_to_delete(f->ask_tag());
    }
    WELDPT_replace_fset_members(set, in_one(std::array{links, welds}));
    // Surplus welds would count as users of the links, and a symbol that points to one would seem to be sound.
    if (!surplus.empty()) UPDATE_do_delete_no_update();
}

void WriteOnSegments(WeldJA::CharacteristicsBuilder& characteristics, std::span<FEATURE_RECORD* const> welds,
                     std::span<FEATURE_RECORD* const> added) {
    tag_list old_ones, new_ones;
    for (const FEATURE_RECORD* f : welds) (std::ranges::count(added, f) ? new_ones : old_ones).push_back(f->ask_tag());
    characteristics.ApplyAttributes(old_ones);
    if (new_ones.empty()) return;
    characteristics.SetAllAttributesChanged(true);
    characteristics.ApplyAttributes(new_ones);
}
} // namespace KYR::Weld
