// What scripts can do with a class: its members with their types, values and defaults, and where its objects come from.
#include "app/commands.h"
#include "app/help_texts.h"
#include "host/builder/on_path_dim.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/jam/property.h"
#include "host/jam/wording.h"
#include "host/part/context.h"
#include "host/system/files.h"
#include "host/system/library.h"
#include "host/system/text.h"
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <map>
#include <set>
#include <sstream>
#include <utility>

namespace fs = std::filesystem;
using namespace KYR::JAM;
using namespace HelpTexts;

namespace {
// ---- words --------------------------------------------------------------------------------------------------------

std::string call(const Member& m) { // "CreateFilletBuilder(feature)"
    // Only what the caller passes in is listed. Results are left to outcome() and method().
    std::string in;
    for (const Argument& a : m.args)
        if (a.dir == Dir::in) in += (in.empty() ? "" : ", ") + a.journal;
    return m.script_name() + "(" + in + ")";
}
bool is_of_part(const Member& m) { // of a class that stands for a part, such as the weld manager
    // Such a class is reached by a tag but descends from neither class of objects, so there is no
    // object to name. whole_call() therefore writes the part as its argument, and make_one() hands
    // over the part's own tag.
    return m.receiver == Receiver::tag && !is_a(m.cls, "QVOpen.TaggedObject") && !is_a(m.cls, "QVOpen.IQVObject");
}
std::string whole_call(const Member& m) {
    // Three forms: a member without receiver is called on the class name, one of a part's manager
    // on the manager of the part, and the rest can only be described, as "GetFirstleg() of a" and
    // the class.
    if (m.receiver == Receiver::none) return m.cls->name + "." + call(m);
    return is_of_part(m) ? m.cls->name + "(QVOpen.find(\"\"))." + call(m) : call(m) + " of a " + m.cls->name;
}

std::string outcome(const Member& m) { // " gives QVOpen.Weld.FilletBuilder"
    std::string out;
    // The first result is led in by " gives " and later ones by " and "; without results the text
    // stays empty, so it can be appended to any call.
    for (const Argument& a : m.args)
        if (a.dir != Dir::in) out += (out.empty() ? " gives " : " and ") + type_text(a.type);
    return out;
}

bool is_called_by_class(const Member& m) { return m.receiver == Receiver::none || is_of_part(m); }

// Methods whose last argument is a result of exactly this type. Arrays and properties don't count
// here; print_holders() looks for those. The pointers belong to the classes, and the members found
// have at least one argument, on which can_edit() and make_one() rely.
std::vector<const Member*> makers(const std::string& type) {
    std::vector<const Member*> out;
    for (const Class* c : all_classes())
        for (const auto& m : c->members)
            if (m->op == Op::method && !m->superseded && !m->args.empty() && m->args.back().dir == Dir::result &&
                m->args.back().type.name == type && !m->args.back().type.array)
                out.push_back(m.get());
    return out;
}
bool can_edit(const Member& m) { // the builder is for the weld that it is given, or for a new one
    // Needs at least one argument, which members from makers() have. Where the result is the only
    // one, its direction is not "in" and the answer is false.
    const Argument& first = m.args[0];
    return m.name.starts_with("Create") && m.name.ends_with("Builder") && first.dir == Dir::in && !first.type.array;
}

// ---- defaults -----------------------------------------------------------------------------------------------------

// A builder as scripts get it, in a part that is never saved; 0 for what is no builder.
tag_t make_one(const Class& c, tag_t part) {
    // Ends the search at once for a class that can't be made.
    if (c.init == Init::none) return 0;
    // Tries the makers in turn until one works. A maker that sits on a part's manager gets the
    // part; for another, the object that carries it is made first by the same function, so a
    // builder held by a builder is reached step by step.
    for (const Member* m : makers(c.name)) {
        if (!m->name.starts_with("Create") && !m->name.starts_with("New")) continue;
        const tag_t self = is_of_part(*m) ? part : make_one(*m->cls, part);
        // Whole numbers and enumerations are set to 0, other arguments keep their empty state. For
        // a builder that takes a weld this asks for a new one. The last slot receives the result.
        Values args(m->args.size());
        for (std::size_t i = 0; i < args.size(); ++i)
            if (m->args[i].type.kind == Kind::Int || m->args[i].type.kind == Kind::Enum) args[i] = 0;
        // invoke() gives 0 on success. With any other code, or without an object to call it on,
        // the next maker gets its turn.
        if (self && invoke(*m, Tag{self}, args) == 0) return std::get<Tag>(args.back()).tag;
    }
    return 0;
}

// Nine digits hide the noise of binary fractions: 0.30000000000000004 reads 0.3. A whole number is
// shown by its name where the type knows one for it, else as digits. A value of another kind, such
// as an object, gives an empty text, which default_text() takes as no default.
std::string value_text(const Type& type, const Value& value) {
    if (const auto* b = std::get_if<bool>(&value)) return *b ? "true" : "false";
    if (const auto* d = std::get_if<double>(&value)) return fmt::format("{:.9g}", *d);
    if (const auto* s = std::get_if<std::string>(&value)) return *s;
    const auto* i = std::get_if<int>(&value);
    const char* member = i ? member_of_value(type, *i) : nullptr;
    return member ? member : i ? std::to_string(*i) : "";
}

bool has_word(const std::string& name, std::initializer_list<const char*> words) {
    // The name is put into capitals before the search, so the words have to be given in capitals.
    // They match anywhere in the name: "Firstlegangle" has ANGLE.
    return std::ranges::any_of(words, [&](const char* word) { return STR_make_uc(name).find(word) != name.npos; });
}
struct Default {
    std::string text;
    // Points to a literal, so copies may outlive the builder. Empty means that the value came from
    // no formula, and type_of() then judges by other signs.
    const char* measure = ""; // "length", or what else the number counts
};
const char* measure_of(const KYR::EXP_expression& e) {
    return e.ask_unit() == KYR::Unit::length ? "length" : e.ask_unit() == KYR::Unit::angle ? "angle" : "number";
}
Default default_of(tag_t builder, const std::string& property) try {
    // Reads the property from a live builder. A missing property and an exception both end in an
    // empty Default, so one that can't be read doesn't stop the listing of the others.
    const auto found = KYR::Property::GetProperty(builder, property);
    if (!found) return {};
    const auto* object = std::get_if<Tag>(&found->value);
    // An object may hold its number in two ways: a place on a path holds an expression, or the
    // object is an expression itself. For any other object, and for plain values, formula stays
    // null.
    const auto* place = object ? KYR::OM::find_as<OnPathDimBuilder>(object->tag) : nullptr;
    const auto* formula = place    ? place->GetExpression()
                          : object ? KYR::OM::find_as<EXP_expression>(object->tag)
                                   : nullptr;
    // Leaves the measure empty, as nothing here tells what the number counts.
    if (!formula) return {value_text(found->type, found->value)};
    // The measure comes from the unit of the expression. A place on a path is a length, and it
    // also matters from which end: that is taken from the place itself, or from END in the name,
    // as in "Enddist".
    return {value_text(found->type, formula->ask_value()), !place ? measure_of(*formula)
                                                           : place->IsFromEnd() || has_word(property, {"END"})
                                                               ? "length from the end"
                                                               : "length from the start"};
} catch (const std::exception&) { return {}; } // it can't be read before something is picked

// Plain numbers tell by their names, and by their defaults in inch parts, whether they are lengths or angles.
std::string measure_by_name(const std::string& name) {
    // The order decides where a name has several of these words: "NumberLength" is a number
    // although it has LENGTH, and "Angletolerance" an angle although it has TOLERANCE.
    if (has_word(name, {"NUMBER", "RATIO", "FACTOR", "PERCENT", "COUNT", "PARAMETER"})) return "number";
    if (has_word(name, {"ANGLE"})) return "angle";
    const bool is_length = has_word(name, {"DISTANCE", "LENGTH", "WIDTH", "HEIGHT", "RADIUS", "DIAMETER", "TOLERANCE",
                                           "THICK", "SPACING", "OFFSET", "DEPTH", "BASE", "OPENING", "LOOSE",
                                           "LOCATION", "COORDINATE", "GAP", "SIZE", "SEMIM"});
    // What matches no word counts as a plain number, which keeps the hint about units away from
    // it.
    return is_length ? "length" : "number";
}

using Defaults = std::map<std::string, Default>; // by property
Defaults ask_defaults(Class& builder, int units) {
    // Help passes 0 for the metric part and 1 for the one in inches.
    const tag_t part = PART_create("the part.prt", units);
    // Has to come before make_one(), so that the builder finds this part at work.
    CONTEXT_set_root_part_quiet(part);
    Defaults out;
    // Where no builder can be made the map stays empty, and type_of() goes by type and name alone.
    // The walk begins at the class itself, and emplace() keeps the first entry, so a property that
    // a base class has too is entered once.
    if (const tag_t made = make_one(builder, part))
        for (const Class* c = &builder; c; c = find_class(c->super))
            for (const auto& m : c->members)
                if (m->op == Op::get && !m->superseded) out.emplace(m->name, default_of(made, m->name));
    // Closed only after the values were read. The map holds texts and literals, nothing that
    // belongs to the part.
    PART_close(part);
    return out;
}

// ---- enumerations and structures ----------------------------------------------------------------------------------

using Explained = std::map<std::string, std::string>; // by their names
void explain(const Type& t, Explained& all) {         // with those that it holds
    // Types come up again and again among the members; one entry serves them all.
    if (all.contains(t.name)) return;
    std::string text;
    const auto add = [&](const std::string& name) { text += (text.empty() ? "" : ", ") + name; };
    if (t.enumeration)
        for (const auto& [name, value] : t.enumeration->members) add(name);
    else if (t.kind == Kind::Struct) {
        // A plain field is listed by name alone, while arrays, objects and structures also show
        // their type: a structure may read "{Count, Point: ...}". The types of the fields are
        // explained in turn, so that a reader finds each enumeration or structure that is
        // mentioned.
        for (const Field& f : *t.fields) {
            const bool is_plain = !f.type.array && f.type.kind != Kind::Tag && f.type.kind != Kind::Struct;
            add(f.name + (is_plain ? "" : ": " + type_text(f.type)));
            explain(f.type, all);
        }
        // Put round the text once the fields are joined, since add() sets a comma wherever the
        // text isn't empty.
        text = "{" + text + "}";
        // Lists only functions that are called on a class name, as these need no object first.
        for (const Member* m : makers(t.name))
            if (m->receiver == Receiver::none) text += "\n    from " + whole_call(*m);
    } else
        return;
    // Reached for enumerations and structures alone; other types leave above and get no line under
    // Values.
    all[t.name] = text;
}

// ---- a class ------------------------------------------------------------------------------------------------------

using Line = std::array<std::string, 3>; // name, type, and for a property its default

class Help {
  public:
    // Asks for the defaults twice, in a metric part and then in one in inches. Comparing the two
    // shows which plain numbers scale with the units and so are lengths.
    explicit Help(Class& c) : m_class(c), m_metric(ask_defaults(c, 0)), m_inch(ask_defaults(c, 1)) {}

