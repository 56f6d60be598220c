// Inside of host/jam only: what a journal does where a part lacks something that the recorded one had.
//
// A journal repeats every call, also those that only asked. On a similar part such a question may have no answer, which
// harms nobody until a change needs it. So a stand-in takes the place of the answer: it answers all further questions
// with stand-ins, and the first change that meets it stops the script and says what is missing. A builder that was to
// get one may still be prepared and put away, as those are that only look for something; it can't commit. Where the
// journal itself took back what it had tried, nothing stops it.
#pragma once
#include "host/jam/class.h"
#include <duktape.h>

namespace KYR::JAM {
void grow_replay(duk_context*); // QVOpen.replay(UNITS), with which journals begin, and QVOpen.counted(LIST, {faces: 4})
const char* units_at_work();    // in which a journal tells its sizes; null without a part
void push_missing_object(duk_context*); // in the place of an object that is null; null itself in other scripts

// Throws the error on top of the stack, unless a journal can do without the call of this name.
duk_ret_t fail(duk_context*, const char* called);
inline const char* called_as(const Member& m) { // as its name in scripts begins
    return m.op == Op::get ? "Get" : m.op == Op::set ? "Set" : m.name.c_str();
}
// What a builder lacks that is, or holds, an object of these; null when none lacks anything, or the call does without.
const std::string* missing_for(duk_context*, const Member&, const Value& objects);
} // namespace KYR::JAM
