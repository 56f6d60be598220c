// From a call in a script to the recorded call of a member, and back with results or an error.
#include "host/jam/script_calls.h"
#include "host/jam/fault.h"
#include "host/jam/identifier.h"
#include "host/jam/interpreter.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/jam/property.h"
#include "host/jam/replay.h"
#include "host/jam/script_values.h"
#include "host/jam/wording.h"
#include "host/part/context.h"
#include "host/part/unit.h"
#include "host/system/files.h"
#include "host/system/numbers.h"
#include "host/system/ranges.h"
#include "host/ui/ahead.h"
#include "host/ui/observer.h"
#include <algorithm>
#include <cstdio>
#include <filesystem>

namespace KYR::JAM {
std::string (*advise)(const std::string&, tag_t) = nullptr;

// ---- calling a member ---------------------------------------------------------------------------------------------

namespace {
// Failures live outside of the frames that the interpreter may unwind.
struct Failure {
    int code = 0;
    std::string text{};
    bool is_missing = false; // the object of a journal is, not in this part

    void set(int c, std::string t) {
        code = c;
        text = std::move(t);
    }
    template <class F> void catch_from(const F& f) {
        try {
            f();
        } catch (const std::exception& e) {
            set(code_of(e), e.what());
        } catch (...) { // of a library beneath: it must not end the program, which has unsaved parts
            set(Fault::foreign_exception, ERROR_decode(Fault::foreign_exception));
        }
    }
};
struct Call {
    const Member& member;
    Value self{};
    Values args{};
    Failure failure{};
    tag_t first_object = 0; // its first argument, when that is one
};
enum Outcome : int { leave = -2, thrown = -1 }; // otherwise the number of results

// False: an error is on top.
template <class F> bool reads(duk_context* d, const F& f) { return safely<0>(d, f) && (duk_pop(d), true); }
template <class F> int gives(duk_context* d, const F& push) { return safely<1>(d, push) ? 1 : thrown; }
} // namespace

// What it would edit, or null. Of undefined, as where a list has no such entry, it would silently make a new object.
static bool gives_builder(const Member& m) {
    return std::ranges::any_of(m.args, [](const Argument& a) {
        return a.dir != Dir::in && a.type.name && std::string_view(a.type.name).ends_with("Builder");
    });
}
static void read_arguments(duk_context* d, Call& c) {
    c.failure.catch_from([&] {
        const Member& m = c.member;
        const duk_idx_t given = duk_get_top(d);
        if (m.receiver != Receiver::none) {
            duk_push_this(d);
            c.self = Tag{tag_of(d, -1)};
            duk_pop(d);
        }
        if (given) c.first_object = tag_of(d, 0);
        duk_idx_t next = 0;
        c.args.resize(m.args.size());
        for (std::size_t i = 0; i < m.args.size(); ++i) {
            if (m.args[i].dir != Dir::in) continue;
            const duk_idx_t at = next++;
            const bool lacks_object = at < given && duk_is_undefined(d, at) && gives_builder(m);
            if (!lacks_object && pull(d, at < given ? at : DUK_INVALID_INDEX, m.args[i].type, c.args[i])) continue;
            const char* const flaw = at >= given               ? "missing"
                                     : duk_is_undefined(d, at) ? "undefined" // such as a misspelled value
                                                               : "of the wrong kind";
            if (at) c.first_object = 0; // which is not to blame
            std::string& seen = c.failure.text;
            if (at < given && !duk_is_undefined(d, at)) take_text(d, at, seen);
            if (duk_is_string(d, at)) seen = '"' + seen + '"'; // "0.5" is no number
            return c.failure.set(Fault::wrong_argument, m.script_name() + ": \"" + m.args[i].journal + "\" is " + flaw +
                                                            ": expected " + type_text(m.args[i].type) +
                                                            (lacks_object ? ", or null" : "") +
                                                            (seen.empty() ? "" : ", not " + seen));
        }
    });
}

static duk_ret_t finish(duk_context* d, int outcome) { // no C++ object lives any more, so that this may unwind
    if (outcome == leave) Interpreter::of(d).leave();
    return outcome == thrown ? duk_throw(d) : outcome;
}
static Outcome throw_failure(duk_context* d, const Failure& failure) {
    safely<1>(d, [&] { // short of memory, that error is left instead
        duk_push_error_object(d, DUK_ERR_ERROR, "%s", "");
        push_text(d, failure.text);
        duk_put_prop_string(d, -2, "message");
        duk_push_int(d, failure.code);
        duk_put_prop_string(d, -2, "code");
        duk_push_boolean(d, failure.is_missing);
        duk_put_prop_string(d, -2, "isMissing");
    });
    return thrown;
}
static void push_results(duk_context* d, const Call& c) {
    const auto& args = c.member.args;
    const auto count = std::count_if(args.begin(), args.end(), [](const Argument& a) { return a.dir != Dir::in; });
    if (count != 1) duk_push_object(d);
    for (std::size_t i = 0; i < args.size(); ++i) {
        if (args[i].dir == Dir::in) continue;
        push(d, args[i].type, c.args[i]);
        if (count != 1) duk_put_prop_string(d, -2, args[i].journal.c_str());
    }
}

// An error becomes the failure; a machine fault ends the script.
template <class F> static void run_guarded(Interpreter& script, Failure& failure, const F& f) {
    const CallState before = call_state();
    auto run = [&] { failure.catch_from(f); };
    if (survives_faults(run)) return;
    call_state() = before;
    script.end(Interpreter::End::fault);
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
    if (!reads(d, [&] { read_arguments(d, c); })) return thrown;
    const std::string* missing = missing_for(d, c.member, c.self);
    if (!missing) missing = missing_for(d, c.member, c.args);
    if (missing) c.failure = {Fault::wrong_argument, *missing, true};
    if (!c.failure.code) {
        run_guarded(script, c.failure, [&] {
            if (const int code = invoke(c.member, c.self, c.args)) c.failure.set(code, failure_text(code));
        });
    }
    if (script.must_end()) return leave;
    if (c.failure.code && c.first_object && advise)
        run_guarded(script, c.failure, [&] { c.failure.text += advise(c.member.script_name(), c.first_object); });
    if (c.failure.code) return throw_failure(d, c.failure);
    if (gives(d, [&] { push_results(d, c); }) == thrown) return thrown;
    return c.member.args.empty() || c.member.args.back().dir == Dir::in ? 0 : 1;
}
duk_ret_t call_member(duk_context* d) { // no C++ object lives where the interpreter unwinds
    Interpreter& script = Interpreter::of(d);
    const int outcome = run_call(d, script);
    if (outcome == leave) script.leave();
    if (outcome != thrown) return outcome;
    return fail(d, called_as(*script.members[static_cast<std::size_t>(duk_get_current_magic(d))]));
}

// ---- properties by name -------------------------------------------------------------------------------------------

namespace {
struct PropertyCall {
    PropertyAccess access;
    tag_t object = 0;
    std::string cls{}, name{};
    Property::List values{};
    Failure failure{};

