// Prints automation objects member by member. Nothing that is read here appears in the journal.
#include "host/jam/test_print.h"
#include "host/jam/identifier.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/system/numbers.h"
#include "host/system/xml.h"
#include <iostream>

namespace KYR::JAM {
static struct {
    std::ostream* out = &std::cout;
    int depth = 0;
} printer;

void JAM_test_set_output(std::ostream& out) {
    printer.out = &out;
    printer.depth = 0;
}

using Attributes = std::vector<std::pair<const char*, std::string>>;
static void element(std::string_view name, const Attributes& attributes, std::string_view end) {
    std::ostream& out = *printer.out;
    out << std::string(2 * static_cast<std::size_t>(printer.depth), ' ') << '<' << name;
    for (const auto& [key, value] : attributes) out << ' ' << key << "=\"" << XmlEscaped(value, "&<\"\n") << '"';
    out << end << '\n';
}
static void open(std::string_view name, const Attributes& attributes) {
    element(name, attributes, ">");
    ++printer.depth;
}
static void close(std::string_view name) {
    --printer.depth;
    element("/" + std::string(name), {}, ">");
}

void JAM_test_print_tag_start(tag_t t, const std::string& name, int type) {
    const Class* c = class_of(t);
    open("object", {{"name", name}, {"class", c ? c->name : ""}, {"type", std::to_string(type)}});
}
void JAM_test_print_tag_end() { close("object"); }
void JAM_test_print_method_start(const std::string& name) { open("method", {{"name", name}}); }
void JAM_test_print_method_end(const std::string&) { close("method"); }
void JAM_test_print_error(const std::string& name, int code) {
    element("error", {{"name", name}, {"code", std::to_string(code)}}, "/>");
}

static std::string object_text(tag_t t, const char* declared) {
    if (!t) return "null";
    const Class* c = class_of(t, declared);
    const auto identifier = Autotest::m_objectDetails ? try_identifier(t) : std::nullopt;
    return (c ? c->name : declared) + (identifier ? " " + *identifier : "");
}
static std::string plain_text(const Type& t, const Value& v) {
    if (const auto* b = std::get_if<bool>(&v)) return *b ? "true" : "false";
    if (const auto* i = std::get_if<int>(&v)) {
        const char* member = member_of_value(t, *i);
        return member ? member : std::to_string(*i);
    }
    if (const auto* d = std::get_if<double>(&v)) return number_text(WithoutNoise(*d));
    if (const auto* s = std::get_if<std::string>(&v)) return *s;
    if (const auto* o = std::get_if<Tag>(&v)) return object_text(o->tag, t.name);
    return "";
}
static void print(const std::string& name, const Type& t, const Value& v, int type, const std::string& tolerance = {}) {
    const auto* parts = std::get_if<Values>(&v);
    const std::string kind = std::to_string(type);
    if (!parts) {
        Attributes all{{"name", name}, {"type", kind}, {"value", plain_text(t, v)}};
        if (!tolerance.empty()) all.emplace_back("tolerance", tolerance);
        return element("param", all, "/>");
    }
    const bool fields = !t.array && t.fields && t.fields->size() == parts->size();
    const char* const frame = fields ? "struct" : "array";
    const std::string type_name = t.name;
    open(frame, {{"name", fields ? type_name.substr(type_name.rfind('.') + 1) : name}, {"type", kind}});
    for (std::size_t i = 0; i < parts->size(); ++i)
        if (fields)
            print((*t.fields)[i].name, (*t.fields)[i].type, (*parts)[i], 2);
        else
            print(std::to_string(i), t.one(), (*parts)[i], type);
    close(frame);
}
void JAM_test_print_param(const std::string& name, const Value& v, int type, double tolerance, bool absolute) {
    print(name, Type{Kind::Int}, v, type, tolerance > 0 ? number_text(tolerance) + (absolute ? "" : " relative") : "");
}
void JAM_test_print_param_enum(const std::string& name, const std::string& member, int type) {
    print(name, Type{Kind::String}, member, type);
}

// A getter that fails is reported, and printing goes on.
static bool read(const Member& m, tag_t t, Value& v) {
    int code = 0;
    try {
        code = m.body(Tag{t}, {&v, 1});
    } catch (const std::exception&) { code = ERROR_acknowledge(); }
    if (code) JAM_test_print_error(m.automation_name(), code);
    return code == 0;
}
static void print_as(Class* c, tag_t t) {
    if (!c || !Autotest::APIPrintEnabled(c->name)) return;
    c->declare();
    for (const auto& m : c->members) {
        if (m->op == Op::set || !m->printed || m->print.empty()) continue; // a method says under which name
        JAM_test_print_method_start(m->automation_name());
        if (Value v; read(*m, t, v)) print(m->print, m->args[0].type, v, m->args[0].dir == Dir::out ? 1 : 0);
        JAM_test_print_method_end(m->automation_name());
    }
    if (Autotest::m_subobjectNesting)
        for (const auto& m : c->members)
            if (Value v; m->op == Op::get && m->sub_object.value_or(false) && read(*m, t, v))
                if (const tag_t part = As<tag_t>::from(v)) test_print(part, m->print.c_str());
    print_as(find_class(c->super), t);
    for (const std::string& i : c->interfaces) print_as(find_class(i), t);
}
void test_print(tag_t t, const char* name) {
    if (name) JAM_test_print_tag_start(t, name);
    print_as(class_of(t), t);
    if (name) JAM_test_print_tag_end();
}
} // namespace KYR::JAM
