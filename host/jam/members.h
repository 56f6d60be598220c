// Inside of host/jam only: looking up members, and what a failed call leaves to say.
#pragma once
#include "host/jam/class.h"

namespace KYR::JAM {
const Member* find_member(const Class*, Op, std::string_view name); // of the class or one above it; null
const Member* find_member(const Class*, std::string_view script_name);
bool makes_something(const Member&); // a method Create…, New… or Edit… that gives a result
unsigned classes_withdrawn();        // how many have gone with their libraries

// Calls the body of a getter, unrecorded; raises its code with the text "prop err".
Value read_property(const Member& getter, tag_t);
void write_property(const Member& setter, tag_t, Value); // recorded

std::string number_text(double);               // the shortest that reads back as the same number
const char* member_of_value(const Type&, int); // the enumeration's member; null: it has none of that value

// What a machine fault leaves as it was when the call began.
struct CallState {
    int depth = 0, paused = 0;
    int recorded_depth = 1;                             // deeper while a handler runs
    tag_t exit_object = 0;                              // that the handler was given
    std::optional<std::uint64_t> mark_before_handler{}; // the newest undo mark when the handler began
    const struct RunningCall* innermost = nullptr;
};
CallState& call_state();

int code_of(const std::exception&); // 200 for one that is not the host's
std::string failure_text(int code); // of the last failed call; the general text of the code when it said nothing
} // namespace KYR::JAM
