// From a call in a script to the recorded call of a member, and back with results or an error.
#include "host/jam/script_calls.h"
#include "host/jam/fault.h"
#include "host/jam/identifier.h"
#include "host/jam/interpreter.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/jam/script_values.h"
#include <algorithm>
#include <cstdio>

namespace KYR::JAM {

// ---- calling a member ---------------------------------------------------------------------------------------------

namespace {
// These live outside of the frames that the interpreter may unwind.
struct Failure {
    int code = 0;
    std::string text{};

    void set(int c, std::string t) {
        code = c;
        text = std::move(t);
    }
    template <class F> void catch_from(const F& f) {
        try {
            f();
        } catch (const std::exception& e) { set(code_of(e), e.what()); }
    }
};
struct Call {
    const Member& member;
    Value self{};
    Values args{};
    Failure failure{};
};
enum Outcome : int { leave = -2, thrown = -1 }; // otherwise the number of results
} // namespace

static duk_ret_t read_arguments(duk_context* d, void* data) {
    Call& c = *static_cast<Call*>(data);
    c.failure.catch_from([&] {
        const Member& m = c.member;
        const duk_idx_t given = duk_get_top(d);
        if (m.receiver != Receiver::none) {
            duk_push_this(d);
            c.self = Tag{tag_of(d, -1)};
            duk_pop(d);
        }
        duk_idx_t next = 0;
        c.args.resize(m.args.size());
        for (std::size_t i = 0; i < m.args.size(); ++i) {
            if (m.args[i].dir != Dir::in) continue;
            const duk_idx_t at = next++;
            if (pull(d, at < given ? at : DUK_INVALID_INDEX, m.args[i].type, c.args[i])) continue;
            const char* const cls = m.args[i].type.name;
            return c.failure.set(Fault::wrong_argument, m.script_name() + ": \"" + m.args[i].journal +
                                                            "\" is of the wrong kind" +
                                                            (*cls ? ", it must be " + std::string(cls) : ""));
        }
    });
    return 0;
}

static duk_ret_t push_error(duk_context* d, void* data) {
    const auto& failure = *static_cast<Failure*>(data);
    duk_push_error_object(d, DUK_ERR_ERROR, "%s", "");
    push_text(d, failure.text);
    duk_put_prop_string(d, -2, "message");
    duk_push_int(d, failure.code);
    duk_put_prop_string(d, -2, "code");
    return 1;
}
static Outcome throw_failure(duk_context* d, Failure& f) {
    duk_safe_call(d, push_error, &f, 0, 1); // short of memory, that error is left instead
    return thrown;
}
static duk_ret_t push_results(duk_context* d, void* data) {
    const Call& c = *static_cast<Call*>(data);
    const auto& args = c.member.args;
    const auto count = std::count_if(args.begin(), args.end(), [](const Argument& a) { return a.dir != Dir::in; });
    if (count != 1) duk_push_object(d);
    for (std::size_t i = 0; i < args.size(); ++i) {
        if (args[i].dir == Dir::in) continue;
        push(d, args[i].type, c.args[i]);
        if (count != 1) duk_put_prop_string(d, -2, args[i].journal.c_str());
    }
    return 1;
}

static int run_call(duk_context* d, Interpreter& script) noexcept {
    const Interpreter::Command command(script);
    if (script.classes_withdrawn != classes_withdrawn()) { // the function may stand for a member that is gone
        script.end(Interpreter::End::fault);
        return leave;
    }
    duk_push_current_function(d);
    const auto number = static_cast<std::size_t>(duk_get_magic(d, -1));
    duk_pop(d);
    Call c{*script.members[number]};
    if (duk_safe_call(d, read_arguments, &c, 0, 1) != DUK_EXEC_SUCCESS) return thrown;
    duk_pop(d);
    if (!c.failure.code) {
        const CallState before = call_state();
        auto run = [&] {
            c.failure.catch_from([&] {
                if (const int code = invoke(c.member, c.self, c.args)) c.failure.set(code, failure_text(code));
            });
        };
        if (!survives_faults(run)) {
            call_state() = before;
            script.end(Interpreter::End::fault);
        }
    }
    if (script.must_end()) return leave;
    if (c.failure.code) return throw_failure(d, c.failure);
    if (duk_safe_call(d, push_results, &c, 0, 1) != DUK_EXEC_SUCCESS) return thrown;
    return c.member.args.empty() || c.member.args.back().dir == Dir::in ? 0 : 1;
}
duk_ret_t call_member(duk_context* d) { // no C++ object lives where the interpreter unwinds
    Interpreter& script = Interpreter::of(d);
    const int outcome = run_call(d, script);
    if (outcome == leave) script.leave();
    return outcome == thrown ? duk_throw(d) : outcome;
}

// ---- the other functions ------------------------------------------------------------------------------------------

duk_ret_t see_as_class(duk_context* d) { // QVOpen.Weld.WeldManager(part)
    const tag_t t = tag_of(d, 0);
    if (!t) return duk_type_error(d, "an object of the system is needed");
    duk_push_object(d);
    duk_push_uint(d, t);
    duk_put_prop_string(d, -2, tag_key);
    duk_push_current_function(d);
    duk_get_prop_string(d, -1, "prototype");
    duk_set_prototype(d, -3);
    duk_pop(d);
    return 1;
}

static int run_find(duk_context* d) noexcept {
    const Interpreter::Command command(Interpreter::of(d));
    std::string name;
    const auto read = [](duk_context* e, void* data) -> duk_ret_t {
        take_text(e, 0, *static_cast<std::string*>(data));
        return 0;
    };
    if (duk_safe_call(d, read, &name, 0, 1) != DUK_EXEC_SUCCESS) return thrown;
    duk_pop(d);
    tag_t found = 0;
    Failure failure;
    failure.catch_from([&] {
        found = find_identifier(name);
        if (!found)
            ERROR_raise(Fault::wrong_argument,
                        name.empty() ? "There is no work part" : "There is no object \"" + name + "\"");
    });
    if (failure.code) return throw_failure(d, failure);
    const auto push_found = [](duk_context* e, void* data) -> duk_ret_t {
        push_object(e, *static_cast<tag_t*>(data), "");
        return 1;
    };
    return duk_safe_call(d, push_found, &found, 0, 1) == DUK_EXEC_SUCCESS ? 1 : thrown;
}
duk_ret_t find_object(duk_context* d) {
    const int outcome = run_find(d);
    return outcome == thrown ? duk_throw(d) : outcome;
}

static int run_print(duk_context* d) noexcept {
    const Interpreter& script = Interpreter::of(d);
    const Interpreter::Command command(Interpreter::of(d));
    std::string line;
    const auto read = [](duk_context* e, void* data) -> duk_ret_t {
        duk_push_string(e, " ");
        duk_insert(e, 0);
        duk_join(e, duk_get_top(e) - 1);
        take_text(e, -1, *static_cast<std::string*>(data));
        return 0;
    };
    if (duk_safe_call(d, read, &line, duk_get_top(d), 1) != DUK_EXEC_SUCCESS) return thrown;
    Failure failure;
    failure.catch_from([&] {
        if (script.options().print)
            script.options().print(line);
        else
            std::printf("%s\n", line.c_str());
    });
    return failure.code ? throw_failure(d, failure) : 0;
}
duk_ret_t print_line(duk_context* d) { return run_print(d) == thrown ? duk_throw(d) : 0; }
} // namespace KYR::JAM
