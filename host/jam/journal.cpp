// Words calls and names their objects: by an earlier result, as a part of a named object, or by identifier.
#include "host/jam/journal.h"
#include "host/jam/common_types.h"
#include "host/jam/identifier.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/jam/replay.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <ostream>

namespace KYR::JAM {
// Writes recorded calls as JavaScript that can be replayed. word() runs before the body and builds
// the call's text, with declarations for objects that have no variable yet; write() runs after it,
// names the results and puts out the lines. m_names leads from an object to its variable, while
// m_points and m_lists let points and whole lists be handed on by variable too. Lines from within
// another call are held, and the outcome of the outer call decides whether they and their names
// stay.
std::string number_text(double d) {
    if (std::isnan(d)) return "NaN";
    if (std::isinf(d)) return d > 0 ? "Infinity" : "-Infinity";
    char text[40];
    return {text, std::to_chars(text, text + sizeof text, d).ptr};
}

const char* member_of_value(const Type& t, int n) {
    if (t.enumeration)
        for (const auto& [name, value] : t.enumeration->members)
            if (value == n) return name.c_str();
    return nullptr;
}

// A class "X.Fillet" gives fillet1, then fillet2. The count goes along so that take_back() can
// return an unused number.
Journal::Variable Journal::new_variable(std::string_view cls) {
    std::string name(cls.substr(cls.rfind('.') + 1)); // npos + 1 is the beginning
    if (name[0] >= 'A' && name[0] <= 'Z') name[0] = static_cast<char>(name[0] - 'A' + 'a');
    int& count = m_counts[name];
    return {name + std::to_string(++count), &count};
}

// The getter call that gives `part` from an object that has a name already.
static std::string path_from_owner(const OM::Object& owner, tag_t part) {
    // Looks through the class and those above it. The bodies of the getters are called directly,
    // not through invoke(), so the search itself is not recorded.
    for (Class* c = class_of(owner.ask_tag()); c; c = find_class(c->super)) {
        c->declare();
        for (const auto& m : c->members) {
            if (m->op != Op::get || !m->sub_object.value_or(false)) continue;
            Value v;
            if (m->body(Tag{owner.ask_tag()}, {&v, 1}) == 0 && As<tag_t>::from(v) == part)
                return "." + m->script_name() + "()";
        }
    }
    return {};
}

std::string Journal::object(tag_t t, const char* declared) {
    if (!t) return "null";
    const OM::Object* o = OM::find(t);
    // A converted weld has other methods, which a script sees when it finds it again.
    const auto known = m_names.find(t);
    // A deleted object keeps its variable, so a call about it can still be worded.
    if (known != m_names.end() && (!o || known->second.cls == class_of(t))) return known->second.variable;
    if (!o) throw Nameless{};
    std::string source;
    if (const OM::Object* owner = o->ask_owner(); owner && m_names.contains(owner->ask_tag()))
        if (const auto path = path_from_owner(*owner, t); !path.empty())
            source = m_names.at(owner->ask_tag()).variable + path;
    if (source.empty()) {
        const auto identifier = try_identifier(t);
        // word() catches this and writes a remark in place of the call.
        if (!identifier) throw Nameless{};
        std::string what = describe_numbered(t);
        // A new "Body" is worded as "new Body", and a new object without a description as "new".
        if (has_new_number(t)) what.insert(0, what.empty() ? "new" : "new ");
        source = "QVOpen.find(" + quoted(*identifier) + (what.empty() ? "" : ", " + JAM::quoted(what)) + ")";
    }
    const Class* c = class_of(t, declared);
    const auto [variable, count] = new_variable(c ? c->name : "Object");
    m_line.declarations += "var " + variable + " = " + source + ";\n";
    m_line.declared.emplace_back(t, count);
    name(t, variable);
    return variable;
}
void Journal::name(tag_t t, const std::string& variable) {
    m_names[t] = {variable, class_of(t)};
    // Names given while holding must go again if the outer call fails, since the lines that
    // declare them are then dropped.
    if (m_holding) m_namedInHeld.push_back(t);
}
void Journal::take_back(const Line& line) { // the objects that it was to name
    // A name left behind would stand for a variable that no line declares. Its number becomes free
    // for the next one.
    for (const auto& [object, count] : line.declared) {
        m_names.erase(object);
        --*count;
    }
}
void Journal::release(bool keep) {
    if (keep)
        m_file << m_held.view();
    else
        for (const tag_t t : m_namedInHeld) m_names.erase(t);
    m_held.str({});
    m_namedInHeld.clear();
    m_handlerFailed = false;
}

static bool is_point(const Type& t) { return !t.array && std::string_view(t.name) == As<Point3>::type().name; }

std::string Journal::text(const Type& t, const Value& v) {
    const std::string literal = literal_text(t, v);
    // Points have no tag, so they are recognised by equal text: if a call answered the point 1, 2,
    // 3, a later input with the same coordinates is written as that variable.
    const auto answered = is_point(t) ? m_points.find(literal) : m_points.end();
    return answered == m_points.end() ? literal : answered->second;
}
// Whoever hands on all that one call has made means all, also where another part has more of them.
std::string Journal::whole_list(const Values& objects) const {
    const auto name_of = [&](const Value& v) {
        const auto* o = std::get_if<Tag>(&v);
        const auto known = o ? m_names.find(o->tag) : m_names.end();
        return known == m_names.end() ? "" : known->second.variable;
    };
    const std::string first = objects.empty() ? "" : name_of(objects[0]), list = first.substr(0, first.find('['));
    const auto size = m_lists.find(list);
    // With results1 holding three objects, exactly its elements 0, 1 and 2 in this order give
    // results1; two of them or another order give nothing. A list of one is left to the name of
    // its element.
    if (size == m_lists.end() || size->second < 2 || size->second != objects.size()) return {};
    for (std::size_t i = 0; i < objects.size(); ++i)
        if (name_of(objects[i]) != list + "[" + std::to_string(i) + "]") return {};
    return list;
}
std::string Journal::literal_text(const Type& t, const Value& v) {
    if (const auto* a = std::get_if<Values>(&v)) {
        // slice() hands over a copy, so the journal's own list keeps its order and length for
        // later lines.
        if (const std::string list = whole_list(*a); t.array && !list.empty()) return list + ".slice()";
        std::string out;
        for (std::size_t i = 0; i < a->size(); ++i) {
            if (i) out += ", ";
            if (t.array)
                out += text(t.one(), (*a)[i]);
            else
                out += (*t.fields)[i].name + (": " + text((*t.fields)[i].type, (*a)[i]));
        }
        return t.array ? "[" + out + "]" : "{" + out + "}";
    }
    if (const auto* b = std::get_if<bool>(&v)) return *b ? "true" : "false";
    if (const auto* i = std::get_if<int>(&v)) {
        const char* member = member_of_value(t, *i);
        return member ? std::string(t.name) + "." + member : std::to_string(*i);
    }
    if (const auto* d = std::get_if<double>(&v)) return number_text(*d);
    if (const auto* s = std::get_if<std::string>(&v)) return quoted(*s);
    if (const auto* o = std::get_if<Tag>(&v)) return object(o->tag, t.name);
    return "null"; // nothing, or a function
}

std::string Journal::call(const Member& m, const Value& self, std::span<const Value> args) {
    std::string out = m.cls->name;
    if (m.receiver != Receiver::none) {
        const tag_t t = As<tag_t>::from(self);
        const std::string receiver = object(t, m.cls->name.c_str());
        // When the object's class does not have the member's class at or above it, the receiver is
        // wrapped, as in Class(variable).
        out = is_a(class_of(t, m.cls->name.c_str()), m.cls->name) ? receiver : m.cls->name + "(" + receiver + ")";
    }
    out += "." + m.script_name() + "(";
    for (std::size_t i = 0; i < args.size() && m.args[i].dir == Dir::in; ++i)
        out += (i ? ", " : "") + text(m.args[i].type, args[i]);
    return out + ")";
}
static bool is_about_new_objects(const Value& self, std::span<const Value> args) {
    const auto is_one = [](const Value& v) {
        const auto* t = std::get_if<Tag>(&v);
        return t && t->tag && is_new(t->tag);
    };
    return is_one(self) || std::ranges::any_of(args, is_one);
}
Journal::Line Journal::word(const Member& m, const Value& self, std::span<const Value> args) {
    // object() adds declarations to m_line while call() puts the text together, so it must start
    // empty.
    m_line = {};
    m_line.is_about_new = is_about_new_objects(self, args);
    try {
        m_line.call = call(m, self, args);
    } catch (const Nameless&) {
        // Variables declared before the nameless object turned up stay, since their declarations
        // are still written.
        m_line.declarations +=
            "// " + m.cls->name + "." + m.script_name() + ": not recorded, a script could not find its objects\n";
    } catch (...) {
        take_back(m_line);
        throw;
    }
    return std::exchange(m_line, {});
}

// f(object, its place in the value, such as "", "[0]" or ".csys", whether a list holds it)
template <class F>
static void each_object(const Type& t, const Value& v, const std::string& place, bool listed, const F& f) {
    if (const auto* o = std::get_if<Tag>(&v); o && o->tag) f(o->tag, place, listed);
    const auto* parts = std::get_if<Values>(&v);
    for (std::size_t i = 0; parts && i < parts->size(); ++i) {
        if (t.array)
            each_object(t.one(), (*parts)[i], place + "[" + std::to_string(i) + "]", true, f);
        else if (t.fields)
            each_object((*t.fields)[i].type, (*parts)[i], place + "." + (*t.fields)[i].name, listed, f);
    }
}

// Gives names to what the call has given, and answers the variable that holds it; empty when there is nothing to name.
// What was there before this session is left out of lists: in another part it may stand in another place, or be gone,
// so it goes by its own name.
std::string Journal::name_results(Line& line, const Member& m, std::span<const Value> args) {
    std::string variable;
    // Points are kept by their text, but not while holding: release() takes back the names of
    // objects and no points.
    if (!args.empty() && m.args.back().dir != Dir::in && is_point(m.args.back().type) && !m_holding)
        return m_points[literal_text(m.args.back().type, args.back())] = new_variable(m.args.back().type.name).name;
    const auto use = [&](tag_t t, const std::string& place) {
        if (m_names.contains(t)) return;
        if (variable.empty()) {
            // An object that is the whole answer names the variable by its class; parts of an
            // answer share one called results1, results2 and so on.
            const Class* c = place.empty() ? class_of(t, m.args.back().type.name) : nullptr;
            variable = new_variable(c ? std::string_view(c->name) : "results").name;
        }
        name(t, variable + place);
    };
    const auto outputs =
        std::count_if(m.args.begin(), m.args.end(), [](const Argument& a) { return a.dir != Dir::in; });
    const auto* list = outputs == 1 && m.args.back().type.array ? std::get_if<Values>(&args.back()) : nullptr;
    if (list && !m.args.back().type.fields) {
        std::vector<tag_t> made;
        for (const Value& v : *list)
            if (const auto* t = std::get_if<Tag>(&v); t && t->tag && is_new(t->tag)) made.push_back(t->tag);
        // Places count the new objects alone, as the filter leaves them: of an old, a new and
        // another new one, the last two become [0] and [1], and the count is 2.
        for (std::size_t i = 0; i < made.size(); ++i) use(made[i], "[" + std::to_string(i) + "]");
        if (!variable.empty()) m_lists[variable] = made.size();
        // The filter is left out when the call is about new objects and all that it gave is new.
        if (!line.is_about_new || made.size() < list->size()) line.call += ".filter(QVOpen.isNew)";
        line.counts = m.args.back().journal + ": " + std::to_string(made.size());
        return variable;
    }
    for (std::size_t i = 0; i < args.size(); ++i) {
        if (m.args[i].dir == Dir::in) continue;
        bool is_used = false;
        // With several outputs the variable holds a field for each, so a place may read
        // .bodies[0].
        each_object(m.args[i].type, args[i], outputs > 1 ? "." + m.args[i].journal : "", false,
                    [&](tag_t t, const std::string& place, bool listed) {
                        // What a making call lists is named even if it was there before. The count
                        // below covers the full list, which no filter shortens here.
                        if (listed && !makes_something(m) && !is_new(t)) return;
                        is_used |= listed;
                        use(t, place);
                    });
        if (is_used && m.args[i].type.array)
            line.counts += (line.counts.empty() ? "" : ", ") + m.args[i].journal + ": " +
                           std::to_string(std::get<Values>(args[i]).size());
    }
    return variable;
}

Journal::Journal(std::ostream& out) : m_file(out) {
    out << "QVOpen.replay(";
    if (const char* units = units_at_work()) out << '"' << units << '"';
    out << ");\n";
}
void Journal::write(Line line, const Member& m, std::span<const Value> args, int code) {
    // name_results() may add a filter to line.call; a call that fails or names nothing is written
    // without it.
    const std::string plain = line.call;
    const std::string variable = code || plain.empty() ? "" : name_results(line, m, args);
    out() << line.declarations;
    if (plain.empty()) {
    } else if (code && m_handlerFailed && !m_holding) // without the handler it would succeed
        out() << "// " << plain << "; was refused by a handler\n";
    else if (code)
        out() << "try { " << plain << "; } catch (e) { if (e.code !== " << code << " && !e.isMissing) throw e; }\n";
    else {
        // A function stands as null in the written call, so the replay says that its answers are
        // missing.
        const bool hands_over_a_function =
            std::ranges::any_of(m.args, [](const Argument& a) { return a.type.kind == Kind::Function; });
        if (hands_over_a_function)
            out() << "print('Functions are not written down: what that of " << m.script_name()
                  << " answered is missing here');\n";
        if (variable.empty())
            out() << plain << ";\n";
        else if (line.counts.empty())
            out() << "var " << variable << " = " << line.call << ";\n";
        else
            out() << "var " << variable << " = QVOpen.counted(" << line.call << ", {" << line.counts << "});\n";
    }
    // A call that is not held settles the held lines: after success they go to the file, after a
    // failure they are forgotten.
    if (!m_holding) release(code == 0);
    m_file.flush(); // a journal is most wanted after a crash
}
} // namespace KYR::JAM
