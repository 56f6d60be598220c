// The names by which other libraries know the characteristics.
#include "weld/entry/exports/characteristics.h"
#include "host/system/defaults.h"
#include <fmt/format.h>

using namespace KYR;
using namespace KYR::Weld;

// ---- reading ------------------------------------------------------------------------------------------------------

CharacteristicDefinitions WELD_charx_read_to_list(int kind) { return ReadCharacteristicsOfKind(kind); }
CharacteristicDefinitions WELD_charx_read_to_list_ja(int type) { return ReadCharacteristics(type); }
CharacteristicsWords WELD_GetCharxCharacteristicName(int type) { return AskCharacteristicsSource(type); }
// The checks go from the narrow to the general. Empty for negative numbers, for 12 to 23, and for
// what lies behind user_defined unless it is a point weld. Up to the fillet weld the kind becomes
// a bit: 6 gives 1u << 6, which is "SPOT_WELD". Custom points are named by their key in capitals,
// and the rest by the keyword of the table.
std::string WELD_CHARX_get_feat_type_from_weld_type(int kind) {
    if (kind < 0 || (kind > Kind::user_defined && !IsPointWeld(kind)) ||
        (kind >= NamedSet::non_associative && kind < Kind::fillet))
        return {};
    if (kind <= Kind::fillet) return WELD__ask_feat_set_string(1u << kind);
    if (Is(kind, Trait::custom)) return STR_make_uc(WordsOf(kind).key) + "_POINT_FEATURE";
    return kind == Kind::user_defined ? "USER_DEFINED_WELD_FEATURE" : AskKind(kind).keyword;
}
Characteristics WELD_pref_read_available_charx_from_dpx(const std::string& key) {
    return ParseCharacteristics(PMAN_ask_string_list(key));
}
Characteristics WELD_read_read_available_charx_from_strings(const WELD_texts& texts) {
    return ParseCharacteristics(texts);
}

// ---- listing ------------------------------------------------------------------------------------------------------

static bool is_for_users(const Characteristic& c) { return STR_compare_i(c.title(), "none") != 0; }

// States are bits, so `states` may combine several, and an entry stays if it shares one of them.
// The result is a copy: changes to it don't reach `list`.
Characteristics WELD_CHARX_ask_nodes_from_charx_type(const Characteristics& list, int states) {
    Characteristics out = list;
    std::erase_if(out, [&](const Characteristic& c) { return !(c.state & states); });
    return out;
}
// `index` counts only entries whose title isn't "none" in any case. With the titles A, NONE, B,
// index 1 gives B: A lowers it to 0, NONE is passed over, and B meets the 0. Null when the index
// is negative or too large. The pointer leads into `list` and lasts only until that list is
// changed.
const Characteristic* WELD_charx_ask_node(const Characteristics& list, int index) {
    for (const Characteristic& c : list)
        if (is_for_users(c) && index-- == 0) return &c;
    return nullptr;
}
// False for an empty list and for one that holds nothing but available entries.
bool WELD_charx_is_appl_charx_read(const Characteristics& list) {
    return std::ranges::any_of(list, [](const Characteristic& c) { return c.state != Characteristic::available; });
}

// Takes the bit for removed out of the mask, so the lists below leave such entries out even when a
// caller asks for them.
static Characteristics staying(const Characteristics& list, int states) {
    return WELD_CHARX_ask_nodes_from_charx_type(list, states & ~Characteristic::removed);
}
// Gives names, not titles, and leaves out "none". The list of attribute titles keeps that entry,
// so the two must not be paired by index.
WELD_texts WELD_charx_ask_charx_titles(const Characteristics& list, int states) {
    WELD_texts out;
    for (const Characteristic& c : staying(list, states))
        if (is_for_users(c)) out.push_back(c.name);
    return out;
}
WELD_texts WELD_charx_ask_attr_titles(const Characteristics& list, int states) {
    return each(staying(list, states), &Characteristic::title);
}
// A type without a word still gives an empty text, which keeps this list in step with the
// attribute titles.
WELD_texts WELD_charx_ask_attr_type_str(const Characteristics& list, int states) {
    WELD_texts out;
    for (const Characteristic& c : staying(list, states)) out.push_back(WordOfType(c.type()));
    return out;
}
WELD_texts WELD_charx_ask_attr_value_str(const Characteristics& list, int states) {
    WELD_texts out;
    // Unlike in the list of type words, an entry whose type has no word is left out here.
    for (const Characteristic& c : staying(list, states))
        if (!WordOfType(c.type()).empty()) out.push_back(TextOfValue(c.attribute.value));
    return out;
}
std::vector<Attr::Attr> WELD_charx_ask_weld_attr_values(const Characteristics& list) {
    return each(list, &Characteristic::attribute);
}

