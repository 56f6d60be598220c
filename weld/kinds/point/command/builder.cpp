// The life of the weld point builder.
#include "weld/kinds/point/command/builder.h"
#include "host/feature/fset.h"
#include "host/ui/part_navigator.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/point/command/commit.h"
#include "weld/kinds/point/command/edit.h"
#include "weld/kinds/point/command/sheets.h"
#include "weld/kinds/point/faults.h"

// Drives the weld point command over one data object: creation fills it with defaults or from an
// edited feature, steps change it, and commit turns it into feature sets. What works in the part
// goes through Step, which wraps it in one undo scope. The committed sets stay in the data, where
// GetCommittedObjects finds them.
OM_REGISTER_BUILDER(KYR::Weld::WeldPointBuilder, 1)

namespace KYR::Weld {
using B = WeldPointBuilder;
using namespace KYR::Weld::PointCommand;

// keep() is reached only when the step returns, so a step that raises is rolled back as the scope
// closes.
void B::Step(const std::function<void(Data&)>& step) {
    UNDO_scope undo("Weld Point");
    step(GetUiData());
    undo.keep();
}

void B::InitCreate(PART_part* part, FEATURE_RECORD* edited) {
    // An edited feature decides the part, whatever the caller passed.
    if (edited) part = &PART_ask(edited->ask_part());
    init_object(part);
    Step([&](Data& d) {
        WELD_pref_populate_udo_data();
        WELDUI_SPOT_init_ui_data(d);
        if (edited) return PointCommand::LoadEdit(d, *edited);
        d.refsheet_sets.emplace_back();
        d.placeholder.emplace();
    });
}

bool B::has_lost_feature() const {
    // A tag without a feature behind it was deleted; a zero tag was never set and is no loss.
    const auto is_gone = [](const Data::Feature& f) { return f.tag && !f; };
    return is_gone(m_uiData.edit_fset) || is_gone(m_uiData.edit_point);
}

int B::SetUIFaceData(int index, tag_span objects) {
    return PointCommand::EnterFaceSet(GetUiData(), index, objects) ? 0 : int{Fault::no_face_sets};
}

tag_t B::commit() {
    Step([&](Data& d) {
        const std::vector<FEATURE_RECORD*> sets = PointCommand::Commit(d);
        d.committed_sets.assign(sets.begin(), sets.end());
    });
    PN_refresh_part_navigator_on_update();
    // Commit raises when there are no points, so a first set is there.
    SetObject(m_uiData.committed_sets[0].tag);
    return AskObject();
}
std::vector<tag_t> B::GetCommittedObjects() {
    std::vector<tag_t> objects;
    for (const FEATURE_RECORD* set : m_uiData.committed_sets) {
        if (!set) continue;
        for (const FEATURE_RECORD* member : FSET_GetAllMembersOfFeatureSet(*set)) objects.push_back(member->ask_tag());
        objects.push_back(set->ask_tag());
    }
    return objects;
}

void B::give_back() { WELDUI_SPOT_free_ui_data(GetUiData()); }
} // namespace KYR::Weld
