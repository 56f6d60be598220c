// The working features last for one command.
#include "host/builder/command.h"
#include "host/feature/module_root.h"
#include "host/om/looking.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include "host/part/loading.h"
#include "host/system/library.h"
#include <algorithm>

using namespace KYR;

static bool is_command_at_work = false;

tag_t KYR::CommitAsCommand(JAX_BUILDER& builder) {
    const auto* exits = System::GetInterface<ICommandExits>("libseam");
    if (is_command_at_work || !exits || !exits->AreHeard()) return builder.Commit();
    const struct Command {
        Command() { start(true); }
        ~Command() { start(false); }
        static void start(bool on) {
            is_command_at_work = on;
            ModuleRoot::EmptyWorkingFeatures();
        }
    } command;
    OM::Set before(each(OM::objects_of<FEATURE_RECORD>(0), &FEATURE_RECORD::ask_tag));
    UNDO_scope undo("Command");
    tag_t result = 0;
    try {
        result = builder.Commit();
    } catch (...) {
        undo.keep(); // the commit has taken itself back, and has left in the builder why it failed
        throw;
    }
    exits->Raise(builder, before);
    UPDATE_do_update(); // what the handlers changed
    undo.keep();
    return result;
}

static OM::Set open_builders() {
    OM::Set open;
    for (const auto* o : OM::objects_of<JAX_BASE_BUILDER>(0))
        if (!o->ask_owner()) open.insert(o->ask_tag());
    return open;
}
void KYR::DestroyOpenBuilders() {
    for (const tag_t t : open_builders())
        if (auto* b = OM::find_as<JAX_BASE_BUILDER>(t)) { // another one may have taken it along
            const InPartOf own(*b);
            b->Destroy();
        }
}

// An edit works on the values of its feature. A part that is saved meanwhile gets those from before.
static const bool saved_without_edits = [] {
    PART_set_aside_while_saving([]() -> std::shared_ptr<void> {
        const OM::Set open = open_builders();
        const bool edits = std::ranges::any_of(open, [](tag_t t) {
            const auto* b = OM::find_as<JAX_FEAT_BUILDER>(t);
            return b && b->IsEditing();
        });
        if (!edits || UPDATE_is_in_update()) return nullptr;
        const UNDO_looking_scope is_no_change;
        auto undo = std::make_shared<UNDO_scope>("Uncommitted");
        DestroyOpenBuilders();
        UPDATE_do_update();
        return undo;
    });
    return true;
}();
