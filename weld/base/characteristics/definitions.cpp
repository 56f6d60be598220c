// Reading the definitions of characteristics, and searching lists of them.
#include "weld/base/characteristics/definitions.h"
#include "host/system/defaults.h"
#include "host/system/numbers.h"
#include "weld/base/characteristics/markers.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace KYR::Weld {
namespace {
// Turns definitions from the customer defaults into lists of characteristics, and searches and
// compares such lists. A type number leads to a key and prefix through source_of; read fetches the
// texts under that key, and ParseCharacteristics splits each at its colons and hands the fields to
// parse. Later definitions can build on earlier ones, so their order matters. Searches and
// comparisons share same, each with its own tolerance.
struct Source {
    int type;
    const char *key, *prefix = "";
};
// Types 3 and 4 share one key and differ only in their prefix. Rows without a prefix get an empty
// one from the default in Source.
constexpr Source sources[] = {
    // kinds of welds have theirs in their table
    {0, "Weld_FilletCharacteristics", "FILT:"},
    {1, "Weld_GrooveCharacteristics", "GRVE:"},
    {2, "Weld_EdgeCharacteristics", "EDGE:"},
    {3, "Weld_PlugSlotCharacteristics", "PLUG:"},
    {4, "Weld_PlugSlotCharacteristics", "SLOT:"},
    {5, "Weld_ArcSpotCharacteristics", "ASPT:"},
    {6, "Weld_ResSpotCharacteristics", "SPOT_"},
    {7, "Weld_SeamCharacteristics", "SEAM:"},
    {8, "Weld_TapeCharacteristics", "TAPE:"},
    {9, "Weld_BeadCharacteristics", "BEAD:"},
    {10, "Weld_DollopCharacteristics", "DOLP:"},
    {11, "Weld_ClinchCharacteristics", "CLNH:"},
    {57, "PMAN_Ship_Hull_WeldCharacteristics"},
    {58, "PMAN_Ship_Deck_WeldCharacteristics"},
    {59, "PMAN_Ship_TrnsBkhd_WeldCharacteristics"},
    {60, "PMAN_Ship_LongBkhd_WeldCharacteristics"},
    {61, "PMAN_Ship_Generic_WeldCharacteristics"},
    {62, "PMAN_Ship_StiffenerSystem_WeldCharacteristics"},
    {63, "PMAN_Ship_EdgeReinforcementSystem_WeldCharacteristics"},
    {64, "PMAN_Ship_Seam_WeldCharacteristics"},
    {81, "Weld_SurfaceWeld_Characteristics"},
    {82, "PMAN_Ship_Steel_Features_Profile_Cutout_WeldCharacteristics"},
    {83, "Weld_Jointmark_Characteristics"},
    {96, "PMAN_Ship_Steel_Features_Bracket_WeldCharacteristics"},
    {97, "PMAN_Ship_Steel_Features_Collar_Plate_WeldCharacteristics"},
};
std::string locator_key(int type) { // of the types that datums and point marks number from 0 on
    struct Range {
        int first, last;
        const char* stem;
    };
    // The number in the key counts from the start of its range: 74 lies in 73 to 80 and gives
    // "Weld_PinLocatorCustom1_Characteristics".
    for (const auto& [first, last, stem] :
         {Range{65, 72, "Weld_SurfaceLocatorCustom"}, Range{73, 80, "Weld_PinLocatorCustom"},
          Range{85, 95, "Weld_PointLocatorCustom"}})
        if (type >= first && type <= last) return stem + std::to_string(type - first) + "_Characteristics";
    // Empty tells source_of that the type is no locator, and it asks AskCharacteristicsOf instead.
    return {};
}

// Fields that are not there are empty.
Characteristic parse(const std::vector<std::string>& fields, const Characteristics& before) {
    // Only fields from the third on need this check: ParseCharacteristics passes on nothing with
    // fewer than two, so 0 and 1 can be read directly.
    const auto field = [&](std::size_t i) { return i < fields.size() ? fields[i] : std::string{}; };
    const bool list = !STR_compare_i(fields[0], "LIST");
    // A LIST has its options in field 3, which moves the value to 4, the markers to 5, the colours
    // to 6 and the two flags to 7 and 8. For other words each of these comes one earlier.
    const std::size_t next = list ? 4 : 3;
    const std::string value = field(next);

    const Attr::Type type = TypeOfWord(fields[0]);
    // The title is stored in capitals because same compares titles exactly.
    Attr::Attr attribute(STR_make_uc(field(2)), ValueOfText(type, value));
    // "NONE" and an unknown word both give an empty value, so only the type set here keeps `null`
    // and `none` apart.
    attribute.desc.type = type;
    Characteristic c;
    // A definition that repeats the title and value of an earlier one starts as a copy of it. Its
    // empty fields then keep the earlier name, options, markers and colours, but required, locked
    // and inherited must be stated anew.
    if (const Characteristic* same = Find(before, Characteristic::available, attribute)) {
        c = *same;
        c.required = c.locked = c.inherited = false;
    }
    c.attribute = attribute;
    const auto take = [](std::string& to, const std::string& text) {
        if (!text.empty()) to = text;
    };
    if (c.name.empty()) c.name = c.title();
    take(c.name, fields[1]);
    // "A,B" becomes "A,B,User Defined". With no options given, nothing is added, so those of an
    // earlier definition remain.
    if (list) take(c.options, field(3).empty() ? "" : field(3) + ",User Defined");
    take(c.markers, field(next + 1));
    take(c.colours, field(next + 2));
    // Marker and colour are worked out only if this definition itself gives options, value,
    // markers and colours. Otherwise they stay 0, or as copied from the earlier definition.
    if (list && !field(3).empty() && !value.empty() && !field(next + 1).empty() && !field(next + 2).empty()) {
        const auto [marker, colour] = MarkerOfOption(c.markers, c.colours, c.options, value);
        c.marker = marker;
        c.colour = colour;
    }
    const std::string lock = field(next + 4);
    c.required = !STR_compare_i(field(next + 3), "Required");
    c.inherited = !STR_compare_i(lock, "Inherited");
    // Inherited implies locked, so "Inherited" in the last field sets both.
    c.locked = c.inherited || !STR_compare_i(lock, "Locked");
    return c;
}

bool same_value(const Attr::Attr& a, const Attr::Attr& b, double tolerance) {
    if (a.desc.type != b.desc.type) return false;
    switch (a.desc.type) {
    case Attr::Type::null:
        return true;
    case Attr::Type::integer:
        return a.value == b.value;
    case Attr::Type::real:
        // The difference must be strictly smaller: with 0.001, the values 1.5 and 1.5004 are the
        // same, 1.5 and 1.502 are not. A `real` type must come with a double in the value, or
        // std::get throws.
        return std::abs(std::get<double>(a.value) - std::get<double>(b.value)) < tolerance;
    case Attr::Type::string:
        return !STR_compare_i(std::get<std::string>(a.value), std::get<std::string>(b.value));
    default:
        // Types not listed, `none` among them, are never equal, not even to themselves.
        return false;
    }
}
bool same(const Attr::Attr& a, const Attr::Attr& b, double tolerance) {
    return a.desc.title == b.desc.title && same_value(a, b, tolerance);
}
} // namespace

