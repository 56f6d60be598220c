// Approving welds, deleting design features, and where the faces of a mark come from.
#include "weld/entry/manager/maintenance.h"
#include "host/feature/fset.h"
#include "host/feature/notes.h"
#include "host/system/callback.h"
#include "host/ui/part_navigator.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/kinds/mark/element.h"

namespace KYR::Weld {

// A weld that cannot be built keeps saying so: that is nothing to approve.
static void clear_alerts(FEATURE_RECORD& f) {
    // Only diagnostics of level failure survive: of one failure and two others, the failure alone
    // is written back.
    auto kept = those(f.AskDiagnostics(), [](const FREC_diagnostic& d) { return d.level == FREC_level::failure; });
    f.SetDiagnostics(kept);
    PN_notify_object_updated(f.ask_tag());
}
// Dependents that are no welds, or belong to another master, do not count. A failure does count,
// although clear_alerts keeps it, so a master with a failed element keeps its own alerts.
static bool has_alerting_element(FEATURE_RECORD& master) {
    return std::ranges::any_of(MODL_ask_feature_dependents(master, false), [&](const FEATURE_RECORD* f) {
        const auto* element = parms_of<WeldParms>(f);
        return element && element->AskMaster() == &master && !f->AskDiagnostics().empty();
    });
}

void ImpactAnalysisConfirm(const tag_list& objects) {
    OM::Set confirmed, masters, outdated; // these are built anew
    for (const tag_t object : objects)
        for (FEATURE_RECORD* f : CpdGetWelds(object)) {
            const auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
            // The insert comes last, so only welds with checksums are noted, and one reached
            // through two objects is handled once.
            if (!parms || !parms->GetChecksumInfo() || !confirmed.insert(f->ask_tag())) continue;
            parms->GetChecksumInfo()->UpdateVerifiedChecksums();
            clear_alerts(*f);
            for (const FEATURE_RECORD* group : FSET_frec_ask_groups_of_member(*f)) outdated.insert(group->ask_tag());
            if (!NamesItsParts(f->ask_tag())) outdated.insert(f->ask_tag());
            if (const auto* weld = parms_of<WeldParms>(f)) masters.insert(OM_ask_object_tag(weld->AskMaster()));
            Automotive::Utils::NotifyDesignFeatureAlertUpdated(f->ask_tag());
        }
    // This waits until all welds are cleared. With two elements of one master confirmed together,
    // a check after the first would still find the second alerting.
    for (const tag_t t : masters)
        if (auto& master = *OM::find_as<FEATURE_RECORD>(t); !has_alerting_element(master)) clear_alerts(master);
    // All are logged first, so that one update serves them together.
    for (const tag_t t : outdated) UPDATE_log_object_to_update(t);
    if (!outdated.empty()) UPDATE_do_update();
}

void DeleteDesignFeatures(DeleteOption option, tag_t object) {
    auto* one = OM::find_as<Part::PdmDesignFeature>(object);
    const auto* element = one ? one->GetDesignControlElement() : OM::find_as<Assy::Core::DesignControlElement>(object);
    if (!element) return;
    // InputOnly narrows the work only when a design feature was passed; a control element gives
    // all of its design features with either option.
    for (auto* design : one&& option == DeleteOption::InputOnly ? std::vector{one} : element->GetDesignFeatures()) {
        if (!design->GetDesignFeatureRevision()) continue;
        const tag_t t = design->ask_tag();
        // Listeners are called before the deletion is logged, while the tag still stands for a
        // design feature.
        CALLBACK_call_list(OCC_design_feature_disconnected_reason, {{&t, 1}});
        design->LogForDeletion();
    }
}

std::vector<bool> HasSourceFacesInWeldPart(FEATURE_RECORD* f) {
    std::vector<bool> own;
    // One answer for each cached collector, in their order. A null collector, one with faces of
    // another part, or one with transforms gives false.
    if (const auto* element = parms_of<JointmarkElementParms>(f))
        for (const SC_collector* faces : element->GetCachedCollectors())
            own.push_back(faces && !faces->IsInterPart() && faces->AskAllXforms().empty());
    return own;
}
} // namespace KYR::Weld
