// The working features last for one command.
#include "host/builder/command.h"
#include "host/feature/module_root.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/system/library.h"

tag_t KYR::CommitAsCommand(JAX_BUILDER& builder) {
    const struct WorkingFeatures {
        WorkingFeatures() { ModuleRoot::EmptyWorkingFeatures(); }
        ~WorkingFeatures() { ModuleRoot::EmptyWorkingFeatures(); }
    } working;
    const bool was_edit = !builder.needs_defaults();
    const tag_t result = builder.Commit();

    const auto* exits = System::GetInterface<ICommandExits>("libseam");
    const auto of_commit = UNDO_KY_ask_newest_mark();
    if (!exits || !of_commit) return result;
    try {
        exits->Raise(builder, was_edit);
    } catch (...) {
        if (UNDO_KY_ask_mark_exist(*of_commit)) {
            UNDO_KY_undo_to_mark(*of_commit);
            UNDO_KY_delete_mark(*of_commit);
        }
        throw;
    }
    UPDATE_do_update(); // what the handlers changed
    return result;
}
