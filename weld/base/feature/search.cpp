// Walks through the welds of a part.
#include "weld/base/feature/search.h"
#include "host/feature/categories.h"
#include "host/feature/fset.h"
#include "host/part/in_part.h"
#include "host/part/xform.h"
#include "host/ui/part_navigator.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/design_tracker.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/services.h"

namespace KYR::Weld {
// Narrows the feature records of a part to welds, and renews the alerts of welds that may have
// lost connected parts. The searches take the full record list and erase from it in place, so
// feature order survives. RunImpactAnalysisCheck clears the old flag and loads the connected parts
// first, and only then lets HasMissingConnectedParts judge each weld.
const std::set<int>& AllWeldCategories() {
    static const std::set<int> all{FeatureCategory::weld, FeatureCategory::datum, FeatureCategory::measurement};
    return all;
}
std::vector<FEATURE_RECORD*> GetWeldsInPart(tag_t part, const std::set<int>& categories) {
    // An empty result can also mean that the part is only partially loaded, so it does not prove
    // that there are no welds.
    if (!part || PART_partially_loaded(part)) return {};
    std::vector<FEATURE_RECORD*> out = FREC_ask_all_frecs_of_part(part);
    // A record without parameters has no category to ask for, so that test has to stand before the
    // last one.
    std::erase_if(out, [&](const FEATURE_RECORD* f) {
        return FSET_frec_is_a_group(f) || !f->GetParms() || !categories.contains(f->GetParms()->ask_category());
    });
    return out;
}

bool HasMissingConnectedParts(tag_t object, bool log, bool refresh) {
    FEATURE_RECORD* f = WeldOf(object);
    if (!f || Join::IsSinglePart()) return false;
    // A weld that already carries the alert is answered at once: it is not logged a second time,
    // and the navigator is not told even with `refresh`.
    if (AskMissingPartsAlert(f)) return true;
    auto* weld = parms_of<WeldParms>(f);
    const bool missing = weld && weld->IsMissingParts();
    if (missing && log) {
        FREC_log_diagnostic(*f, missing_parts_alert);
        DesignTracker::installed->AlertsChanged(*f);
    }
    if (refresh) PN_notify_object_updated(f->ask_tag());
    return missing;
}
void RunImpactAnalysisCheck(std::span<const tag_t> objects, bool check) {
    for (const tag_t object : objects) {
        FEATURE_RECORD* f = WeldOf(object);
        if (!f) continue;
        auto* weld = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
        if (weld && weld->GetChecksumInfo()) weld->GetChecksumInfo()->SetAlertFlag(false);
        // Lives to the end of the pass, so it spans the loading, the check and the notification.
        const InPartOf working(*f);
        if (const auto* own = parms_of<WeldParms>(f)) LoadConnectedParts(own->Inputs());
        for (const auto& entry : AskConnectedParts(f->ask_tag()))
            for (const tag_t t : entry) WELD_ensure_part_fully_loaded(t);
        // Without `check` the flag stays cleared and the navigator is not notified here.
        if (!check) continue;
        if (weld) {
            HasMissingConnectedParts(object, true);
            weld->UpdateChecksums(true);
        }
        PN_notify_object_updated(f->ask_tag());
    }
}
} // namespace KYR::Weld

using namespace KYR::Weld;

std::vector<FEATURE_RECORD*> WELD_locate_welds2(tag_t part, int kind) {
    std::vector<FEATURE_RECORD*> found = FREC_ask_all_frecs_of_part(part);
    std::erase_if(found, [kind](const FEATURE_RECORD* f) {
        const int own = WELD__ask_feat_type_of_set2(f->ask_tag());
        return own == Kind::none || (kind != Kind::count && own != kind);
    });
    // A copy is needed because erase_if moves the entries of `found` while the test below runs. If
    // set S and its members A and B were all found, only S remains; if S is of another kind than
    // the one asked for, A and B stay.
    const std::set<const FEATURE_RECORD*> all(found.begin(), found.end());
    std::erase_if(found, [&all](const FEATURE_RECORD* f) {
        if (FSET_frec_is_a_group(f)) return false;
        const auto sets = FSET_frec_ask_groups_of_member(*f);
        return std::any_of(sets.begin(), sets.end(), [&all](const FEATURE_RECORD* s) { return all.contains(s); });
    });
    return found;
}
std::vector<FEATURE_RECORD*> WELD_locate_welds(tag_t part, QD_WELD_types_e types) {
    std::vector<FEATURE_RECORD*> found = FREC_ask_all_frecs_of_part(part);
    // `types` is a mask: a record stays if its own kind shares at least one bit with it. Members
    // are not dropped in favour of their sets here.
    std::erase_if(found, [types](const FEATURE_RECORD* f) { return !(WELD__ask_feat_type_of_set(f) & types); });
    return found;
}
