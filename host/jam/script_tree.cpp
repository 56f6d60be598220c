// Classes as constructors, members as functions of their prototypes, enumerations as constants.
#include "host/jam/script_tree.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/jam/replay.h"
#include "host/jam/script_calls.h"
#include "host/jam/script_texts.h"
#include "host/jam/script_values.h"
#include <cstring>

namespace KYR::JAM {
namespace {
// Builds what a script finds when it starts: print and args among the globals, and below QVOpen
// the free functions, a constructor with a prototype for each class, and the enumerations.
// grow_tree first collects a Plan in plain C++, then hands it to grow, which runs as a protected
// call inside the interpreter. All constructors and prototypes are made before members are added,
// so that a prototype can be linked to that of its super class in whatever order the classes come.
// Each member's function carries its index into Interpreter::members, which is how call_member can
// tell them apart.
struct Function {
    const Member* member;
    std::string name;
};
struct Branch { // a class, and what its prototype gets of its own
    const Class* cls;
    std::vector<Function> functions{};
};
// Lives in the frame of grow_tree, outside of the protected call: an error in grow unwinds by
// longjmp, which would skip the destructors of vectors made in there.
struct Plan {
    std::vector<Branch> branches;
    std::vector<const Enumeration*> enumerations;
    const std::vector<std::string>& arguments;
    const ScriptCommand& command;
    std::vector<const Member*>& members;
};
} // namespace

// Leaves the object "QVOpen.Weld" of "QVOpen.Weld.Fillet" on the stack, making what is missing, and answers "Fillet".
static const char* push_place(duk_context* d, const char* path) {
    duk_push_global_object(d);
    // For "QVOpen.Weld.Fillet" the first round finds "QVOpen" in the global object and the second
    // "Weld" in that; then no dot is left. The answer points into the caller's text, which has to
    // outlive it.
    for (const char* dot; (dot = std::strchr(path, '.')); path = dot + 1) {
        const auto size = static_cast<duk_size_t>(dot - path);
        // A failed lookup still pushes undefined, hence the pop. Of the new object one reference
        // goes into the parent and the other stays for the next round.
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
    duk_push_string(d, "name");
    duk_push_string(d, b.cls->name.c_str());
    // Defined, not assigned, because the standard makes the name of a function read-only.
    duk_def_prop(d, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_FORCE);
    duk_push_object(d);
    // One reference becomes the property "prototype", the other goes to the stash. Wrappers take
    // theirs from the stash, so a script that overwrites the property does not change them.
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
    // Undefined when the super class is not among the classes; then the prototype keeps its
    // default parent. Both ways take one value off, and the indices -3 and -2 below rely on that.
    if (duk_is_object(d, -1))
        duk_set_prototype(d, -2);
    else
        duk_pop(d);
    for (const Function& f : b.functions) {
        duk_push_c_function(d, call_member, DUK_VARARGS);
        // The size is read before push_back, so it is the index of this member. Duktape keeps 16
        // bits of the number, which bounds how many members can be told apart.
        duk_set_magic(d, -1, static_cast<duk_int_t>(members.size()));
        members.push_back(f.member);
        // With the function on top, -3 is the constructor and -2 the prototype: members without a
        // receiver are called on the class itself. A later function of the same name replaces an
        // earlier one.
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
static void put_function(duk_context* d, const char* name, duk_c_function f, duk_idx_t arguments, int magic = 0) {
    duk_push_c_function(d, f, arguments);
    duk_set_magic(d, -1, magic);
    duk_put_prop_string(d, -2, name);
}
static void put_text(duk_context* d, const char* name, const std::string& text) {
    push_text(d, text);
    duk_put_prop_string(d, -2, name);
}
static void put_texts(duk_context* d, const char* name, const std::vector<std::string>& texts) {
    duk_push_array(d);
    for (std::size_t i = 0; i < texts.size(); ++i) {
        push_text(d, texts[i]);
        duk_put_prop_index(d, -2, static_cast<duk_uarridx_t>(i));
    }
    duk_put_prop_string(d, -2, name);
}
static void grow_command(duk_context* d, const ScriptCommand& command) { // the helpers make a function of it
    duk_push_object(d);
    put_text(d, "program", command.program);
    put_function(d, "fileOf", find_script, 1);
    put_text(d, "part", command.part);
    put_text(d, "partAsItWas", command.part_as_it_was);
    put_texts(d, "settings", command.settings);
    duk_put_prop_string(d, -2, "command");
}
static void grow_functions(duk_context* d) {
    put_function(d, "find", find_object, 2);
    put_function(d, "isNew", ask_is_new, 1);
    put_function(d, "ranges", join_ranges, 1);
    put_function(d, "number", read_size, 1, false);
    put_function(d, "length", read_size, 1, true);
    put_function(d, "exists", find_file, 1);
    put_function(d, "include", include_file, 1);
    put_function(d, "quietly", call_quietly, 1);
    put_function(d, "forEach", call_for_each, 2);
    const auto put_access = [&](const char* name, PropertyAccess access) {
        // All four take three arguments; Duktape fills up with undefined what a call leaves out.
        put_function(d, name, access_properties, 3, static_cast<int>(access));
    };
    put_access("getProperty", PropertyAccess::get_one);
    put_access("setProperty", PropertyAccess::set_one);
    put_access("getProperties", PropertyAccess::get_all);
    put_access("setProperties", PropertyAccess::set_all);
}
static duk_ret_t grow(duk_context* d, void* data) {
    auto& plan = *static_cast<Plan*>(data);
    duk_eval_string_noresult(d, list_functions);
    duk_push_global_object(d);
    for (const char* extra : {"Duktape", "CBOR", "performance"}) duk_del_prop_string(d, -1, extra);
    put_function(d, "print", print_line, DUK_VARARGS);
    put_texts(d, "args", plan.arguments);
    duk_push_object(d);
    grow_functions(d);
    grow_command(d, plan.command);
    duk_put_prop_string(d, -2, "QVOpen");
    // Has to come after QVOpen is in place: the helpers read its command, length and number, and
    // put functions of their own over them.
    duk_eval_string_noresult(d, helpers);
    grow_replay(d);

    for (const Branch& b : plan.branches) grow_class(d, b);
    for (const Branch& b : plan.branches) grow_members(d, b, plan.members);
    push_prototype(d, "QVOpen.QVObject");
    put_function(d, "toString", name_object, 0);
    duk_pop(d);
    // After the classes, because an enumeration may sit inside of one: push_place would otherwise
    // make a plain object there, and grow_class would then replace it together with the
    // enumeration.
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
        // The class's own members come after those of its interfaces, so that its own win where
        // names are equal.
        add(*c);
    }
    return out;
}

bool grow_tree(Interpreter& script) {
    // Braces evaluate from left to right, so the classes have been declared by the time the
    // enumerations are listed.
    Plan plan{plan_branches(), Enumeration::all(), script.options().args, script.options().command, script.members};
    script.classes_withdrawn = classes_withdrawn();
    bool grown = false;
    // With no results asked for, the error itself is dropped, and only the answer tells of it.
    script.run([&] { grown = duk_safe_call(script.context(), grow, &plan, 0, 0) == DUK_EXEC_SUCCESS; });
    return grown;
}
} // namespace KYR::JAM
