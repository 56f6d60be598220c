// Stand-ins for what a part lacks, and the builders that were to get them.
#include "host/jam/replay.h"
#include "host/jam/interpreter.h"
#include "host/jam/manager.h"
#include "host/jam/script_values.h"
#include "host/part/context.h"

namespace KYR::JAM {
// Native code asks every object for its tag, and a stand-in throws when it is asked.
constexpr const char* stand_ins = R"((function (tag, code, withhold, isAttempt) {
    var asks = /^((Get|Ask|Has|Is|Find|Locate)([A-Z]|$)|find$|filter$|Create\w+Rule$)/;
    var prepares = /^(Set|Add|ReplaceRules|Show|Read)/, ends = /^(Destroy|Dispose)$/;
    function standIn(why, called) {
        function stop() {
            var error = new Error(why);
            error.code = code;
            error.isMissing = true;
            throw error;
        }
        function target() {}
        Object.defineProperty(target, tag, {get: stop});
        return new Proxy(target, {
            get: function (_, member) {
                return typeof member === 'symbol' || /^(toString|valueOf)$/.test(member) ? stop() : standIn(why, member);
            },
            apply: function () { return asks.test(called) || ends.test(called) || isAttempt() ? standIn(why) : stop(); }
        });
    }
    function counted(list, name, count) {
        if (list.length === count) return list;
        return new Proxy([], {get: function (_, index) {
            return index === 'slice' ? function () { return list; } : standIn('The journal used number ' + (+index + 1) + ' of ' + count + ' ' + name + ' here, and this part has ' +
                           list.length);
        }});
    }
    QVOpen.counted = function (answer, counts) {
        if (typeof answer === 'function') return answer; // a stand-in
        for (var name in counts) {
            if (Array.isArray(answer)) return counted(answer, name, counts[name]);
            answer[name] = counted(answer[name], name, counts[name]);
        }
        return answer;
    };
    return function (called, error, object) {
        var isLeftOut = error.isMissing && prepares.test(called) && withhold(object, error.message);
        if (!asks.test(called) && !isLeftOut && !isAttempt()) throw error;
        return standIn(error.message);
    };
}))";

const char* units_at_work() {
    const tag_t part = CONTEXT_ask_root_part();
    return !part ? nullptr : PART_ask_units(part) ? "inches" : "millimetres";
}
static duk_ret_t replay(duk_context* d) {
    const char *recorded = duk_get_string(d, 0), *here = units_at_work();
    // Compared only when the journal names its units and a part is there. Sizes are bare numbers:
    // a recorded 2 in inches would otherwise become 2 millimetres. The check comes before the mode
    // is switched on, so a refused journal changes nothing in the interpreter.
    if (recorded && here && std::string_view(recorded) != here)
        return duk_generic_error(d, "The journal was recorded in %s, and this part is in %s", recorded, here);
    Interpreter& script = Interpreter::of(d);
    script.replays = true;
    script.attempts = Attempts(script.source);
    return 0;
}
// Whether the journal went back behind the line that is running. All its lines stand outside of functions.
static duk_ret_t is_attempt(duk_context* d) {
    int line = 0;
    // Walks from the innermost call outwards and overwrites the line each time, so the outermost
    // one remains: that of the journal's own statement, not of a helper called from it. Past the
    // last entry Duktape gives undefined, which ends the loop.
    for (int level = -1;; --level) {
        duk_inspect_callstack_entry(d, level);
        if (!duk_is_object(d, -1)) break;
        duk_get_prop_string(d, -1, "lineNumber");
        line = duk_get_int(d, -1);
        duk_pop_2(d);
    }
    return duk_push_boolean(d, Interpreter::of(d).attempts.hold(line)), 1;
}

// Goes from any object inside a builder to the topmost owner, so that a lack noted for a part of
// it counts for the whole.
static tag_t builder_of(tag_t object) { // 0: it is no part of one
    OM::Object* o = OM::find(object);
    const tag_t top = o ? o->ask_top()->ask_tag() : 0;
    return is_a(class_of(top), "QVOpen.Builder") ? top : 0;
}
static bool note_missing(duk_context* d) noexcept {
    const tag_t builder = builder_of(duk_get_uint(d, 0));
    // The first lack is kept; later ones for the same builder do not replace its message. The
    // answer tells the script whether the call may be left out: without a builder it may not.
    if (builder) Interpreter::of(d).incomplete.try_emplace(builder, duk_get_string(d, 1));
    return builder;
}
const std::string* missing_for(duk_context* d, const Member& m, const Value& v) {
    auto& incomplete = Interpreter::of(d).incomplete;
    if (incomplete.empty()) return nullptr;
    // Lists are searched to any depth, and the first object with a lack decides.
    if (const auto* parts = std::get_if<Values>(&v)) {
        for (const Value& part : *parts)
            if (const std::string* missing = missing_for(d, m, part)) return missing;
        return nullptr;
    }
    const auto* t = std::get_if<Tag>(&v);
    const auto found = t ? incomplete.find(builder_of(t->tag)) : incomplete.end();
    // Getters of sub-objects are still served, so that the script can go on preparing an
    // incomplete builder through them.
    if (found == incomplete.end() || m.sub_object.value_or(false)) return nullptr;
    if (m.name != "Destroy") return &found->second;
    // Putting the builder away is allowed and ends its record; other calls get the message of what
    // is missing.
    incomplete.erase(found);
    return nullptr;
}

// Needs the global QVOpen to exist already, since the script adds its function "counted" to it
// when called. The function it returns is kept in the heap stash, out of reach of scripts, where
// fail finds it.
void grow_replay(duk_context* d) {
    duk_push_heap_stash(d);
    duk_eval_string(d, stand_ins);
    // The four arguments follow the order of the script's parameters: tag, code, withhold,
    // isAttempt.
    duk_push_string(d, tag_key);
    duk_push_int(d, Fault::wrong_argument);
    duk_push_c_function(
        d, [](duk_context* c) -> duk_ret_t { return duk_push_boolean(c, note_missing(c)), 1; }, 2);
    duk_push_c_function(d, is_attempt, 0);
    duk_call(d, 4);
    duk_put_prop_string(d, -2, "fail");
    duk_get_global_string(d, "QVOpen");
    duk_push_c_function(d, replay, 1);
    duk_put_prop_string(d, -2, "replay");
    duk_pop_2(d);
}

duk_ret_t fail(duk_context* d, const char* called) {
    if (!Interpreter::of(d).replays) return duk_throw(d);
    duk_push_heap_stash(d);
    duk_get_prop_string(d, -1, "fail");
    duk_push_string(d, called);
    // The error was on top when fail began; the stash, the function and the name now lie above it,
    // hence -4.
    duk_dup(d, -4);
    duk_push_this(d);
    // The tag is read from "this" and takes its place, so that the script gets a number to look up
    // the builder by.
    duk_push_uint(d, tag_of(d, -1));
    duk_remove(d, -2);
    duk_call(d, 3);
    return 1;
}
void push_missing_object(duk_context* d) {
    if (!Interpreter::of(d).replays) return duk_push_null(d);
    duk_push_error_object(d, DUK_ERR_ERROR, "The journal was given an object here that this part does not have");
    fail(d, "Get");
    duk_replace(d, -3);
    duk_pop(d);
}
} // namespace KYR::JAM