    void print() {
        const auto& own = m_class.members;
        // The check for emptiness is needed because all_of() is true for an empty list, and a
        // class without members of its own would pass for an old one.
        const bool is_old = !own.empty() && std::ranges::all_of(own, [](const auto& m) { return m->superseded; });
        std::printf("%s%s\n", m_class.name.c_str(), is_old ? heir().c_str() : "");
        const auto from = makers(m_class.name);
        for (const Member* m : from)
            std::printf("from %s%s\n", whole_call(*m).c_str(), can_edit(*m) ? ", with null for a new one" : "");
        // Tried only when nothing makes the class directly, to show at least where a script meets
        // such an object.
        if (from.empty()) print_holders();
        // One call that needs no object before it, as a sample of how the class is addressed.
        // Methods of ordinary objects don't qualify.
        const auto called = std::ranges::find_if(
            own, [](const auto& m) { return m->op == Op::method && !m->superseded && is_called_by_class(*m); });
        if (called != own.end()) std::printf("called as %s\n", whole_call(**called).c_str());
        if (is_old) std::printf("Its own members are only kept for old journals.\n");
        // Goes from the class up through its bases, with the interfaces after each, until there is
        // no further base. print_members() also gathers m_has_measures and m_explained, so the
        // parts on units and values below can only follow this loop.
        for (const Class* c = &m_class; c; c = find_class(c->super)) {
            print_members(*c);
            for (const std::string& i : c->interfaces)
                if (const Class* interface = find_class(i)) print_members(*interface);
        }
        if (m_has_measures)
            std::printf(
                "\nLengths count in the units of the part, and angles in degrees. An Expression takes them with "
                "SetFormula(5),\nand an OnPathDimensionBuilder with GetExpression().SetFormula(5).\n");
        if (!m_explained.empty()) std::printf("\nValues\n");
        for (const auto& [name, text] : m_explained) std::printf("  %s: %s\n", name.c_str(), text.c_str());
        // The title goes out with the first note that fits and is then exchanged for an empty
        // text, so a class without notes gets no title. is_a() lets the notes of a base class
        // stand for derived ones too. Old classes are left out, since heir() has put their note
        // beside the name.
        const char* title = "\nTo know\n";
        for (const auto& note : class_notes)
            if (is_a(&m_class, note.builder) && !is_old) std::printf("%s  %s\n", std::exchange(title, ""), note.text);
    }