// The fixed table comes first, then the locator ranges, and only then AskCharacteristicsOf for
// numbers that neither knows.
static CharacteristicsWords source_of(int number) {
    if (const auto s = std::ranges::find(sources, number, &Source::type); s != std::end(sources))
        return {s->key, s->prefix};
    if (const std::string key = locator_key(number); !key.empty()) return {key};
    return AskCharacteristicsOf(number);
}
static CharacteristicDefinitions read(const CharacteristicsWords& source) {
    // Without a key the defaults aren't asked at all, and the result has neither prefix nor
    // entries.
    if (source.key.empty()) return {};
    return {source.prefix, ParseCharacteristics(PMAN_ask_string_list(source.key))};
}
// Kinds and types have the same numbers from the fillet to the last measurement; below are only kinds, above only
// types.
CharacteristicsWords AskCharacteristicsSource(int type) {
    // Named sets are turned away only when the number is meant as a type.
    // ReadCharacteristicsOfKind calls source_of directly, after a check of its own.
    return IsNamedSet(type) ? CharacteristicsWords{} : source_of(type);
}
CharacteristicDefinitions ReadCharacteristics(int type) { return read(AskCharacteristicsSource(type)); }
CharacteristicDefinitions ReadCharacteristicsOfKind(int kind) {
    return HasTypeOfCharacteristics(kind) ? read(source_of(kind)) : CharacteristicDefinitions{};
}
Characteristics ParseCharacteristics(const std::vector<std::string>& definitions) {
    Characteristics out;
    // `out` goes into parse while it grows, so a definition can take over fields only from those
    // before it.
    for (const std::string& d : definitions)
        if (const auto fields = STR_split(d, ':'); fields.size() > 1) out.push_back(parse(fields, out));
    return out;
}
// "LIST" gives a string type like "STRING", so WordOfType can't bring it back and answers
// "String".
Attr::Type TypeOfWord(std::string_view word) {
    static constexpr std::pair<const char*, Attr::Type> words[] = {{"STRING", Attr::Type::string},
                                                                   {"LIST", Attr::Type::string},
                                                                   {"INTEGER", Attr::Type::integer},
                                                                   {"REAL", Attr::Type::real},
                                                                   {"NONE", Attr::Type::null}};
    for (const auto& [name, type] : words)
        if (!STR_compare_i(word, name)) return type;
    return Attr::Type::none;
}
std::string WordOfType(Attr::Type t) {
    return t == Attr::Type::null      ? "None"
           : t == Attr::Type::integer ? "Integer"
           : t == Attr::Type::real    ? "Real"
           : t == Attr::Type::string  ? "String"
                                      : "";
}
// Numbers are read from the start of the text, so a unit behind them does no harm. A real that
// can't be read becomes 0; types without a value give an empty one.
Attr::Value ValueOfText(Attr::Type type, const std::string& text) {
    switch (type) {
    case Attr::Type::integer:
        return WrittenInteger(LeadingNumber(text));
    case Attr::Type::real:
        return WrittenNumber(LeadingNumber(text)).value_or(0);
    case Attr::Type::string:
        return text;
    default:
        return {};
    }
}
std::string TextOfValue(const Attr::Value& v) {
    if (const auto* i = std::get_if<int>(&v)) return std::to_string(*i);
    // Writes six decimals: 1.5 becomes "1.500000".
    if (const auto* d = std::get_if<double>(&v)) return fmt::format("{:f}", *d);
    const auto* s = std::get_if<std::string>(&v);
    return s ? *s : "";
}