    bool of_one() const { return access == PropertyAccess::get_one || access == PropertyAccess::set_one; }
    bool writes() const { return access == PropertyAccess::set_one || access == PropertyAccess::set_all; }
};
} // namespace

static void read_names(duk_context* d, PropertyCall& c) {
    c.object = tag_of(d, 0);
    if (duk_is_string(d, 0)) take_text(d, 0, c.cls);
    if (c.of_one()) take_text(d, 1, c.name);
}
// The values as they are; for writing a list only the names and types.
static void look_up(PropertyCall& c) {
    if (c.access == PropertyAccess::get_all && !c.object && find_class(c.cls)) {
        c.values = Property::GetProperties(c.cls);
        return;
    }
    const Class* cls = class_of(c.object);
    if (!cls) ERROR_raise(Fault::null_object);
    if (c.access == PropertyAccess::get_all)
        c.values = Property::GetProperties(c.object);
    else if (c.access == PropertyAccess::set_all)
        c.values = Property::GetSettable(cls->name);
    else if (const auto value = Property::GetProperty(c.object, c.name))
        c.values = {{c.name, *value}};
    else if (c.writes())
        ERROR_raise(Fault::wrong_argument, cls->name + " has no property \"" + c.name + "\"");
}
static void read_values(duk_context* d, PropertyCall& c) {
    c.failure.catch_from([&] {
        for (auto& [name, property] : c.values) {
            if (c.of_one())
                duk_dup(d, 2);
            else if (!duk_get_prop_string(d, 1, name.c_str()))
                name.clear(); // the list does not hold it
            if (!name.empty() && !pull(d, -1, property.type, property.value))
                return c.failure.set(Fault::wrong_argument, "The value for \"" + name + "\" is of the wrong kind");
            duk_pop(d);
        }
    });
}
static void write_values(const PropertyCall& c) {
    try {
        if (!c.of_one()) return Property::SetProperties(c.object, c.values);
        if (Property::SetProperty(c.object, c.name, c.values[0].second.value) == 0) return;
    } catch (const Error::Exception& e) { ERROR_raise(e.askCode(), failure_text(e.askCode())); } // what the setter said
    ERROR_raise(Fault::wrong_argument,
                "The property \"" + c.name + "\" is an object of its own and cannot be replaced");
}
static void push_values(duk_context* d, const PropertyCall& c) {
    if (!c.of_one()) duk_push_object(d);
    for (const auto& [name, property] : c.values) {
        push(d, property.type, property.value);
        if (!c.of_one()) duk_put_prop_string(d, -2, name.c_str());
    }
    if (c.of_one() && c.values.empty()) duk_push_undefined(d);
}

static int run_property_call(duk_context* d, Interpreter& script) noexcept {
    const Interpreter::Command command(script);
    PropertyCall c{static_cast<PropertyAccess>(duk_get_current_magic(d))};
    if (!reads(d, [&] { read_names(d, c); })) return thrown;
    run_guarded(script, c.failure, [&] { look_up(c); });
    if (c.writes() && !c.failure.code && !script.must_end()) {
        if (!reads(d, [&] { read_values(d, c); })) return thrown;
        if (!c.failure.code) run_guarded(script, c.failure, [&] { write_values(c); });
    }
    if (script.must_end()) return leave;
    if (c.failure.code) return throw_failure(d, c.failure);
    if (c.writes()) return 0;
    return gives(d, [&] { push_values(d, c); });
}
duk_ret_t access_properties(duk_context* d) { return finish(d, run_property_call(d, Interpreter::of(d))); }

// ---- the other functions ------------------------------------------------------------------------------------------

template <class F> static int run_command(duk_context* d, const F& f) noexcept {
    const Interpreter::Command command(Interpreter::of(d));
    int outcome = thrown;
    Failure failure;
    failure.catch_from([&] { outcome = f(); });
    return failure.code ? throw_failure(d, failure) : outcome;
}
template <class F> static duk_ret_t answer(duk_context* d, const F& f) { return finish(d, run_command(d, f)); }
static int gives_text(duk_context* d, const std::string& text) {
    return gives(d, [&] { push_text(d, text); });
}

duk_ret_t see_as_class(duk_context* d) {                                              // QVOpen.Weld.WeldManager(part)
    if (Interpreter::of(d).replays && duk_is_function(d, 0)) return duk_dup(d, 0), 1; // a stand-in
    const tag_t t = tag_of(d, 0);
    duk_push_current_function(d);
    const duk_idx_t cls = duk_get_top_index(d);
    duk_get_prop_string(d, cls, "name");
    const char* const name = duk_get_string(d, -1);
    if (is_a(find_class(name), "QVOpen.TaggedObjectCollection") && !is_a(class_of(t), "QVOpen.Part"))
        return duk_type_error(d, "%s needs a part, such as QVOpen.find(\"\")", name);
    if (!t) return duk_type_error(d, "%s needs an object; \"seam help %s\" says where to get one", name, name);
    Interpreter::of(d).met.emplace(name);
    duk_push_object(d);
    duk_push_uint(d, t);
    duk_put_prop_string(d, -2, tag_key);
    duk_get_prop_string(d, cls, "prototype");
    duk_set_prototype(d, -2);
    return 1;
}

// A script that looks for "SPW1" or "Base" was given the wrong word of a listing.
static std::string hint_for(std::string_view name) {
    const bool is_identifier =
        name.size() > 1 && (name[0] == 'O' || name[0] == 'C') && name[1] >= '0' && name[1] <= '9';
    const bool names_part = name.find(':') != name.npos;
    return is_identifier || names_part ? "" : "; welds and bodies go by their O name in \"seam show\", such as O12";
}
struct Wanted { // journals say what they mean by a number: another part may have something else there
    std::string name{}, what{};
    bool is_new = false; // made by the journal itself
};
static std::string worded(const std::string& what) { return (what.ends_with(" face") ? "a " : "") + what; }
static void check_is(tag_t found, const Wanted& wanted, bool replays) {
    if (wanted.what.empty() ? found || !replays || wanted.name.empty() : found && is_described(found, wanted.what))
        return;
    const std::string is = found ? describe_numbered(found) : "";
    ERROR_raise(Fault::wrong_argument, "This script was recorded for another part: it means " +
                                           (wanted.what.empty() ? "" : worded(wanted.what) + " by ") + wanted.name +
                                           ", which " +
                                           (!found       ? "does not exist"
                                            : is.empty() ? "is something else"
                                                         : "is " + worded(is)) +
                                           " here");
}
static void read_wanted(duk_context* d, Wanted& wanted) {
    take_text(d, 0, wanted.name);
    if (duk_is_string(d, 1)) take_text(d, 1, wanted.what); // a number when the map() of a list calls
    wanted.is_new = wanted.what.starts_with("new");
    if (wanted.is_new) wanted.what.erase(0, 4);
}
duk_ret_t find_object(duk_context* d) {
    const int outcome = run_command(d, [d]() -> int {
        Wanted wanted;
        if (!reads(d, [&] { read_wanted(d, wanted); })) return thrown;
        const std::string& name = wanted.name;
        const bool replays = Interpreter::of(d).replays;
        tag_t found = find_identifier(name, wanted.what);
        if (replays && has_new_number(found) != wanted.is_new) found = 0;
        check_is(found, wanted, replays);
        if (!found)
            ERROR_raise(
                Fault::wrong_argument,
                name.empty()
                    ? "There is no work part: name one after the script, as in seam run SCRIPT.js PART.prt, or let "
                      "it call QVOpen.PartCollection.SetWork(PART)"
                    : "There is no object \"" + name + "\"" + hint_for(name));
        return gives(d, [&] { push_object(d, found, ""); });
    });
    return outcome == thrown ? fail(d, "find") : outcome;
}

duk_ret_t ask_is_new(duk_context* d) {
    return answer(d, [d] {
        const tag_t t = tag_of(d, 0);
        duk_push_boolean(d, t && is_new(t));
        return 1;
    });
}
duk_ret_t name_object(duk_context* d) {
    return answer(d, [d] {
        duk_push_this(d);
        const tag_t t = tag_of(d, -1);
        duk_pop(d);
        const Class* c = class_of(t);
        const std::string name = try_identifier(t).value_or("");
        return gives_text(d, !name.empty() ? name : "[" + (c ? c->name : "an object that is gone") + "]");
    });
}

duk_ret_t print_line(duk_context* d) {
    return answer(d, [d]() -> int {
        std::string line, word;
        const auto read = [&] {
            for (duk_idx_t i = 0; i < duk_get_top(d); ++i) {
                take_text(d, i, word);
                line += (i ? " " : "") + word;
            }
        };
        if (!reads(d, read)) return thrown;
        if (const auto& print = Interpreter::of(d).options().print)
            print(line);
        else
            std::fwrite((line += '\n').data(), 1, line.size(), stdout);
        return 0;
    });
}
duk_ret_t join_ranges(duk_context* d) {
    return answer(d, [d]() -> int {
        std::vector<std::string> names;
        const auto read = [&] {
            for (duk_uarridx_t i = 0; i < duk_get_length(d, 0); ++i) {
                duk_get_prop_index(d, 0, i);
                take_text(d, -1, names.emplace_back());
                duk_pop(d);
            }
        };
        return reads(d, read) ? gives_text(d, STR_join_ranges(names)) : int{thrown};
    });
}

// A length as its writer means it, who sees the part that is shown, in the units of the part at work.
static double read_length(const std::string& text) {
    const tag_t shown = CONTEXT_ask_root_part(), work = CONTEXT_ask_work_part();
    const auto length = work ? PART_read_length(text, shown) : WrittenNumber(text);
    return !length ? NAN : work ? PART_convert_length(*length, shown, work) : *length;
}
duk_ret_t read_size(duk_context* d) {
    return answer(d, [d]() -> int {
        std::string text;
        if (!reads(d, [&] { take_text(d, 0, text); })) return thrown;
        const bool is_length = duk_get_current_magic(d);
        duk_push_number(d, WithoutNoise(is_length ? read_length(text) : WrittenNumber(text).value_or(NAN)));
        return 1;
    });
}
duk_ret_t find_file(duk_context* d) {
    return answer(d, [d]() -> int {
        std::string file;
        if (!reads(d, [&] { take_text(d, 0, file); })) return thrown;
        duk_push_boolean(d, CFI_ask_file_exist(file));
        return 1;
    });
}

// The file of a function that is being called; -1 is the running one itself.
static bool take_caller(duk_context* d, duk_int_t level, std::string& file) {
    duk_inspect_callstack_entry(d, level);
    const bool exists = duk_is_object(d, -1);
    if (exists) {
        duk_get_prop_string(d, -1, "function");
        duk_get_prop_string(d, -1, "fileName");
        take_text(d, -1, file);
        duk_pop_2(d);
    }
    duk_pop(d);
    return exists;
}

duk_ret_t find_script(duk_context* d) {
    return answer(d, [d]() -> int {
        std::string name;
        std::vector<std::string> callers;
        const auto read = [&] {
            take_text(d, 0, name);
            for (duk_int_t level = -2; take_caller(d, level, callers.emplace_back()); --level) {}
        };
        if (!reads(d, read)) return thrown;
        for (const std::filesystem::path caller : callers)
            if (const std::string file = std::filesystem::path(caller).replace_filename(name).string();
                CFI_ask_file_exist(file))
                return gives_text(d, file);
        return gives_text(d, name);
    });
}
duk_ret_t include_file(duk_context* d) {
    answer(d, [d]() -> int { // leaves the file as a function
        std::string file, by;
        if (!reads(d, [&] { take_text(d, 0, file), take_caller(d, -2, by); })) return thrown;
        file = std::filesystem::path(by).replace_filename(file).string();
        const std::string source = ReadTextFile(file);
        return gives(d, [&] {
            push_text(d, file);
            duk_compile_lstring_filename(d, 0, source.data(), source.size());
        });
    });
    duk_call(d, 0);
    return 0;
}

static void call_with_entry(duk_context* d, std::size_t i) { // of the list, and the function behind it
    duk_dup(d, 1);
    duk_get_prop_index(d, 0, static_cast<duk_uarridx_t>(i));
    duk_push_uint(d, static_cast<duk_uint_t>(i));
    duk_call(d, 2);
    duk_pop(d);
}
static int run_ahead(duk_context* d, std::size_t next, std::size_t count) noexcept {
    Interpreter& script = Interpreter::of(d);
    const int outcome = run_command(d, [&] {
        Ahead::Try(next, count, "joints", [&](std::size_t i) {
            JournalPauser journal;
            journal.Pause();
            script.run([&] {
                safely<0>(d, [&] { call_with_entry(d, i); });
                duk_pop(d);
            });
        });
        return 0;
    });
    return script.must_end() ? leave : outcome;
}
static duk_ret_t go_through(duk_context* d) {
    constexpr duk_double_t worth_copies = 50; // milliseconds
    const duk_double_t start = duk_get_now(d);
    const std::size_t count = duk_get_length(d, 0);
    const bool is_outermost = Interpreter::of(d).rows == 1;
    if (is_outermost) Ahead::Remember();
    for (std::size_t i = 0; i < count; ++i) {
        if (is_outermost && duk_get_now(d) - start > worth_copies) finish(d, run_ahead(d, i, count));
        call_with_entry(d, i);
    }
    return 0;
}
duk_ret_t call_for_each(duk_context* d) {
    duk_push_c_function(d, go_through, 2);
    duk_insert(d, 0);
    ++Interpreter::of(d).rows;
    const duk_int_t outcome = duk_pcall(d, 2);
    if (!--Interpreter::of(d).rows) Ahead::Stop();
    return outcome == DUK_EXEC_SUCCESS ? 0 : duk_throw(d);
}
duk_ret_t call_quietly(duk_context* d) {
    UI::Observer* const usual = UI::SetObserver(nullptr);
    const duk_int_t outcome = duk_pcall(d, 0);
    UI::SetObserver(usual);
    return outcome == DUK_EXEC_SUCCESS ? 1 : duk_throw(d);
}
} // namespace KYR::JAM
