// Ends the ties between an element and its master, and keeps the order of features sound.
#include "weld/kinds/mark/membership.h"
#include "host/feature/fset.h"
#include "weld/kinds/mark/element.h"

namespace KYR::Weld {
// Unties an element from its master, and moves older elements behind a new one. The master record
// and the guide are fetched before the element's references are cleared, as the later steps still
// need them. An element that joins another master leaves its groups even if it had no master.
void TakeFromMaster(FEATURE_RECORD& f, Afterwards afterwards) {
    FEATURE_RECORD* const self[] = {&f};
    if (afterwards == Afterwards::joins_another) FSET_RemoveMembersfromAllGroups(self);
    auto& element = *parms_of<JointmarkElementParms>(&f);
    JointmarkParms* parms = element.Master();
    if (!parms) return;
    FEATURE_RECORD* master = element.GetMasterFrec();

    master->Detach(f);
    if (JointmarkChildGuideParms* guide = element.GetGuideParms()) guide->CleanUpFrec(&f);
    element.SetGuideParms(nullptr);
    element.SetMasterFrec(nullptr);
    element.SetSheetFrec(nullptr);
    if (FEATURE_RECORD* group =
            afterwards == Afterwards::stands_alone ? FSET_frec_ask_group_of_member(*master) : nullptr)
        FSET_append_members(*group, self);
    // The element is detached by now, so it does not count itself.
    if (std::ranges::none_of(master->AskAttached(), JointmarkElementParms::IsJointmarkElement))
        UPDATE_log_object_to_delete(master->ask_tag());
}

void PutBehindMaster(std::vector<FEATURE_RECORD*> elements, FEATURE_RECORD& master) {
    std::erase_if(elements, [&](const FEATURE_RECORD* f) { return f->time_stamp() > master.time_stamp(); });
    if (elements.empty()) return;
    FEATURE_RECORD* const leader[] = {&master};
    const bool was_last = CM_part_get_current_feature(master.ask_part()) == &master;
    // The elements go next to the master, then the master next to the first of them. If the master
    // was the current feature, the last element takes over, so that none is left beyond the
    // current one.
    FREC_insert_feature_no_checking(master, elements);
    FREC_insert_feature_no_checking(*elements.front(), leader);
    if (was_last) CM_part_set_current_feature(*elements.back());
}
} // namespace KYR::Weld
