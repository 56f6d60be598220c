// What scripts can do with a class: its members with their types, values and defaults, as the automation tables tell.
#include "app/commands.h"
#include "host/jam/manager.h"
#include "host/system/error.h"
#include "host/system/text.h"
#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <set>

using namespace KYR::JAM;

namespace {
using Line = std::array<std::string, 3>; // name, type, and for a property its default

std::string type_text(const Type& t) {
    if (t.array) return "[" + type_text(t.one()) + "]";
    static const std::map<Kind, const char*> plain{{Kind::Int, "whole number"},      {Kind::Double, "number"},
                                                   {Kind::Logical, "true or false"}, {Kind::String, "text"},
                                                   {Kind::Function, "function"},     {Kind::Plain, "any value"}};
    if (const auto i = plain.find(t.kind); i != plain.end()) return i->second;
    if (t.kind != Kind::Struct) return t.name;
    std::string fields;
    for (const Field& f : *t.fields) fields += (fields.empty() ? "{" : ", ") + std::string(f.name);
    return fields + "}";
}

std::string call(const Member& m) { // "CreateFilletBuilder(feature)"
    std::string in;
    for (const Argument& a : m.args)
        if (a.dir == Dir::in) in += (in.empty() ? "" : ", ") + a.journal;
    return m.script_name() + "(" + in + ")";
}

class Help {
  public:
    explicit Help(const Class& c) : m_class(c) {}

    void print() {
        std::printf("%s\n", m_class.name.c_str());
        for (Class* maker : all_classes()) {
            maker->declare();
            for (const auto& m : maker->members)
                if (m->op == Op::method && !m->superseded && !m->args.empty() && m->args.back().dir == Dir::result &&
                    m->args.back().type.name == m_class.name && !m->args.back().type.array)
                    std::printf("from %s%s.%s\n", maker->name.c_str(),
                                m->receiver == Receiver::tag ? "(QVOpen.find(\"\"))" : "", call(*m).c_str());
        }
        for (const Class* c = &m_class; c; c = find_class(c->super)) {
            print_members(*c);
            for (const std::string& i : c->interfaces)
                if (const Class* interface = find_class(i)) print_members(*interface);
        }
        if (!m_enumerations.empty()) std::printf("\nValues\n");
        for (const Enumeration* e : m_enumerations) {
            std::string values;
            for (const auto& [name, value] : e->members) values += (values.empty() ? "" : ", ") + name;
            std::printf("  %s: %s\n", e->name.c_str(), values.c_str());
        }
    }

  private:
    std::string default_of(const Member& getter) const {
        for (const Default& d : m_class.defaults)
            if (std::string_view name(d.name); name.substr(0, name.find('.')) == getter.name) {
                if (getter.args[0].type.kind == Kind::Logical) return *d.metric == '0' ? "= false" : "= true";
                return "= " + std::string(d.metric) + (d.inch ? std::string("; in inch parts ") + d.inch : "");
            }
        return {};
    }
    Line property(const Class& c, const Member& getter) const {
        const bool writable = std::any_of(c.members.begin(), c.members.end(),
                                          [&](const auto& m) { return m->op == Op::set && m->name == getter.name; });
        return {(writable ? "Get/Set" : "Get") + getter.script_name().substr(3), type_text(getter.args[0].type),
                default_of(getter)};
    }
    static Line method(const Member& m) {
        std::string types;
        for (const Argument& a : m.args)
            types += (types.empty() ? "" : "; ") + std::string(a.dir == Dir::in ? "" : "gives ") + a.journal + ": " +
                     type_text(a.type);
        return {call(m), types, {}};
    }
    void print_members(const Class& c) {
        const_cast<Class&>(c).declare();
        std::vector<Line> lines;
        for (const auto& m : c.members) {
            if (m->superseded || m->op == Op::set) continue;
            lines.push_back(m->op == Op::get ? property(c, *m) : method(*m));
            for (const Argument& a : m->args)
                if (a.type.enumeration) m_enumerations.insert(a.type.enumeration);
        }
        if (lines.empty()) return;
        std::printf("\n%s\n", &c == &m_class ? "Members" : ("As a " + c.name).c_str());
        std::array<std::size_t, 2> width{};
        for (const Line& l : lines)
            for (std::size_t i = 0; i < width.size(); ++i)
                if (l[i].size() <= 50) width[i] = std::max(width[i], l[i].size());
        for (const Line& l : lines) {
            std::string text = "  " + l[0];
            for (std::size_t i = 0; i < width.size() && !l[i + 1].empty(); ++i)
                text += std::string(l[i].size() < width[i] ? width[i] - l[i].size() + 2 : 2, ' ') + l[i + 1];
            std::printf("%s\n", text.c_str());
        }
    }

    const Class& m_class;
    std::set<const Enumeration*> m_enumerations;
};
} // namespace

void help(const std::string& name) {
    std::string near;
    for (const Class* c : all_classes()) {
        const std::string short_name = c->name.substr(c->name.rfind('.') + 1);
        if (STR_compare_i(name, c->name) == 0 || STR_compare_i(name, short_name) == 0) return Help(*c).print();
        if (c->name.find(name) != c->name.npos) near += "\n  " + c->name;
    }
    if (near.empty()) ERROR_raise(Fault::wrong_argument, "Scripts know no class " + name);
    std::printf("Classes with %s in their names:%s\n", name.c_str(), near.c_str());
}