// ---- searching ----------------------------------------------------------------------------------------------------

const Characteristic* WELD_check_if_node_exists(const Characteristics& list, int states, const Attr::Attr& a) {
    return Find(list, states, a);
}
const Characteristic* WELD_charx_check_if_node_exists(const Characteristics& list, int states, const Attr::Attr& a) {
    return Find(list, states, a);
}
const Characteristic* WELD_charx_ask_node_frm_attribute(const Characteristics& list, int states, std::string_view title,
                                                        std::string_view word) {
    return Find(list, states, title, TypeOfWord(word));
}
const Characteristic* WELD_charx_ask_list_node_frm_attribute(const Characteristics& list, int states,
                                                             std::string_view title, std::string_view word) {
    return Find(list, states, title, TypeOfWord(word));
}
CommonCharacteristics WELD_charx_compare_list(const Characteristics& a, const Characteristics& b) {
    return CompareCharacteristics(a, b);
}

// ---- texts --------------------------------------------------------------------------------------------------------

std::string WELD_pref_strip_spaces(std::string_view text) { return std::string(STR_trim(text)); }
// Without separators there are no pieces at all, whereas the function below then returns the whole
// text as one.
WELD_texts WELD_CHARX_split_string_to_list(std::string_view text, std::string_view separators) {
    return separators.empty() ? WELD_texts{} : SplitTrimmed(text, separators);
}
WELD_texts WELD_charx_ask_option_str_list(std::string_view text, std::string_view separators) {
    WELD_texts out;
    // Runs of separators count as one, and pieces aren't trimmed: "a;; b" split at ";" gives "a"
    // and " b". After the last piece `end` is the size of the text, where the next search finds
    // nothing and ends the loop.
    for (std::size_t begin = 0, end; (begin = text.find_first_not_of(separators, begin)) != text.npos; begin = end) {
        end = std::min(text.find_first_of(separators, begin), text.size());
        out.emplace_back(text.substr(begin, end - begin));
    }
    return out;
}
static bool is_number(std::string_view s, bool point) {
    if (s.starts_with('+') || s.starts_with('-')) s.remove_prefix(1);
    for (const char c : s) {
        // The first point uses up the permission, so a second one falls through to the test for
        // digits and fails: "1.5" passes, "1.2.3" doesn't. Exponents such as "1e5" fail too.
        if (c == '.' && point)
            point = false;
        else if (c < '0' || c > '9')
            return false;
    }
    return true;
}
bool WELD_charx_is_integer_string(std::string_view text) { return is_number(text, false); }
bool WELD_charx_is_real_string(std::string_view text) { return is_number(text, true); }
// Writes the form that the function below takes apart again; a change to the arrow or the
// parentheses has to be made in both.
WELD_texts WELD_charx_ask_attrib_list_for_dlg(const Characteristics& list, int states) {
    WELD_texts out;
    for (const Characteristic& c : staying(list, states))
        if (const std::string type = WordOfType(c.type()); !type.empty())
            out.push_back(fmt::format("{} -> {}({})", c.title(), TextOfValue(c.attribute.value), type));
    return out;
}
// Titles may have hyphens, and titles and values parentheses: the last ones hold the type.
WELD_charx_dialog_text WELD_charx_split_attrib_string_of_dlg(std::string_view text) {
    const std::size_t arrow = text.find("->"), type = text.rfind('(');
    // A parenthesis before the arrow belongs to the title. In "A(b) -> 5(x)" the last one follows
    // the arrow, so the title is "A(b)", the value "5" and the type "x"; in "A(b) -> 5" there is
    // no type, and "String" is taken.
    const bool has_value = arrow != text.npos, has_type = type != text.npos && (!has_value || type > arrow);
    const std::string_view rest = text.substr(0, has_type ? type : text.npos);
    WELD_charx_dialog_text out;
    out.title = STR_trim(rest.substr(0, arrow));
    if (has_value) out.value = STR_trim(rest.substr(arrow + 2));
    // Without a closing parenthesis the length becomes huge, and substr cuts it to the end of the
    // text.
    if (has_type)
        out.type = STR_trim(text.substr(type + 1, text.find(')', type) - type - 1));
    else if (has_value)
        out.type = "String";
    return out;
}
std::optional<WeldJA::WeldAttribType> WELD_charx_ask_attrib_type_of_opt_index(int index, bool is_string) {
    using enum WeldJA::WeldAttribType;
    constexpr WeldJA::WeldAttribType types[] = {Integer, Real, String, Null};
    // Comes before the check of the index, so a string is answered whatever the index is.
    if (is_string) return String;
    return index < 0 || index > 3 ? std::nullopt : std::optional(types[index]);
}

