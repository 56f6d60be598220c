// The classes that loaded libraries describe, and the names that follow from their descriptions.
#include "host/jam/class.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/system/lasting.h"
#include <algorithm>
#include <charconv>
#include <map>

namespace KYR::JAM {

// ---- classes by name ----------------------------------------------------------------------------------------------

static Lasting<std::map<std::string, Class*, std::less<>>> classes;
static unsigned withdrawn = 0;
unsigned classes_withdrawn() { return withdrawn; }

Class::Class(const char* name_, const char* super_, std::uint32_t identity_, const char* file_)
    : name(name_), super(super_), identity(identity_), file(file_) {
    classes()[name] = this;
}
Class::~Class() {
    std::erase_if(classes(), [this](const auto& entry) { return entry.second == this; });
    ++withdrawn;
}

Class* find_class(std::string_view name) {
    const auto i = classes().find(name);
    return i == classes().end() ? nullptr : i->second;
}
std::vector<Class*> all_classes() {
    std::vector<Class*> out;
    for (const auto& [name, c] : classes()) out.push_back(c);
    return out;
}
Class* class_of(tag_t t, const char* declared) {
    const OM::Object* o = OM::find(t);
    Class* c = o ? find_class(o->ask_journal_class_name()) : nullptr;
    return c ? c : find_class(declared);
}
bool is_a(const Class* c, std::string_view name) {
    for (; c; c = find_class(c->super)) {
        if (c->name == name) return true;
        for (const std::string& i : c->interfaces)
            if (i == name || is_a(find_class(i), name)) return true;
    }
    return false;
}

const Member* find_member(const Class* c, Op op, std::string_view name) {
    for (; c; c = find_class(c->super))
        for (const auto& m : c->members)
            if (m->op == op && m->name == name) return m.get();
    return nullptr;
}
const Member* find_member(const Class* c, std::string_view script_name) {
    for (; c; c = find_class(c->super)) {
        const_cast<Class*>(c)->declare();
        for (const auto& m : c->members)
            if (m->script_name() == script_name) return m.get();
    }
    return nullptr;
}

// ---- names that follow from others --------------------------------------------------------------------------------

static char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
static char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

// "fillFaceHolestype" -> "fillfaceholestype", "start_dist_location" -> "startDistLocation"
static std::string journal_name(const std::string& print) {
    const bool underscores = print.find('_') != print.npos;
    std::string out;
    bool word = false;
    for (const char c : print) {
        if (c == '_')
            word = true;
        else
            out += std::exchange(word, false) ? upper(c) : underscores ? c : lower(c);
    }
    return out;
}
// "get_ExtendEdges" -> "GetExtendedges", "convert_legacy_selected" -> "ConvertLegacySelected"
static std::string script_words(const std::string& binding) {
    std::string out;
    bool word = true;
    for (const char c : binding) {
        if (c == '_')
            word = true;
        else
            out += std::exchange(word, false) ? upper(c) : lower(c);
    }
    return out;
}
// "X32JA_…" is member 32 of its class, and has a namesake; -1 without a number.
static int overload_number(const Member& m) {
    int n = -1;
    std::from_chars(m.symbol.data() + 1, m.symbol.data() + m.symbol.size(), n);
    return n;
}

std::string Member::automation_name() const { return (op == Op::get ? "Get" : op == Op::set ? "Set" : "") + name; }

static void name_accessor(Member& m, const Class& c) {
    if (m.print.empty()) {
        m.print = m.name;
        m.print[0] = lower(m.print[0]);
    }
    Argument& value = m.args.back();
    value.journal = journal_name(m.print);
    if (m.binding.ends_with("_" + m.name))
        if (const auto script = script_words(m.binding); script != m.automation_name()) m.javascript = script;
    if (!m.sub_object) {
        const bool settable = std::any_of(c.members.begin(), c.members.end(),
                                          [&](const auto& o) { return o->op == Op::set && o->name == m.name; });
        m.sub_object = value.type.kind == Kind::Ptr && !value.type.array && !settable;
    }
    if (*m.sub_object && std::string_view(value.type.name) != "QVOpen.Expression") m.printed = false;
}
// Only the first of several members with one name keeps it in scripts.
static void name_method(Member& m, const Class& c) {
    for (const auto& o : c.members)
        if (o.get() != &m && o->automation_name() == m.name && overload_number(*o) < overload_number(m))
            m.javascript = o->binding == m.binding ? m.name + "1" : script_words(m.binding);
}

void Class::declare() {
    if (std::exchange(m_declared, true)) return;
    for (const auto& m : members) {
        if (m->op == Op::method)
            name_method(*m, *this);
        else
            name_accessor(*m, *this);
        // The classes of typed lists have no file of their own; they stay, since several classes may share one.
        for (const Argument& a : m->args)
            if (a.type.list && !find_class(a.type.name)) new Class(a.type.name, a.type.list, 0, "");
    }
}
} // namespace KYR::JAM
