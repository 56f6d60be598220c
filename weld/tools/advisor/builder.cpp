// Holds what is to be checked and against what, runs it, and hands on the results.
#include "weld/tools/advisor/builder.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/occurrence.h"
#include "weld/base/plates/faults.h"
#include "weld/base/plates/welds.h"
#include "weld/tools/advisor/report.h"
#include "weld/tools/advisor/run.h"

// Gathers picked weld points and beads, runs the checkers on them at commit, and leaves the
// outcome in the run that WELD_ADV_last_run returns. Deleting from the result and saving work on
// that run and not on the builder's members, so both need a commit before them.
OM_REGISTER_BUILDER(KYR::Weld::WeldAdvisorBuilder, 5)

namespace KYR::Weld {
void WeldAdvisorBuilder::InitCreate(PART_part* part) {
    init_object(part);
    InitializeSettings();
}
void WeldAdvisorBuilder::cascade_destroy() {
    WELD_ADV__destroy_checkers();
    WELD_ADV_set_include_sealer(false);
    JAX_BUILDER::cascade_destroy();
}
void WeldAdvisorBuilder::InitializeSettings() {
    WELD_ADV_settings settings = m_settings;
    WELD_ADV_init_settings(settings);
    SetSettings(settings);
}

void WeldAdvisorBuilder::SetObjects(const tag_list& picked) {
    const auto [points, beads] = WELD_ADV__ask_objects(picked);
    std::vector<OM::Tag> all(points.contexts.begin(), points.contexts.end());
    all.insert(all.end(), beads.contexts.begin(), beads.contexts.end());
    if (!all.empty()) set(m_objects, std::move(all));
}
tag_list WeldAdvisorBuilder::GetObjects() const {
    tag_list living(m_objects.begin(), m_objects.end());
    std::erase_if(living, [](tag_t t) { return !OM::find(t); });
    return living;
}

tag_t WeldAdvisorBuilder::commit() {
    // A nonzero return means failure, and the reason is then taken from the last run.
    if (WELD_ADV__execute_checkers(GetObjects(), m_checkers, m_settings))
        ERROR_raise(Fault::bad_advisor_input, "Error input parameters. " + WELD_ADV_last_run().failure);
    return 0;
}

void WeldAdvisorBuilder::DeleteFeaturesFromResult(const tag_list& objects) {
    Advisor::Run& run = WELD_ADV_last_run();
    for (const tag_t t : objects) {
        Advisor::CheckedBead* bead = run.FindBead(t);
        // A bead is taken out by its body: a match by feature is dropped and the tag is searched
        // for among the bodies, so a bead's feature removes no bead unless it is also a body.
        if (!bead || bead->feature == t) {
            const auto found = std::ranges::find(run.beads, t, &Advisor::CheckedBead::body);
            bead = found == run.beads.end() ? nullptr : &*found;
        }
        if (Advisor::CheckedWeld* weld = run.FindWeld(t))
            weld->object.removed = true;
        else if (bead)
            bead->removed = true;
    }
}
void WeldAdvisorBuilder::SaveResult() {
    UNDO_scope all_or_none;
    SaveVerdicts(WELD_ADV_last_run());
    UPDATE_do_update();
    // Reached only when neither saving nor updating has thrown; otherwise the scope ends unkept.
    all_or_none.keep();
}
void WeldAdvisorBuilder::ReportResult(const std::string& path) const {
    // Passes the list as picked, so unlike GetObjects it can hold tags that no longer find an
    // object.
    WELD_ADV_write_ckrst_to_xml(path, tag_list(m_objects.begin(), m_objects.end()));
}
} // namespace KYR::Weld
