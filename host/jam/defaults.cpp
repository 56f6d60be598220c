// What a new builder is given: defaults by the names of its properties, in the units of the work part.
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/part/context.h"
#include "host/system/numbers.h"

namespace KYR::JAM {
// Prepares a new object: the sub-objects that its getters give are initialised first, then the
// defaults of its class are written, which are texts under dotted property paths. A path is
// followed through getters up to its last name, whose setter also says which type the text
// becomes. Reads call a getter's body directly, while writes go through invoke, the recorded call,
// so the journal is paused while defaults are set.
Value read_property(const Member& getter, tag_t t) {
    getter.cls->declare();
    Value v;
    if (const int code = getter.body(Tag{t}, {&v, 1})) ERROR_raise(code, "prop err");
    return v;
}
void write_property(const Member& setter, tag_t t, Value v) {
    if (const int code = invoke(setter, Tag{t}, {&v, 1})) ERROR_raise(code, "prop err");
}

template <class T> static Value read_number(const std::string& text) {
    const auto number = PlainNumber<T>(text);
    if (!number) wrong_kind("a number, not \"" + text + "\"");
    return *number;
}
static Value read_text(const Type& t, const std::string& text) {
    switch (t.kind) {
    case Kind::Int:
        return read_number<int>(text);
    case Kind::Double:
        return read_number<double>(text);
    case Kind::String:
        return text;
    case Kind::Logical:
        if (text == "1" || text == "true") return true;
        if (text == "0" || text == "false") return false;
        wrong_kind("true or false, not \"" + text + "\"");
    case Kind::Enum:
        for (const auto& [name, value] : t.enumeration->members)
            if (name == text) return value;
        wrong_kind(std::string(t.name) + ", not \"" + text + "\"");
    default:
        wrong_kind("a property that can be given as text");
    }
}

// For "FirstLeg.Value" the getter of FirstLeg gives an object, on which Value is then set; only
// the last name needs a setter.
void JAM_set_named_attribute_value(tag_t t, std::string_view path, const std::string& text) {
    const auto dot = path.find('.');
    const auto name = path.substr(0, dot);
    const Class* c = class_of(t);
    const Member* m = find_member(c, dot == path.npos ? Op::set : Op::get, name);
    if (!m) ERROR_raise(Fault::wrong_argument, (c ? c->name : "The object") + " has no property " + std::string(name));
    if (dot == path.npos)
        write_property(*m, t, read_text(m->args[0].type, text));
    else
        JAM_set_named_attribute_value(As<tag_t>::from(read_property(*m, t)), path.substr(dot + 1), text);
}

static void set_defaults(tag_t t, const Class& c) {
    if (c.defaults.empty()) return;
    const tag_t part = CONTEXT_ask_work_part();
    const bool inch = part && PART_ask_units(part) == 1;
    JournalPauser pauser;
    pauser.Pause();
    // A default without an inch text uses its metric one in inch parts too; without a work part
    // metric applies.
    for (const Default& d : c.defaults) JAM_set_named_attribute_value(t, d.name, inch && d.inch ? d.inch : d.metric);
}

// Goes up the chain of super classes, since the getter of a sub-object may stand in any of them. A
// getter that gives no object is passed over.
static void initialise_parts(tag_t t, Class* c, bool defaults) {
    for (; c; c = find_class(c->super)) {
        c->declare();
        for (const auto& m : c->members)
            if (m->op == Op::get && m->sub_object.value_or(false))
                if (const tag_t part = As<tag_t>::from(read_property(*m, t))) initialise(part, defaults);
    }
}

void initialise(tag_t t, bool defaults) {
    OM::Object* o = object(Tag{t});
    if (!o) ERROR_raise(Fault::null_object);
    Class* c = class_of(t);
    if (!c || c->init == Init::none) return;
    c->declare();
    if (c->init == Init::defaults_only) {
        if (defaults) set_defaults(t, *c);
        return;
    }
    auto* builder = dynamic_cast<Initialisable*>(o);
    // A builder can ask for defaults though the caller did not; its sub-builders then get them as
    // well.
    defaults = defaults || (builder && builder->needs_defaults());
    const auto mark = [&](bool on) {
        o->log();
        if (builder) builder->SetInitializing(on);
    };
    mark(true);
    try {
        // Sub-builders come first, so that a default such as "FirstLeg.Value" here replaces what
        // the sub-builder's own class has set.
        initialise_parts(t, c, defaults);
        if (defaults) set_defaults(t, *c);
    } catch (...) {
        mark(false);
        throw;
    }
    mark(false);
}
} // namespace KYR::JAM
