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
    UNDO_scope undo("Command");
    tag_t result = 0;
    try {
        result = builder.Commit();
    } catch (...) {
        undo.keep(); // the commit has taken itself back, and has left in the builder why it failed
        throw;
    }
    if (const auto* exits = System::GetInterface<ICommandExits>("libseam")) exits->Raise(builder, was_edit);
    UPDATE_do_update(); // what the handlers changed
    undo.keep();
    return result;
}