// ---- markers ------------------------------------------------------------------------------------------------------

int WELD_CHARX_ask_marker_from_marker_name(std::string_view name) { return MarkerOfName(name); }
int WELD_CHARX_ask_marker_from_str(const std::string& markers, int sheets) { return MarkerForSheets(markers, sheets); }
MarkerAndColour WELD_CHARX_ask_marker_color_from_list(const std::string& markers, const std::string& colours,
                                                      const std::string& options, std::string_view value) {
    return MarkerOfOption(markers, colours, options, value);
}
MarkerAndColour WELD_CHARX_ask_default_marker(const Characteristics& definitions, int sheets, const std::string& text) {
    return AskDefaultMarker(definitions, sheets, text);
}
MarkerAndColour WELD_charx_ask_display_marker(const Characteristics& definitions, const Characteristics& of_point,
                                              int sheets) {
    return AskDisplayMarker(definitions, of_point, sheets);
}
MarkerAndColour WELD_CHARX_ask_marker_and_color_from_obj(const Characteristics& definitions, tag_t object) {
    return AskMarkerOfObject(definitions, object);
}

// ---- writing ------------------------------------------------------------------------------------------------------

void WELD_charx_assign_feat_attrs(const Characteristics& definitions, tag_t object, const Characteristics& list,
                                  bool group_texts, int kind) {
    // The order of arguments differs from that of the exported function. `kind` and `group_texts`
    // need care above all, since int and bool convert to each other and a swap would compile.
    WriteCharacteristics(object, list, definitions, kind, group_texts);
}
void WELD_CHARX_assign_required_attrs(const Characteristics& definitions, tag_t object,
                                      const Characteristics& present) {
    WriteRequiredCharacteristics(object, present, definitions);
}
void WELD_charx_edit_attribute(Characteristics& list, std::size_t index, const Attr::Attr& now) {
    if (index >= list.size()) ERROR_raise(Fault::index_out_of_range);
    Characteristic& c = list[index];
    // Kept before the attribute is overwritten, because the comparison below needs it.
    const Attr::Type old = c.type();
    c.attribute = now;
    // An entry marked for removal takes the new attribute but stays marked.
    if (c.state == Characteristic::removed) return;
    c.state = Characteristic::assigned;
    if (old == now.desc.type) return;
    // With a changed type the attribute of the old type would be left on the object, so an entry
    // for its removal is appended. This may move the list in memory: `c` must not be used from
    // here on, pointers into the list become invalid, and `now` must not refer to an entry of it.
    Characteristic& gone = list.emplace_back();
    gone.state = Characteristic::removed;
    gone.attribute.desc.title = now.desc.title;
    gone.attribute.desc.type = old;
}
// Carries out only what is pending: assigned entries are written and removed ones deleted, both
// under the prefixed title. Available and applied entries are passed over.
void WELD_charx_assign_applied_charx(tag_t object, const Characteristics& list, const std::string& prefix) {
    for (const Characteristic& c : list) {
        const std::string title = prefix + c.title();
        if (c.state == Characteristic::assigned && c.type() != Attr::Type::none)
            Attr::SetUserAttribute(object, Attr::Attr(title, c.attribute.value));
        // The type goes along because the same list may assign this title with another type.
        if (c.state == Characteristic::removed) Attr::RemoveUserAttribute(object, title, c.type());
    }
}
// Drops assigned entries and lets those marked for removal count as applied again; other states
// stay. It changes the list alone and touches no object, and pointers into the list don't survive
// it.
void WELD_charx_reset_attributes(Characteristics& list) {
    std::erase_if(list, [](const Characteristic& c) { return c.state == Characteristic::assigned; });
    for (Characteristic& c : list)
        if (c.state == Characteristic::removed) c.state = Characteristic::applied;
}
