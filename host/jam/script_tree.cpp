// Classes as constructors, members as functions of their prototypes, enumerations as constants.
#include "host/jam/script_tree.h"
#include "host/jam/fault.h"
#include "host/jam/identifier.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/jam/script_values.h"
#include <algorithm>
#include <cstdio>
#include <cstring>

namespace KYR::JAM {

// ---- calling a member ---------------------------------------------------------------------------------------------

namespace {
struct Call { // lives outside of the frames that the interpreter may unwind
    const Member& member;
    Value self{};
    Values args{};
    int code = 0;
    std::string text{};

    void fail(int c, std::string t) {
        code = c;
        text = std::move(t);
    }
    template <class F> void attempt(const F& f) {
        try {
            f();
        } catch (const Error::Exception& e) { fail(e.askCode(), e.what()); } catch (const std::exception& e) {
            fail(Error::foreign_exception, e.what());
        }
    }
};
enum Outcome : int { leave = -2, thrown = -1 }; // otherwise the number of results
} // namespace

static duk_ret_t read_arguments(duk_context* d, void* data) {
    Call& c = *static_cast<Call*>(data);
    c.attempt([&] {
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
            return c.fail(Error::wrong_argument, m.script_name() + ": \"" + m.args[i].journal +
                                                     "\" is of the wrong kind" +
                                                     (*cls ? ", it must be " + std::string(cls) : ""));
        }
    });
    return 0;
}

static duk_ret_t push_error(duk_context* d, void* data) {
    const Call& c = *static_cast<Call*>(data);
    duk_push_error_object(d, DUK_ERR_ERROR, "%s", "");
    push_text(d, c.text);
    duk_put_prop_string(d, -2, "message");
    duk_push_int(d, c.code);
    duk_put_prop_string(d, -2, "code");
    return 1;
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
    if (script.generation != classes_generation()) { // the function may stand for a member that is gone
        script.end(Interpreter::End::fault);
        return leave;
    }
    duk_push_current_function(d);
    const auto number = static_cast<std::size_t>(duk_get_magic(d, -1));
    duk_pop(d);
    Call c{*script.members[number]};
    if (duk_safe_call(d, read_arguments, &c, 0, 1) != DUK_EXEC_SUCCESS) return thrown;
    duk_pop(d);
    if (!c.code) {
        const CallState before = call_state();
        auto run = [&] {
            c.attempt([&] {
                if (const int code = invoke(c.member, c.self, c.args)) c.fail(code, failure_text(code));
            });
        };
        if (!survives_faults(run)) {
            call_state() = before;
            script.end(Interpreter::End::fault);
        }
    }
    if (script.must_end()) return leave;
    if (duk_safe_call(d, c.code ? push_error : push_results, &c, 0, 1) != DUK_EXEC_SUCCESS || c.code) return thrown;
    return c.member.args.empty() || c.member.args.back().dir == Dir::in ? 0 : 1;
}
static duk_ret_t call_member(duk_context* d) { // no C++ object lives where the interpreter unwinds
    Interpreter& script = Interpreter::of(d);
    const int outcome = run_call(d, script);
    if (outcome == leave) script.leave();
    return outcome == thrown ? duk_throw(d) : outcome;
}

// ---- the other functions ------------------------------------------------------------------------------------------

