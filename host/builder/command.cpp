// The working features last for one command.
#include "host/builder/command.h"
#include "host/feature/module_root.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include "host/system/library.h"

tag_t KYR::CommitAsCommand(JAX_BUILDER& builder) {
    const struct WorkingFeatures {
        WorkingFeatures() { ModuleRoot::EmptyWorkingFeatures(); }
        ~WorkingFeatures() { ModuleRoot::EmptyWorkingFeatures(); }
    } working;
    const std::vector<tag_t> before = builder.GetCommittedObjects();
    UNDO_scope undo("Command");
    tag_t result = 0;
    try {
        result = builder.Commit();
    } catch (...) {
        undo.keep(); // the commit has taken itself back, and has left in the builder why it failed
        throw;
    }
    if (const auto* exits = System::GetInterface<ICommandExits>("libseam")) exits->Raise(builder, before);
    UPDATE_do_update(); // what the handlers changed
    undo.keep();
    return result;
}

void KYR::DestroyOpenBuilders() {
    OM::Set open;
    for (const OM::Object* o : OM::objects_of(0, JAX_BASE_BUILDER::ThisClass()))
        if (!o->ask_owner()) open.insert(o->ask_tag());
    for (const tag_t t : open)
        if (auto* b = OM::find_as<JAX_BASE_BUILDER>(t)) { // another one may have taken it along
            const InPartOf own(*b);
            b->Destroy();
        }
}
