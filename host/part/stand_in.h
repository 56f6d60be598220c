// An assembly may have a body of its own in place of a component's: who lists its bodies leaves that one out. Only
// features know; they say so here.
#pragma once
#include "host/part/occurrence.h"

inline bool (*OCC_stand_in_test)(const KYR::PartOccurrence& component, tag_t body) = nullptr;

inline bool OCC_has_stand_in(tag_t body_occurrence) {
    const auto* shown = KYR::OM::find_as<KYR::EntityOccurrence>(body_occurrence);
    return shown && OCC_stand_in_test && OCC_stand_in_test(shown->ask_part_occurrence(), shown->ask_prototype());
}
