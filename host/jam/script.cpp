// Runs a script from its source to its end, and words what went wrong.
#include "host/jam/script.h"
#include "host/jam/manager.h"
#include "host/jam/script_tree.h"
#include "host/jam/script_values.h"
#include "host/jam/statements.h"
#include "host/system/text.h"
#include <algorithm>
#include <charconv>
#include <sstream>

namespace KYR::JAM {
static std::string worded(const std::string& file, int line, int code, const std::string& text) {
    return file + (line ? ":" + std::to_string(line) : "") + ": " +
           (code ? "error " + std::to_string(code) + ": " : "") + text;
}
ScriptError::ScriptError(std::string f, int l, int c, std::string t)
    : std::runtime_error(worded(f, l, c, t)), file(std::move(f)), line(l), code(c), text(std::move(t)) {}

namespace {
struct Job {
    const std::string& source;
    const std::string& file;
    std::string piece{}; // of the source, that is run now
    bool compiled = false, failed = false;
    int line = 0, code = 0;
    std::string text{}, stack{};
};
} // namespace

static duk_ret_t execute(duk_context* d, void* data) {
    Job& job = *static_cast<Job*>(data);
    push_text(d, job.file);
    duk_compile_lstring_filename(d, 0, job.piece.data(), job.piece.size());
    job.compiled = true;
    duk_call(d, 0);
    return 0;
}
static duk_ret_t read_error(duk_context* d, void* data) { // any value may have been thrown
    Job& job = *static_cast<Job*>(data);
    if (!duk_is_error(d, 0)) return take_text(d, 0, job.text), 0;
    duk_get_prop_string(d, 0, "code");
    job.code = duk_get_int(d, -1);
    if (job.code) duk_get_prop_string(d, 0, "message");
    take_text(d, job.code ? -1 : 0, job.text);
    duk_get_prop_string(d, 0, "stack");
    take_text(d, -1, job.stack);
    duk_get_prop_string(d, 0, "lineNumber");
    job.line = duk_get_int(d, -1);
    return 0;
}

// The innermost call that lies in the script or in one that it includes: "    at name (file:12)". The error's own line
// may be one of the interpreter's.
static std::pair<std::string, int> place_of(const Job& job) {
    std::istringstream stack(job.stack);
    for (std::string call; std::getline(stack, call);) {
        const auto open = call.find(" ("), colon = call.rfind(':');
        if (!call.starts_with("    at ") || colon == call.npos || open >= colon) continue;
        const std::string file = call.substr(open + 2, colon - open - 2);
        int line = 0;
        std::from_chars(&call[colon + 1], call.data() + call.size(), line);
        if (line && (file == job.file || file.ends_with(".js"))) return {file, line};
    }
    return {job.file, 0};
}

static bool is_too_long(const Job& job) { return job.failed && !job.compiled && job.text.starts_with("RangeError"); }

// The interpreter does not tell whose member a script has called in vain. A class itself stands before the name in the
// source; an object is one of those that the script has got.
static std::vector<const Class*> asked_classes(const Job& job, const Interpreter& script, const std::string& name) {
    std::vector<const Class*> out;
    for (const Class* c : all_classes())
        if (job.text.ends_with("of [object Function])")
                ? job.source.find(c->name + '.' + name) != std::string::npos
                : std::ranges::any_of(script.met, [c](const auto& met) { return is_a(find_class(met), c->name); }))
            out.push_back(c);
    return out;
}

// "GetCount of QVOpen.Toy.FilletBuilder"; a name that several of the classes have goes without them.
static std::string members_alike(const std::vector<const Class*>& classes, const std::string& name) {
    std::map<std::string, std::set<std::string>> owners;
    for (const Class* c : classes)
        for (const auto& m : c->members)
            if (STR_compare_i(name, m->script_name()) == 0 && name != m->script_name())
                owners[m->script_name()].insert(c->name);
    std::string out;
    for (const auto& [member, of] : owners)
        out += (out.empty() ? "" : " or ") + member + (of.size() == 1 ? " of " + *of.begin() : "");
    return out;
}

// What most often is behind an error of the language: a member in another spelling, or newer words than scripts have.
static std::string advice(const Job& job, const Interpreter& script, int line) {
    if (job.text.starts_with("SyntaxError")) {
        std::istringstream lines(job.source);
        std::string at;
        for (int i = 0; i < line; ++i) std::getline(lines, at);
        for (const char* newer : {"=>", "`", "let ", " of "})
            if (at.find(newer) != std::string::npos) return "; scripts are ECMAScript 5: they have var and function()";
        return {};
    }
    if (job.text.ends_with("alloc failed")) return "; a text or list is too long, or all of them are together";
    if (is_too_long(job)) return "; a single function or statement can't be as long as this one";
    constexpr std::string_view member = "(property '"; // "undefined not callable (property 'SetFirstLeg' of …)"
    const auto quote = job.text.find(member), from = quote + member.size();
    if (quote == std::string::npos) return {};
    const std::string name = job.text.substr(from, job.text.find('\'', from) - from);
    const std::vector<const Class*> asked = asked_classes(job, script, name);
    if (const std::string alike = members_alike(asked, name); !alike.empty()) return "; did you mean " + alike + "?";
    for (const Class* c : asked)
        for (const auto& m : c->members)
            if (m->op == Op::get && std::string_view(m->args[0].type.name) == "QVOpen.Expression" &&
                STR_compare_i(name, "Set" + m->script_name().substr(3)) == 0)
                return "; an expression takes its value with " + m->script_name() + "().SetFormula(5)";
    if (job.text.ends_with("of [object Function])"))
        return "; a class needs an object, such as QVOpen.Weld.WeldManager(QVOpen.find(\"\"))";
    for (const Class* c : all_classes())
        for (const auto& m : c->members)
            if (m->receiver == Receiver::none && m->script_name() == name)
                return "; it is called without an object, as " + c->name + "." + name;
    return "; \"seam help CLASS\" lists the members of a class, and \"seam help " + name + "\" looks for that name";
}

// False when the interpreter cannot take this piece; nothing of it has run then.
static bool run_piece(Interpreter& script, Job& job, std::string piece) {
    job.piece = std::move(piece);
    job.compiled = job.failed = false;
    job.line = job.code = 0;
    job.stack.clear();
    script.run([&] {
        duk_context* d = script.context();
        job.failed = duk_safe_call(d, execute, &job, 0, 1) != DUK_EXEC_SUCCESS;
        if (job.failed)
            duk_safe_call(d, read_error, &job, 1, 0);
        else
            duk_pop(d);
    });
    return job.compiled || !job.failed;
}

static void run_in_pieces(Interpreter& script, Job& job, const std::string& source,
                          const std::vector<std::size_t>& starts) {
    constexpr std::size_t most = 4000;
    const std::size_t end = starts.size() - 1;
    std::size_t lines = 0; // before the piece; as empty ones they keep the numbers of its own
    for (std::size_t from = 0, to = 0; from < end && script.ended() == Interpreter::End::none; from = to) {
        to = std::min(from + most, end);
        const auto piece = [&] { return source.substr(starts[from], starts[to] - starts[from]); };
        while (!run_piece(script, job, std::string(lines, '\n') + piece()) && is_too_long(job) && to > from + 1)
            to = from + (to - from) / 2;
        if (job.failed) return;
        const std::string done = piece();
        lines += static_cast<std::size_t>(std::ranges::count(done, '\n'));
    }
}
// The interpreter takes only so many names and numbers at once. What is longer, such as the journal of a thousand
// welds, runs in pieces of whole statements, which share their variables and functions.
static void run_long(Interpreter& script, Job& job) {
    const Statements s(job.source);
    for (const std::string& name : s.variables) run_piece(script, job, "var " + name);
    run_in_pieces(script, job, s.functions, s.starts);
    if (!job.failed) run_in_pieces(script, job, s.others, s.starts);
}

void run_script(const std::string& source, const std::string& file, const ScriptOptions& options) {
    const auto script = std::make_shared<Interpreter>(options);
    if (!grow_tree(*script)) throw ScriptError(file, 0, 0, "There is not enough memory for scripts");
    script->source = source;
    Job job{source, file};
    if (!run_piece(*script, job, source) && is_too_long(job)) run_long(*script, job);
    if (script->ended() == Interpreter::End::none && job.failed) {
        const auto [place, line] = place_of(job);
        throw ScriptError(place, line, job.code, job.text + (job.code ? "" : advice(job, *script, line)));
    }
    switch (script->ended()) {
    case Interpreter::End::none:
        return;
    case Interpreter::End::stopped:
        throw ScriptError(file, 0, 0, "The script was stopped");
    case Interpreter::End::out_of_time:
        throw ScriptError(file, 0, 0, "The script takes too long; does it end at all?");
    case Interpreter::End::fault:
        throw ScriptError(file, 0, 65, "A command broke down; do not save the part");
    }
}
} // namespace KYR::JAM