  private:
    void print_holders() const { // of what no method makes: a builder holds it, or an object lists it
        // Wider than makers(): getters count as well, and so do members that give a list of the
        // type, as the check ignores whether it is an array.
        std::vector<const Member*> all;
        for (const Class* c : all_classes())
            for (const auto& m : c->members)
                if (!m->superseded && !m->args.empty() && m->op != Op::set && m->args.back().dir != Dir::in &&
                    m->args.back().type.name == m_class.name)
                    all.push_back(m.get());
        // Keeps the list short for types that are met everywhere: of 7 members four are shown,
        // followed by "and 3 more".
        constexpr std::size_t most = 4;
        for (std::size_t i = 0; i < std::min(all.size(), most); ++i)
            std::printf("from %s\n", whole_call(*all[i]).c_str());
        if (all.size() > most) std::printf("and %zu more\n", all.size() - most);
    }
    std::string heir() const { // of a class that is only kept for old journals
        // Takes the first note under exactly this name, not under a base. For a class that is only
        // kept for old journals this note should therefore name the class to use instead, as that
        // of QVOpen.Weld.GrooveBuilder does.
        const auto* note = std::ranges::find(class_notes, m_class.name, [](const auto& n) { return n.builder; });
        return note == std::end(class_notes) ? "" : std::string(": ") + note->text;
    }
    std::string default_text(const std::string& property) const {
        // Both maps are filled from the same getters of the same class, and on this ground the
        // inch entry is read without a check of its own. Filling one of them differently would
        // break this.
        const auto metric = m_metric.find(property), inch = m_inch.find(property);
        if (metric == m_metric.end() || metric->second.text.empty()) return {};
        const std::string &here = metric->second.text, &there = inch->second.text;
        // The second value appears only where it differs: 5 in one and 0.2 in the other give "= 5;
        // in inch parts 0.2".
        return "= " + here + (there == here ? "" : "; in inch parts " + there);
    }
    // "length (Expression)" where the type alone would not tell what it counts.
    std::string type_of(const Member& getter) const {
        // The short name is what follows the last dot, so "QVOpen.Expression" gives "Expression".
        // Without a dot, rfind() gives npos, and npos + 1 wraps to 0, which keeps the whole name.
        const std::string type = type_text(getter.args[0].type), short_type = type.substr(type.rfind('.') + 1);
        const auto metric = m_metric.find(getter.name), inch = m_inch.find(getter.name);
        // No builder was there to ask. A number is then judged by its name, and other types stand
        // for themselves.
        if (metric == m_metric.end()) return type == "number" ? measure_by_name(getter.name) : type;
        const std::string& value = metric->second.text;
        // A measure from an expression is the surest sign and goes first, as in "length
        // (Expression)".
        if (*metric->second.measure) return metric->second.measure + (" (" + short_type + ")");
        // A text whose default has nothing but digits, points and signs, such as "1.875", is a
        // number written as text, and is measured like one.
        const bool is_formula =
            type == "text" && !value.empty() && value.find_first_not_of("-.0123456789") == type.npos;
        if (type != "number" && !is_formula) return type;
        // A default that differs between the two parts follows the units, so it is a length. An
        // equal one proves nothing, as 0 is 0 in both and angles don't change; then the name
        // decides.
        return (inch->second.text == value ? measure_by_name(getter.name) : "length") + (is_formula ? " (text)" : "");
    }
    Line property(const Class& c, const Member& getter) {
        // A setter is a member of its own under the same name. It is looked for in the class that
        // has the getter, not in its bases.
        const bool writable = std::any_of(c.members.begin(), c.members.end(),
                                          [&](const auto& m) { return m->op == Op::set && m->name == getter.name; });
        const std::string type = type_of(getter);
        // Relies on type_of() putting the measure first in its text. Once true it stays true, and
        // print() then adds the hint about units.
        m_has_measures = m_has_measures || type.starts_with("length") || type.starts_with("angle");
        // The first three letters, "Get", are cut off to make room for the new prefix: GetFirstleg
        // becomes "Get/SetFirstleg" where it can be set.
        return {(writable ? "Get/Set" : "Get") + getter.script_name().substr(3), type, default_text(getter.name)};
    }
    static Line method(const Member& m) {
        std::string types;
        for (const Argument& a : m.args)
            types += (types.empty() ? "" : "; ") + std::string(a.dir == Dir::in ? "" : "gives ") + a.journal + ": " +
                     type_text(a.type);
        return {call(m), types, {}};
    }
    void print_members(const Class& c) {
        std::vector<Line> lines;
        for (const auto& m : c.members) {
            // A setter gets no line of its own, as property() has folded it into that of its
            // getter.
            if (m->superseded || m->op == Op::set) continue;
            lines.push_back(m->op == Op::get ? property(c, *m) : method(*m));
            for (const Argument& a : m->args) explain(a.type, m_explained);
        }
        // Comes before the heading, so that a class or interface with nothing to list leaves no
        // empty section.
        if (lines.empty()) return;
        std::printf("\n%s\n", &c == &m_class ? "Members" : ("As a " + c.name).c_str());
        std::array<std::size_t, 2> width{};
        // Only names and types are measured, as nothing stands to the right of the last column. A
        // cell of more than 50 characters doesn't widen its column, or one long call would push
        // all other lines far to the right.
        for (const Line& l : lines)
            for (std::size_t i = 0; i < width.size(); ++i)
                if (l[i].size() <= 50) width[i] = std::max(width[i], l[i].size());
        for (const Line& l : lines) {
            std::string text = "  " + l[0];
            // Pads to the width of the column and two blanks more: a name of 10 in a column of 14
            // is followed by 6 blanks. A cell beyond the width gets just the two. The loop stops
            // at the first empty cell, so no line ends in blanks.
            for (std::size_t i = 0; i < width.size() && !l[i + 1].empty(); ++i)
                text += std::string(l[i].size() < width[i] ? width[i] - l[i].size() + 2 : 2, ' ') + l[i + 1];
            std::printf("%s\n", text.c_str());
        }
    }

