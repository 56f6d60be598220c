// What the table of kinds says of the types of point marks, and the readers of their customer defaults.
#include "weld/kinds/mark/point_types.h"
#include "weld/base/characteristics/markers.h"
#include "weld/base/characteristics/types.h"
#include "weld/base/terms/design_mode.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// Turns a point type into its kind, names, icon, characteristics type and customer defaults. A
// type is no more than an index into the list of kinds that have the point trait, built once on
// first use, so the order of the enum and of that list must agree. Everything else looks up the
// kind first and then reads the table, or a customer default whose key is made from the kind's
// locator. An index outside the list is treated as unknown.
const std::vector<int>& kinds() {
    static const std::vector<int> all = KindsThatAre(Trait::point);
    return all;
}
std::string name_of(PointType t) {
    const int kind = KindOfPointType(t);
    return IsCustom(t) ? WordsOf(kind).key : AskKind(kind).typeText;
}
// Locator 7 with "_Use" gives "Weld_PointLocatorCustom7_Use". An unknown type yields the key of
// the usual point.
std::string key(PointType t, const std::string& suffix) {
    return "Weld_PointLocatorCustom" + std::to_string(WordsOf(KindOfPointType(t)).locator) + suffix;
}
template <class T> T value_or_none(T (*ask)(std::string_view), const std::string& key) {
    // The text is asked first, so a default without a value reads as 0 or false and the typed
    // reader is not called.
    return PMAN_ask_string(key).empty() ? T{} : ask(key);
}

// Three values out of a list between commas; a shorter one repeats its last.
template <class F> void read_three(const std::string& list, std::array<int, 3>& values, F read) {
    const auto entries = STR_split(list, ',');
    // "3,5" fills in 3, 5, 5, and a fourth entry is ignored. Without entries the values stay as
    // the caller set them.
    for (std::size_t i = 0; i < values.size() && !entries.empty(); ++i)
        values[i] = read(entries[std::min(i, entries.size() - 1)]);
}
} // namespace

bool IsKnown(PointType t) { return t >= PointType{} && static_cast<int>(t) < std::ssize(kinds()); }
bool IsCustom(PointType t) { return IsKnown(t) && Is(KindOfPointType(t), Trait::custom); }
int KindOfPointType(PointType t) { return IsKnown(t) ? kinds()[static_cast<std::size_t>(t)] : usual_point; }
PointType PointTypeOfKind(int kind) {
    const auto place = std::ranges::find(kinds(), kind) - kinds().begin();
    // A kind that is not in the list gives -1, which IsKnown rejects.
    return place < std::ssize(kinds()) ? PointType(place) : PointType(-1);
}
std::string NamesOfPointTypes() {
    std::string names;
    for (std::size_t i = 0; i < kinds().size(); ++i) {
        std::string name = name_of(PointType(i));
        std::erase(name, ' ');
        names += (i ? ", " : "") + name;
    }
    return names;
}

std::string AskWeldTypeName(PointType t, const std::string& custom_name) {
    if (!IsKnown(t)) return "UNKNOWN";
    return IsCustom(t) && !custom_name.empty() ? custom_name : nat110(name_of(t));
}
std::string AskWeldTypeText(PointType t) {
    if (!IsKnown(t)) return "";
    return IsCustom(t) ? name_of(t) + " \"" + PMAN_ask_string(key(t, "_Name")) + '"' : name_of(t);
}
std::string AskWeldIcon(PointType t) {
    return !IsKnown(t) ? "none" : IsCustom(t) ? "sphere_centerpoint" : AskKind(KindOfPointType(t)).icon;
}
int AskCharxType(PointType t) {
    const int kind = KindOfPointType(t), first = static_cast<int>(WeldJA::CharacteristicsType::PointMarkResistanceSpot);
    // Later kinds serve as their own characteristics type. Earlier ones count on from the
    // resistance spot: locator 2 gives first + 2.
    return !IsKnown(t) ? 0 : kind >= first_later_kind ? kind : first + WordsOf(kind).locator;
}

PointMarkDefaults ReadWeldPointCustomerDefaults(PointType t, tag_t part) {
    const auto integer = [t](const char* suffix) { return value_or_none(PMAN_ask_int, key(t, suffix)); };
    const auto length = [t, part](const std::string& suffix) {
        return value_or_none(PMAN_ask_real, key(t, suffix + (PART_ask_units(part) == 1 ? "_EU" : "_MU")));
    };
    constexpr SolidShape shapes[] = {SolidShape::sphere, SolidShape::cylinder, SolidShape::cone, SolidShape::prism};
    PointMarkDefaults d;
    // Custom types are out of use whenever CpdIsEnableStandaloneDfInWeld() holds, whatever their
    // default says.
    d.use = value_or_none(PMAN_ask_logical, key(t, "_Use")) && !(IsCustom(t) && CpdIsEnableStandaloneDfInWeld());
    d.select_many = integer("_SelectManyPoints") != 0;
    d.output_display = integer("_OutputDisplay");
    d.name = IsCustom(t) ? PMAN_ask_string(key(t, "_Name")) : AskWeldTypeName(t, "");
    d.radius = length("_SolidRadius");
    // Shape 0 is the sphere, but a missing default reads 0 as well. A radius or a shape that is
    // really set tells the two apart; otherwise the type has no solid.
    const bool has_solid = d.radius > 0 || !PMAN_ask_string(key(t, "_OutputSolid")).empty(); // a new kind needs neither
    if (const int shape = integer("_OutputSolid"); has_solid && shape >= 0 && shape < 4) d.solid = shapes[shape];
    d.above = length("_AboveHeight");
    d.below = length("_BelowHeight");
    d.direction = integer("_Direction");
    d.solid_colours = {integer("_Color2T"), integer("_Color3T"), integer("_Color4T")};
    // Markers come before the colon and point colours after it: "A,B:5" gives the markers of A, B,
    // B and the colours 5, 5, 5. Without a colon the colours stay 0.
    const auto lists = STR_split(PMAN_ask_string(key(t, "_Marker")), ':');
    if (!lists.empty()) read_three(lists[0], d.markers, MarkerOfName);
    if (lists.size() > 1)
        read_three(lists[1], d.point_colours, [](const std::string& s) { return std::atoi(s.c_str()); });
    return d;
}
} // namespace KYR::Weld
