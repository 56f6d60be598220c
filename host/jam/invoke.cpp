// The recorded call of a member: every script, exported function and property written by name comes through here.
#include "host/jam/callback_state.h"
#include "host/jam/journal.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/jam/perishable.h"
#include "host/om/looking.h"
#include "host/om/undo.h"
#include "host/part/in_part.h"
#include "host/part/occurrence.h"
#include <cmath>

namespace KYR::JAM {
// Takes a member's call from its checks to its result. invoke() checks the receiver and the
// inputs, runs the body in the receiver's part and turns an exception into a code, while the
// journal words the call before the body and writes it afterwards. The shared state in calls holds
// the depth: a call is recorded at recorded_depth alone, so what a body calls in turn leaves no
// line, and CallbackStateManager moves that depth while a handler runs. journalled() looks a
// member up by name and turns a code back into an exception.
std::function<void(const std::string&)> observer;
std::function<bool(int)> JAM_had_exception;

static constexpr int deepest_call = 200; // commands that call back into scripts without end must not fill the stack
static CallState calls;
static std::unique_ptr<Journal> journal;
static struct {
    int code = 0;
    std::string text;
} last_failure;

CallState& call_state() { return calls; }
bool JAM_is_in_ja_call() { return calls.depth > 0; }
// The text of the last failure belongs to its code alone; another code gets the general text.
std::string failure_text(int code) { return code == last_failure.code ? last_failure.text : ERROR_decode(code); }

void journal_start(std::ostream& out) { journal = std::make_unique<Journal>(out); }
void journal_stop() { journal.reset(); }
void JournalPauser::Pause() {
    // calls.paused counts the pausers, so each adds itself once, however often Pause() is called.
    if (!std::exchange(m_paused, true)) ++calls.paused;
}
void JournalPauser::ReleasePause() {
    if (std::exchange(m_paused, false)) --calls.paused;
}

// Lets the calls that a handler makes be recorded: when a call at depth 1 runs one, recorded_depth
// becomes 2. Without an undo mark 0 is stored, since a mark that is present at all says that a
// handler runs.
CallbackStateManager::CallbackStateManager(tag_t exit_object)
    : m_recordedDepth(std::exchange(calls.recorded_depth, calls.depth + 1)), m_exceptions(std::uncaught_exceptions()),
      m_exitObject(std::exchange(calls.exit_object, exit_object)),
      m_markBefore(std::exchange(calls.mark_before_handler, UNDO_KY_ask_newest_mark().value_or(0))) {}
CallbackStateManager::~CallbackStateManager() {
    calls.recorded_depth = m_recordedDepth;
    calls.exit_object = m_exitObject;
    calls.mark_before_handler = m_markBefore;
    // More exceptions in flight than at the start mean that the handler itself is being left by
    // one.
    if (journal && calls.depth && std::uncaught_exceptions() > m_exceptions) journal->handler_failed();
}
void check_outside_handlers(const char* action) {
    if (calls.mark_before_handler)
        ERROR_raise(Fault::wrong_argument, std::string("A handler cannot ") + action + ": its command still runs");
}
// With mark 40 set before the handler, going back to 40 is refused and to 41 is allowed.
void check_since_handler(std::uint64_t undo_mark) {
    if (calls.mark_before_handler && undo_mark <= *calls.mark_before_handler)
        check_outside_handlers("take back what was done before it");
}
static bool is_exit_object(const Value& self) {
    const auto* t = std::get_if<Tag>(&self);
    return t && t->tag && t->tag == calls.exit_object;
}

static void step(const std::string& s) {
    if (observer) observer(s);
}
static void show_declaration(const Member& m) {
    step(m.op == Op::method ? "start_call " + m.name : m.op == Op::get ? "get " + m.name : "set " + m.name);
    if (m.substitution) step("use_string_substitution_fn " + std::string(m.substitution));
    if (m.superseded) step("set_method_attributes 1");
    if (!m.javascript.empty()) step("set_javascript_method " + m.javascript);
    step(m.receiver == Receiver::object ? "this_ptr" : m.receiver == Receiver::tag ? "this" : "this_implicit");
    for (const Argument& a : m.args)
        step((a.dir == Dir::in ? "in " : a.dir == Dir::out ? "out " : "result ") + a.journal);
    step("end_of_arguments");
}

static bool begins_with_one(const Member& m, std::initializer_list<std::string_view> words) {
    return std::ranges::any_of(words, [&](std::string_view word) { return m.name.starts_with(word); });
}
bool makes_something(const Member& m) {
    return m.op == Op::method && !m.args.empty() && m.args.back().dir != Dir::in &&
           begins_with_one(m, {"Create", "New", "Edit"});
}
static bool makes_builder(const Member& m) {
    return makes_something(m) && std::string_view(m.args.back().type.name).ends_with("Builder");
}
static bool only_asks(const Member& m) { // what it makes or remembers for its answer is no change
    // Goes by the name, so a member that changes the part must not begin with one of these words:
    // its body would run as a look.
    return m.op == Op::get || begins_with_one(m, {"Ask", "Get", "Has", "Is"});
}
static bool ends_a_look(const Member& m, const Value& self) {
    const auto* t = std::get_if<Tag>(&self);
    return t && m.name == "Destroy" && OM::has_only_looked(t->tag);
}
// A method that makes a builder hands it over with its defaults, or not at all.
static void initialise_created(const Member& m, std::span<Value> args) {
    if (!makes_something(m) || args.empty()) return;
    const auto* made = std::get_if<Tag>(&args.back());
    const Class* c = made && made->tag ? class_of(made->tag) : nullptr;
    if (!c || c->init == Init::none) return;
    try {
        initialise(made->tag, c->init == Init::defaults_only);
    } catch (...) {
        // The caller must not get the tag of a builder that is gone, so the result is emptied
        // before the error goes on.
        OM::destroy(OM::find(made->tag));
        args.back() = Tag{};
        throw;
    }
}
static void name_list(const Member& m, std::span<const Value> args) {
    if (args.empty() || !m.args.back().type.list) return;
    const auto* t = std::get_if<Tag>(&args.back());
    OM::Object* o = t ? OM::find(t->tag) : nullptr;
    if (!o) return;
    step("associate_list " + std::string(m.args.back().type.name));
    const UNDO_looking_scope no_change;
    if (auto* list = dynamic_cast<TypedList*>(o); list && o->ask_journal_class_name() != m.args.back().type.name)
        list->SetListClass(m.args.back().type.name, m.args.back().type.element);
}

// What an assembly shows is answered as it shows it; everything else is done in its own part.
static tag_t whose_part(const Value& self) {
    const auto* t = std::get_if<Tag>(&self);
    return t && !OCC_is_occurrence(t->tag) ? t->tag : 0;
}
static OM::Object* top_of(const Value& self) {
    const auto* t = std::get_if<Tag>(&self);
    OM::Object* o = t ? OM::find(t->tag) : nullptr;
    return o ? o->ask_top() : nullptr;
}
struct RunningCall {
    tag_t object; // the outermost one that the receiver belongs to
    // The running calls form a chain through their stack frames, so they must end in reverse
    // order.
    const RunningCall* const outer = std::exchange(calls.innermost, this);
    ~RunningCall() { calls.innermost = outer; }
};
static bool is_at_work(const OM::Object& o) {
    if (o.ask_tag() == calls.exit_object) return true;
    for (const RunningCall* c = calls.innermost; c; c = c->outer)
        if (c->object == o.ask_tag()) return true;
    return false;
}
static void check_receiver(const Member& m, const Value& self) {
    // This runs before invoke() makes its own RunningCall; otherwise a Destroy would find its own
    // object at work.
    if (const OM::Object* o = top_of(self); o && m.name == "Destroy" && is_at_work(*o))
        ERROR_raise(Fault::wrong_argument, "A handler cannot destroy the builder whose command still runs");
    const auto* t = std::get_if<Tag>(&self);
    if (t && t->tag && !OM::find(t->tag))
        ERROR_raise(Fault::wrong_argument, m.script_name() + ": its object was deleted or destroyed before");
    // A part of a perishable object is tested through its owners too.
    for (const OM::Object* o = t ? OM::find(t->tag) : nullptr; o; o = o->ask_owner())
        if (const auto* p = dynamic_cast<const Perishable*>(o)) p->CheckCall(m);
}

// What makes a value useless to any body: empty when nothing does.
static std::string flaw(const Type& t, const Value& v) {
    if (const auto* parts = std::get_if<Values>(&v)) {
        // Fields are tested by their own types, list elements by the type of one element. The
        // first flaw at any depth is the answer: a list of points with one NaN coordinate gives
        // "is no number".
        const Type element = t.one();
        for (std::size_t i = 0; i < parts->size(); ++i) {
            const bool field = !t.array && t.fields && i < t.fields->size();
            if (auto text = flaw(field ? (*t.fields)[i].type : element, (*parts)[i]); !text.empty()) return text;
        }
    }
    if (const auto* d = std::get_if<double>(&v); d && !std::isfinite(*d))
        return std::isnan(*d) ? "is no number" : "is not finite";
    if (const auto* i = std::get_if<int>(&v); i && t.enumeration && !member_of_value(t, *i))
        return "must be a value of " + t.enumeration->name + ", not " + std::to_string(*i);
    // Tag 0 passes, as null.
    if (const auto* o = std::get_if<Tag>(&v); o && o->tag && !OM::find(o->tag)) return "does not exist any more";
    return {};
}
static void check_arguments(const Member& m, std::span<const Value> args) {
    // Checks the inputs that stand before the first output, which ends the loop.
    for (std::size_t i = 0; i < args.size() && m.args[i].dir == Dir::in; ++i) {
        Type type = m.args[i].type;
        // any_value lifts just the enumeration test of the argument; numbers must still be finite
        // and objects must exist.
        if (m.any_value) type.enumeration = nullptr;
        if (const std::string text = flaw(type, args[i]); !text.empty())
            ERROR_raise(Fault::wrong_argument, m.script_name() + ": \"" + m.args[i].journal + "\" " + text);
    }
}

int code_of(const std::exception& e) {
    // An exception whose code is 0 counts as foreign too, since 0 would tell the caller of
    // invoke() that all went well.
    const auto* known = dynamic_cast<const Error::Exception*>(&e);
    return known && known->askCode() ? known->askCode() : Fault::foreign_exception;
}

// Inside of a catch block: the code of the error, unless somebody else wants to have the error itself.
static int acknowledge(const Member& m, const std::exception& e) {
    const int code = code_of(e);
    step("note_location " + std::string(m.cls->file) + ":" + std::to_string(m.line));
    // When the hook wants the error, it leaves invoke() as an exception: no code is returned, and
    // the call gets no line in the journal.
    if (JAM_had_exception && JAM_had_exception(code)) {
        if (dynamic_cast<const Error::Exception*>(&e)) throw;
        ERROR_raise(code, e.what());
    }
    if (code > 65) step("report");
    ERROR_acknowledge();
    step("mark_handled");
    last_failure = {code, e.what()};
    return code;
}

int invoke(const Member& m, const Value& self, std::span<Value> args) {
    m.cls->declare();
    // Tested before the depth grows and outside the try: 200 calls may run one within the other,
    // and the next one throws instead of returning a code.
    if (calls.depth == deepest_call) ERROR_raise(Fault::endless_calls);
    const struct Depth {
        Depth() { ++calls.depth; }
        ~Depth() { --calls.depth; }
    } depth;
    if (calls.depth == 1) last_failure = {};
    const bool record = journal && calls.depth == calls.recorded_depth && !calls.paused && !is_exit_object(self);
    Journal::Line line;
    int code = 0;
    try {
        if (observer) show_declaration(m);
        // Lines from inside another call are held until that call is known to have succeeded.
        if (record) journal->hold(calls.depth > 1);
        // Worded before the body runs, because afterwards the receiver may be gone, as after
        // Destroy.
        if (record) line = journal->word(m, self, args);
        check_receiver(m, self);
        check_arguments(m, args);
        {
            const RunningCall running{OM_ask_object_tag(top_of(self))};
            const InPartOf own(whose_part(self));
            // The scope reaches over initialise_created() as well, so giving a new builder its
            // defaults counts as part of the look.
            const UNDO_looking_scope until_it_commits(makes_builder(m) || only_asks(m) || ends_a_look(m, self));
            code = m.body(self, args);
            if (code == 0) initialise_created(m, args);
        }
        name_list(m, args);
    } catch (const std::exception& e) { code = acknowledge(m, e); }
    if (observer) step("end_call " + std::to_string(code));
    // The body may have stopped the journal, and handlers may have changed the holding, so both
    // are looked at again.
    if (record && journal) {
        journal->hold(calls.depth > 1);
        journal->write(std::move(line), m, args, code);
    }
    return code;
}

Value journalled(std::string_view cls, const Value& self, std::string_view script_name, Values args) {
    const Member* m = find_member(find_class(cls), script_name);
    if (!m) ERROR_raise(Fault::wrong_argument, std::string(cls) + " has no member " + std::string(script_name));
    // Makes room for outputs: two values for a member with two inputs and one result become three,
    // and the last is answered.
    args.resize(m->args.size());
    if (const int code = invoke(*m, self, args)) ERROR_raise(code, failure_text(code));
    return args.empty() || m->args.back().dir == Dir::in ? Value{} : args.back();
}
} // namespace KYR::JAM
