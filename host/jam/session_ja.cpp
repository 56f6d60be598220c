// "QVOpen.Session" and "QVOpen.Update": undo marks, and when changed objects are built again.
#include "host/jam/callback_state.h"
#include "host/jam/describe.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/occurrence.h"
#include "host/system/error.h"

namespace session {
// Lets scripts set, undo to and delete undo marks, redo, and have changed objects built again.
// Marks are looked up by name in one function, which also checks them against running handlers.
// Deleting takes two steps: LogForDeletion checks the objects and logs them, and Run starts the
// update and raises its failure.
#define JA_PREFIX HOST_SESSION
NAMED_CLASS(void, "QVOpen.Session", "QVOpen.QVObject", 0, none)
METHOD(SetUndoMark, ([](bool, std::string name) { UNDO_KY_set_mark(name); }), in("visible"), in("name"))
static UNDO_mark_t mark(const std::string& name) {
    const UNDO_mark_t m = UNDO_KY_ask_mark(name);
    KYR::JAM::check_since_handler(m);
    return m;
}
static void redo() {
    KYR::JAM::check_outside_handlers("redo");
    UNDO_KY_redo();
}
METHOD(UndoToMark, ([](std::string name) { UNDO_KY_undo_to_mark(mark(name)); }), in("name"))
METHOD(DeleteUndoMark, ([](std::string name) { UNDO_KY_delete_mark(mark(name)); }), in("name"))
METHOD(Redo, redo)
METHOD(SetCheckingLevel, ([](int level) { MACH__checking_level = level; }), in("level"))
#undef JA_PREFIX
} // namespace session

namespace update {
#define JA_PREFIX HOST_UPDATE
NAMED_CLASS(void, "QVOpen.Update", "QVOpen.QVObject", 0, none)
static void log_for_deletion(std::vector<tag_t> objects) {
    // The list is a copy, since tags are replaced in it. All objects are checked before the first
    // is logged, so a refusal leaves nothing logged.
    for (tag_t& t : objects) {
        KYR::OM::Object* o = KYR::OM::find(t);
        const unsigned kind = o ? o->ask_top()->ask_class().kind : 0;
        // Refuses builders themselves, and derived objects only while they have an owner. An
        // unknown tag has kind 0 and passes.
        if (kind & KYR::OM::builder || (o && o->ask_owner() && kind & KYR::OM::derived))
            ERROR_raise(Fault::wrong_argument,
                        "A builder and what belongs to it cannot be deleted; they go when it is destroyed");
        if (o && o->ask_part() == t) ERROR_raise(Fault::wrong_argument, "A part cannot be deleted; it can be closed");
        if (!OCC_is_occurrence(t)) continue;
        // For a component, its instance is deleted in place of the occurrence; other occurrences
        // become 0 and are refused.
        t = OCC_is_part_occurrence(t) ? OCC_ask_instance(t) : 0; // occurrences follow from it, and would come back
        if (!t)
            ERROR_raise(Fault::wrong_argument,
                        "What belongs to a component can only be deleted in the component's own part");
    }
    for (const tag_t t : objects) UPDATE_log_object_to_delete(t);
}
METHOD(LogForDeletion, log_for_deletion, in("objects"))
METHOD(Run, [] { UPDATE_do_update().raise(); })
#undef JA_PREFIX
} // namespace update