    // Only referred to: the class has to live as long as the Help. It is also compared by address
    // to tell the class itself from its bases.
    const Class& m_class;
    const Defaults m_metric, m_inch;
    Explained m_explained;
    bool m_has_measures = false;
};

// ---- finding one --------------------------------------------------------------------------------------------------

bool ends_with_name(const std::string& full, const std::string& name) { // "Assemblies.Component" and "Component" do
    // The name has to begin right after a dot, so "Builder" doesn't match "FilletBuilder". The
    // full name must be longer, which also keeps the index of that dot from falling below 0.
    return full.size() > name.size() && full[full.size() - name.size() - 1] == '.' &&
           STR_compare_i(full.substr(full.size() - name.size()), name) == 0;
}
bool has_in_it(const std::string& whole, const std::string& piece) { // without regard to case
    return STR_make_uc(whole).find(STR_make_uc(piece)) != whole.npos;
}
std::string members_with(const std::string& name) { // in their own names, or in those of their values' types
    // Each hit begins with a line break and two blanks. help() cuts off exactly these three
    // characters when it prints the list without a heading.
    std::string out;
    for (const Class* c : all_classes())
        for (const auto& m : c->members)
            if (!m->superseded &&
                (has_in_it(m->script_name(), name) ||
                 std::ranges::any_of(m->args, [&](const auto& a) { return has_in_it(a.type.name, name); })))
                out += "\n  " + whole_call(*m) + outcome(*m);
    return out;
}
std::string values_with(const std::string& name) { // each with the others of its enumeration or structure
    // All types are gathered before the search, so that each is tested once, as a whole line of
    // its name and its values. One matching value is enough to show the line.
    Explained all;
    for (const Class* c : all_classes())
        for (const auto& m : c->members)
            for (const Argument& a : m->args) explain(a.type, all);
    std::string out;
    for (const auto& [type, values] : all)
        if (const std::string line = type + ": " + values; has_in_it(line, name)) out += "\n  " + line;
    return out;
}
std::string lines_with(const std::string& name) { // of what "seam help QVOpen" tells, such as the types of features
    std::string out;
    // Goes line by line, so a hit shows its own line and not a sentence that runs on into the
    // next.
    std::istringstream lines(how_scripts_begin);
    for (std::string line; std::getline(lines, line);)
        if (has_in_it(line, name)) out += "\n" + line;
    return out;
}
// What the only function of this name makes. The next question would be for that.
Class* made_by(const std::string& name) {
    const Member* only = nullptr;
    for (const Class* c : all_classes())
        for (const auto& m : c->members)
            if (!m->superseded && STR_compare_i(m->script_name(), name) == 0) {
                // A second member of this name makes the question ambiguous, and help() then
                // prints the list instead.
                if (only) return nullptr;
                only = m.get();
            }
    // The last argument has to be a result, since its type names the class that is looked up.
    const bool makes =
        only && only->name.starts_with("Create") && !only->args.empty() && only->args.back().dir == Dir::result;
    return makes ? find_class(only->args.back().type.name) : nullptr;
}
// ---- scripts ------------------------------------------------------------------------------------------------------

fs::path folder_of_scripts() {
    // Goes from the library up to the folder above its own: for /x/lib/libseam.so that is /x, and
    // the scripts are in /x/app/scripts.
    return KYR::System::LocateLibrary("libseam").parent_path().parent_path() / "app/scripts";
}

// A script opens with a few lines on what it does, and how it is called.
void print_head(const fs::path& script) {
    std::istringstream lines(ReadTextFile(script));
    // Ends at the first line that is no comment. Three characters are cut off, the slashes and the
    // blank; the limit is needed for a bare "//" of two, where substr() would throw for a start
    // beyond the end.
    for (std::string line; std::getline(lines, line) && line.starts_with("//");)
        std::printf("%s\n", line.substr(std::min<std::size_t>(line.size(), 3)).c_str());
}
} // namespace

