// Works in the part of an object for a while.
#include "host/part/in_part.h"
#include "host/part/occurrence.h"

static struct {
    int depth = 0;
    tag_t users_part = 0; // while something is done in the part of an object
} state;

tag_t CONTEXT_ask_users_part() {
    return state.depth && KYR::OM::find(state.users_part) ? state.users_part : CONTEXT_ask_work_part();
}

WorkState CONTEXT_ask_state() { return {CONTEXT_ask_shown(), state.depth, state.users_part}; }
void CONTEXT_restore_state(const WorkState& s) {
    CONTEXT_show(s.shown);
    state = {s.depth, s.users_part};
}

namespace KYR {
void WorkInPartOf(tag_t object) {
    const tag_t seen = OCC_ask_part_occurrence(object),
                use = PART_ask_part_of_object(seen) == CONTEXT_ask_root_part() ? seen : 0;
    const tag_t part = seen ? OCC_ask_prototype_of_occ(seen) : PART_ask_part_of_object(object);
    if (!part || (part == CONTEXT_ask_work_part() && (!use || use == CONTEXT_ask_work_occ()))) return;
    if (use)
        CONTEXT_set_work_occ_quiet(use);
    else
        CONTEXT_set_work_part_quiet(part);
    if (!CONTEXT_ask_work_occ() && part != CONTEXT_ask_root_part()) CONTEXT_set_root_part_quiet(part);
}

InPartOf::InPartOf(tag_t object) {
    if (!state.depth++) state.users_part = CONTEXT_ask_work_part();
    const CONTEXT_shown before = CONTEXT_ask_shown();
    WorkInPartOf(object);
    if (before == CONTEXT_ask_shown()) m_before.RestoreContext(); // a call that sets the work part is not undone
}
InPartOf::~InPartOf() { --state.depth; }
} // namespace KYR