static duk_ret_t see_as_class(duk_context* d) { // QVOpen.Weld.WeldManager(part)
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

static int run_find(duk_context* d, Interpreter& script) noexcept {
    const Interpreter::Command command(script);
    const Member none{};
    Call c{none};
    std::string name;
    const auto read = [](duk_context* e, void* data) -> duk_ret_t {
        take_text(e, 0, *static_cast<std::string*>(data));
        return 0;
    };
    if (duk_safe_call(d, read, &name, 0, 1) != DUK_EXEC_SUCCESS) return thrown;
    duk_pop(d);
    tag_t found = 0;
    c.attempt([&] { found = find_identifier(name); });
    if (!found && !c.code)
        c.fail(Error::wrong_argument, name.empty() ? "There is no work part" : "There is no object \"" + name + "\"");
    const auto push_found = [](duk_context* e, void* data) -> duk_ret_t {
        push_object(e, *static_cast<tag_t*>(data), "");
        return 1;
    };
    const auto result = c.code ? duk_safe_call(d, push_error, &c, 0, 1) : duk_safe_call(d, push_found, &found, 0, 1);
    return result != DUK_EXEC_SUCCESS || c.code ? thrown : 1;
}
static duk_ret_t find_object(duk_context* d) {
    const int outcome = run_find(d, Interpreter::of(d));
    return outcome == thrown ? duk_throw(d) : outcome;
}

static duk_ret_t print_line(duk_context* d) {
    const auto run = [](duk_context* e, Interpreter& script) noexcept {
        const Interpreter::Command command(script);
        std::string line;
        const auto read = [](duk_context* f, void* data) -> duk_ret_t {
            duk_push_string(f, " ");
            duk_insert(f, 0);
            duk_join(f, duk_get_top(f) - 1);
            take_text(f, -1, *static_cast<std::string*>(data));
            return 0;
        };
        if (duk_safe_call(e, read, &line, duk_get_top(e), 1) != DUK_EXEC_SUCCESS) return false;
        if (script.options().print)
            script.options().print(line);
        else
            std::printf("%s\n", line.c_str());
        return true;
    };
    return run(d, Interpreter::of(d)) ? 0 : duk_throw(d);
}

// ---- growing ------------------------------------------------------------------------------------------------------

namespace {
struct Function {
    const Member* member;
    std::string name;
};
struct Branch { // a class, and what its prototype gets of its own
    const Class* cls;
    std::vector<Function> functions{};
};
struct Plan {
    std::vector<Branch> branches;
    std::vector<const Enumeration*> enumerations;
    const std::vector<std::string>& arguments;
    std::vector<const Member*>& members;
};
} // namespace

// Leaves the object "QVOpen.Weld" of "QVOpen.Weld.Fillet" on the stack, making what is missing, and answers "Fillet".
static const char* push_place(duk_context* d, const char* path) {
    duk_push_global_object(d);
    for (const char* dot; (dot = std::strchr(path, '.')); path = dot + 1) {
        const auto size = static_cast<duk_size_t>(dot - path);
        if (!duk_get_prop_lstring(d, -1, path, size)) {
            duk_pop(d);
            duk_push_object(d);
            duk_dup_top(d);
            duk_put_prop_lstring(d, -3, path, size);
        }
        duk_remove(d, -2);
    }
    return path;
}

static void grow_class(duk_context* d, const Branch& b) {
    const char* name = push_place(d, b.cls->name.c_str());
    duk_push_c_function(d, see_as_class, 1);
    duk_push_object(d);
    duk_dup_top(d);
    keep_prototype(d, b.cls->name.c_str());
    duk_put_prop_string(d, -2, "prototype");
    duk_put_prop_string(d, -2, name);
    duk_pop(d);
}
static void grow_members(duk_context* d, const Branch& b, std::vector<const Member*>& members) {
    const char* name = push_place(d, b.cls->name.c_str());
    duk_get_prop_string(d, -1, name);
    push_prototype(d, b.cls->name.c_str());
    push_prototype(d, b.cls->super.c_str());
    if (duk_is_object(d, -1))
        duk_set_prototype(d, -2);
    else
        duk_pop(d);
    for (const Function& f : b.functions) {
        duk_push_c_function(d, call_member, DUK_VARARGS);
        duk_set_magic(d, -1, static_cast<duk_int_t>(members.size()));
        members.push_back(f.member);
        duk_put_prop_string(d, f.member->receiver == Receiver::none ? -3 : -2, f.name.c_str());
    }
    duk_pop_3(d);
}
static void grow_enumeration(duk_context* d, const Enumeration& e) {
    const char* name = push_place(d, e.name.c_str());
    duk_push_object(d);
    for (const auto& [member, value] : e.members) {
        duk_push_int(d, value);
        duk_put_prop_string(d, -2, member.c_str());
    }
    duk_put_prop_string(d, -2, name);
    duk_pop(d);
}
static duk_ret_t grow(duk_context* d, void* data) {
    auto& plan = *static_cast<Plan*>(data);
    duk_push_global_object(d);
    for (const char* extra : {"Duktape", "CBOR", "performance"}) duk_del_prop_string(d, -1, extra);
    duk_push_c_function(d, print_line, DUK_VARARGS);
    duk_put_prop_string(d, -2, "print");
    duk_push_array(d);
    for (std::size_t i = 0; i < plan.arguments.size(); ++i) {
        push_text(d, plan.arguments[i]);
        duk_put_prop_index(d, -2, static_cast<duk_uarridx_t>(i));
    }
    duk_put_prop_string(d, -2, "args");
    duk_push_object(d);
    duk_push_c_function(d, find_object, 1);
    duk_put_prop_string(d, -2, "find");
    duk_put_prop_string(d, -2, "QVOpen");

    for (const Branch& b : plan.branches) grow_class(d, b);
    for (const Branch& b : plan.branches) grow_members(d, b, plan.members);
    for (const Enumeration* e : plan.enumerations) grow_enumeration(d, *e);
    return 0;
}

static std::vector<Branch> plan_branches() {
    for (Class* c : all_classes()) c->declare(); // may add the classes of lists
    std::vector<Branch> out;
    for (const Class* c : all_classes()) {
        Branch& b = out.emplace_back(Branch{c});
        const auto add = [&](const Class& from) {
            for (const auto& m : from.members) b.functions.push_back({m.get(), m->script_name()});
        };
        for (const std::string& i : c->interfaces)
            if (const Class* from = find_class(i)) add(*from);
        add(*c);
    }
    return out;
}

bool grow_tree(Interpreter& script) {
    Plan plan{plan_branches(), Enumeration::all(), script.options().args, script.members};
    script.generation = classes_generation();
    bool grown = false;
    script.run([&] { grown = duk_safe_call(script.context(), grow, &plan, 0, 0) == DUK_EXEC_SUCCESS; });
    return grown;
}
} // namespace KYR::JAM
