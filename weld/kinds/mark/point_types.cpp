// The table of point-mark types, and the readers of their customer defaults.
#include "weld/kinds/mark/point_types.h"
#include "host/system/text.h"
#include "weld/base/characteristics/markers.h"
#include "weld/base/terms/design_mode.h"

namespace KYR::Weld {
namespace {
struct Row {
    const char *key, *name, *icon;
    int number; // in the keys of the customer defaults: clinch and dollop have changed places there
};
constexpr Row rows[] = {{"localSpotFeatNameString", "Resistance Spot", "weld_resistance_spot", 0},
                        {"localArcSpotFeatNameString", "Arc Spot", "weld_arcspot", 1},
                        {"localClinchFeatNameString", "Clinch", "weld_clinch", 3},
                        {"localDollopFeatNameString", "Dollop", "tube_dollops", 2},
                        {"localWeldNutFeatNameString", "Weld Nut", "weld_resistance_spot", 4},
                        {"localWeldStudFeatNameString", "Weld Stud", "weld_resistance_spot", 5},
                        {"localCustom1FeatNameString", "Custom1", "sphere_centerpoint", 6},
                        {"localCustom2FeatNameString", "Custom2", "sphere_centerpoint", 7},
                        {"localCustom3FeatNameString", "Custom3", "sphere_centerpoint", 8},
                        {"localCustom4FeatNameString", "Custom4", "sphere_centerpoint", 9},
                        {"localCustom5FeatNameString", "Custom5", "sphere_centerpoint", 10}};
const Row& row(PointType t) { return rows[KindOfPointType(t) - Kind::resistance_spot]; }
std::string key(PointType t, const std::string& suffix) {
    return "Weld_PointLocatorCustom" + std::to_string(row(t).number) + suffix;
}
template <class T> T value_or_none(T (*ask)(std::string_view), const std::string& key) {
    return PMAN_ask_string(key).empty() ? T{} : ask(key);
}

// Three values out of a list between commas; a shorter one repeats its last.
template <class F> void read_three(const std::string& list, std::array<int, 3>& values, F read) {
    const auto entries = STR_split(list, ',');
    for (std::size_t i = 0; i < values.size() && !entries.empty(); ++i)
        values[i] = read(entries[std::min(i, entries.size() - 1)]);
}
} // namespace

std::string AskWeldTypeName(PointType t, const std::string& custom_name) {
    if (!IsKnown(t)) return "UNKNOWN";
    return IsCustom(t) && !custom_name.empty() ? custom_name : System::L10N::Localize(row(t).key, row(t).name, "");
}
std::string AskWeldTypeText(PointType t) {
    if (!IsKnown(t)) return "";
    return IsCustom(t) ? std::string(row(t).name) + " \"" + PMAN_ask_string(key(t, "_Name")) + '"' : row(t).name;
}
const char* AskWeldIcon(PointType t) { return IsKnown(t) ? row(t).icon : "none"; }
int AskCharxType(PointType t) { return IsKnown(t) ? 85 + row(t).number : 0; }

PointMarkDefaults ReadWeldPointCustomerDefaults(PointType t, tag_t part) {
    const auto integer = [t](const char* suffix) { return value_or_none(PMAN_ask_int, key(t, suffix)); };
    const auto length = [t, part](const std::string& suffix) {
        return value_or_none(PMAN_ask_real, key(t, suffix + (PART_ask_units(part) == 1 ? "_EU" : "_MU")));
    };
    constexpr SolidShape shapes[] = {SolidShape::sphere, SolidShape::cylinder, SolidShape::cone, SolidShape::prism};
    PointMarkDefaults d;
    d.use = value_or_none(PMAN_ask_logical, key(t, "_Use")) && !(IsCustom(t) && CpdIsEnableStandaloneDfInWeld());
    d.select_many = integer("_SelectManyPoints") != 0;
    d.output_display = integer("_OutputDisplay");
    if (const int shape = integer("_OutputSolid"); shape >= 0 && shape < 4) d.solid = shapes[shape];
    d.name = IsCustom(t) ? PMAN_ask_string(key(t, "_Name")) : AskWeldTypeName(t, "");
    d.radius = length("_SolidRadius");
    d.above = length("_AboveHeight");
    d.below = length("_BelowHeight");
    d.direction = integer("_Direction");
    d.solid_colours = {integer("_Color2T"), integer("_Color3T"), integer("_Color4T")};
    const auto lists = STR_split(PMAN_ask_string(key(t, "_Marker")), ':');
    if (!lists.empty()) read_three(lists[0], d.markers, MarkerOfName);
    if (lists.size() > 1)
        read_three(lists[1], d.point_colours, [](const std::string& s) { return std::atoi(s.c_str()); });
    return d;
}
} // namespace KYR::Weld
