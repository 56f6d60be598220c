// What is displayed and worked in, to be put back when a machine fault has left the calls in between without an end.
#pragma once
#include "host/part/context.h"

struct WorkState {
    tag_t root, work, occurrence;
    int depth; // of the objects in whose parts something is done
    tag_t users_part;
};
WorkState CONTEXT_ask_state();
void CONTEXT_restore_state(const WorkState&);