std::string names_of_scripts() {
    // A set, because the order in which a folder lists its files is unspecified.
    std::set<std::string> names;
    std::error_code missing;
    // With an error code, a folder that can't be opened gives an empty loop in place of an
    // exception, and so an empty text.
    for (const auto& file : fs::directory_iterator(folder_of_scripts(), missing))
        if (file.path().extension() == ".js") names.insert(file.path().stem().string());
    return names.empty()
               ? ""
               : fmt::format("\nThe scripts of {}:\n  {}\n", folder_of_scripts().string(), fmt::join(names, " "));
}

fs::path find_script(const fs::path& typed) {
    std::error_code missing;
    // The order is the precedence: the path as typed, then with ".js", then the same two in the
    // folder of scripts. So a file of the user's goes before one of the same name beside the
    // program. An absolute path replaces the folder when the two are joined, and is thus looked up
    // as it is.
    for (const fs::path& folder : {fs::path(), folder_of_scripts()})
        for (const char* ending : {"", ".js"})
            if (fs::path file = folder / typed; fs::is_regular_file(file += ending, missing)) return file;
    return typed;
}

void help(const std::string& name) {
    // Scripts go before classes. The ending ".js" alone is enough to treat the name as a script,
    // whether or not there is one.
    if (name.ends_with(".js") || fs::exists(folder_of_scripts() / (name + ".js"))) return print_head(find_script(name));
    // Done for all classes before any search. makers(), members_with() and values_with() go
    // through the members of every class, not just the one asked for, and the loop below must also
    // see classes that were added here.
    for (Class* c : all_classes()) c->declare(); // may add the classes of lists
    std::string near;
    for (Class* c : all_classes()) {
        // The first class that is called so, in full or after a dot, is shown and ends the search;
        // looser matches gathered so far are dropped.
        if (STR_compare_i(name, c->name) == 0 || ends_with_name(c->name, name)) return Help(*c).print();
        if (has_in_it(c->name, name)) near += "\n  " + c->name;
    }
    // Classes that merely have the name in theirs go before members and values, so these are not
    // searched when there is a class to offer. For "QVOpen" itself the introduction comes first,
    // whose last line leads over to this list.
    if (!near.empty())
        return void(std::printf("%sClasses with %s in their names:%s\n", name == "QVOpen" ? how_scripts_begin : "",
                                name.c_str(), near.c_str()));
    const std::string members = members_with(name), values = values_with(name), lines = lines_with(name);
    if (members.empty() && values.empty() && lines.empty())
        ERROR_raise(Fault::wrong_argument, "Scripts know no class " + name + ", no member and no value");
    // A name that made_by() knows was also found by members_with(), which goes by the same names,
    // so the text has the three leading characters that are skipped here.
    if (Class* made = made_by(name)) {
        std::printf("%s\n\n", members.c_str() + 3);
        return Help(*made).print();
    }
    if (!members.empty())
        std::printf("Members with %s in their names, or as their value:%s\n", name.c_str(), members.c_str());
    if (!values.empty()) std::printf("Values:%s\n", values.c_str());
    // Mere mentions in the introduction are the last resort, shown when neither a member nor a
    // value matched.
    if (members.empty() && values.empty()) std::printf("From \"seam help QVOpen\":%s\n", lines.c_str());
}