// `states` is a mask: `available | applied`, which is 3, finds entries in either state. The first
// match wins, and the pointer leads into `list`, so it holds only until the list changes.
const Characteristic* Find(const Characteristics& list, int states, const Attr::Attr& a) {
    const auto i = std::ranges::find_if(
        list, [&](const Characteristic& c) { return (c.state & states) && same(c.attribute, a, 0.001); });
    return i == list.end() ? nullptr : &*i;
}
const Characteristic* Find(const Characteristics& list, int states, std::string_view title, Attr::Type type) {
    const auto i = std::ranges::find_if(list, [&](const Characteristic& c) {
        // The type has to match too: a string "Tol" isn't found when a real is asked for.
        return (c.state & states) && c.type() == type && !STR_compare_i(c.title(), title);
    });
    return i == list.end() ? nullptr : &*i;
}
CommonCharacteristics CompareCharacteristics(const Characteristics& a, const Characteristics& b) {
    Characteristics common;
    for (const Characteristic& c : a)
        if (std::ranges::any_of(b, [&](const auto& other) { return same(c.attribute, other.attribute, 1e-10); }))
            common.push_back(c);
    // With 2 of 3 entries of `a` found in `b`, the result is 0; with all 3 it is 1, even if `b`
    // has more. An empty `a` gives -1.
    const int result = common.empty() ? -1 : common.size() == a.size();
    return {result, std::move(common)};
}

std::vector<std::string> SplitTrimmed(std::string_view text, std::string_view separators) {
    // Text made up of separators alone comes back whole as a single piece, neither split nor
    // trimmed: "," split at "," gives ",".
    if (text.find_first_not_of(separators) == text.npos) // nothing to separate
        return text.empty() ? std::vector<std::string>{} : std::vector{std::string(text)};
    std::vector<std::string> out;
    // With no separator left, `end` becomes the text's size, so the last piece is still taken, and
    // the next `begin` lies beyond it and ends the loop. "A, B,,C" split at "," gives "A", "B" and
    // "C".
    for (std::size_t begin = 0, end; begin <= text.size(); begin = end + 1) {
        end = std::min(text.find_first_of(separators, begin), text.size());
        if (const auto piece = STR_trim(text.substr(begin, end - begin)); !piece.empty()) out.emplace_back(piece);
    }
    return out;
}
} // namespace KYR::Weld
