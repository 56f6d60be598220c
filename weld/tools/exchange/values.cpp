// Reads attributes in the units of the work part, and turns values into texts and back.
#include "weld/tools/exchange/values.h"
#include "host/part/attribute_text.h"
#include "host/part/in_part.h"
#include "host/part/unit.h"
#include "host/pdm/design_feature.h"
#include "host/ui/listing.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/terms/titles.h"
#include <charconv>

using namespace KYR;

// Turns attribute values into text and back, and brings them into the user's work part.
// AttributesOf first converts each value to the units of that part, and PlaceAsShown then moves
// the positions and axes of an occurrence to where it lies; it relies on that order. ValueOfText
// finds the type again from the text. The last functions lay out lines for the listing.
Weld_ExportInternal_FormattedValue Weld_ExportInternal_FormatAttributeValue(const Attr::Value& value) {
    if (const auto* b = std::get_if<bool>(&value)) return {"Boolean", *b ? "yes" : "no"};
    if (const auto* n = std::get_if<int>(&value)) return {"Integer", std::to_string(*n)};
    if (const auto* s = std::get_if<std::string>(&value)) return {"String", *s};
    if (const auto* t = std::get_if<Attr::Time>(&value)) return {"", Attr::ToFormattedString(Attr::ToLocalTime(*t))};
    // What rounds to zero has no sign, so that two exports of the same welds compare equal.
    if (const auto* x = std::get_if<double>(&value))
        return {"Number", fmt::sprintf("%.10f", std::abs(*x) < 5e-11 ? 0.0 : *x)};
    return {"Null", Weld::Exchange::null_attribute};
}

namespace KYR::Weld::Exchange {
tag_t OwnPartOf(tag_t t) { return PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)); }

Attributes AttributesOf(tag_t t) {
    if (!OM::find(t)) return {};
    Attributes all = WELD__cycle_attributes(t);
    for (Attr::Attr& a : all) a.value = ValueHere(a, t);
    PlaceAsShown(all, t);
    return all;
}
Attr::Value ValueHere(const Attr::Attr& a, tag_t object) {
    return MeasuredIn(PART_millimetres_per_unit(CONTEXT_ask_users_part()), object, a);
}
double LengthHere(double length, tag_t object) {
    return PART_convert_length(length, OwnPartOf(object), CONTEXT_ask_users_part());
}

void PlaceAsShown(Attributes& all, tag_t occurrence) {
    if (!OCC_is_occurrence(occurrence)) return;
    const auto move = [&](const std::array<const char*, 3>& titles, const auto& shown) {
        // These point into the attributes themselves, so the list must not grow or shrink while
        // they are in use. If a title occurs twice, the last one is moved.
        std::array<Attr::Value*, 3> values{};
        for (Attr::Attr& a : all)
            for (std::size_t i = 0; i < titles.size(); ++i)
                if (a.desc.title == titles[i]) values[i] = &a.value;
        // A triple is moved whole or not at all, since each new coordinate may depend on all three
        // old ones.
        if (std::ranges::count(values, nullptr)) return;
        const auto number = [&](std::size_t i) { return NumberOf(*values[i]).value_or(0); };
        const auto moved = shown(number(0), number(1), number(2));
        for (const auto& [value, coordinate] :
             {std::pair{values[0], moved.x}, {values[1], moved.y}, {values[2], moved.z}})
            if (std::holds_alternative<std::string>(*value)) // some kinds tell their axes as texts
                *value = FormatNumber(std::abs(coordinate) > 1e-10 ? coordinate : 0, WELD_ask_pref_ws_decimal_places());
            else
                *value = coordinate;
    };
    // The values are in the units of the work part by now, but the transformation is given those
    // of the occurrence's own part. For an inch part in a millimetre work part this is 25.4, and
    // an x of 50.8 goes in as 2.
    const double here = LengthHere(1, occurrence);
    move({Title::x_pos, Title::y_pos, Title::z_pos}, [&](double x, double y, double z) {
        return OCC_transform_point(occurrence, Point3{x, y, z} * (1 / here));
    });
    for (const auto& axis : {std::array{Title::weld_i, Title::weld_j, Title::weld_k},
                             {Title::weld_x_i, Title::weld_x_j, Title::weld_x_k},
                             {Title::csys_i, Title::csys_j, Title::csys_k},
                             {Title::csys_x_i, Title::csys_x_j, Title::csys_x_k},
                             {Title::csys_y_i, Title::csys_y_j, Title::csys_y_k},
                             {"PLANE_NORMAL_X", "PLANE_NORMAL_Y", "PLANE_NORMAL_Z"},
                             {"AXIS_DIRECTION_X", "AXIS_DIRECTION_Y", "AXIS_DIRECTION_Z"}})
        move(axis, [&](double x, double y, double z) { return OCC_transform_direction(occurrence, {x, y, z}); });
}

std::vector<AttributeGroup> GroupsOfDesignFeature(tag_t t) {
    const auto* feature = OM::find_as<Part::PdmDesignFeature>(t);
    std::vector<AttributeGroup> groups;
    if (feature && feature->GetDesignFeatureRevision())
        for (const Attr::AttributeGroup* g : feature->GetDesignFeatureRevision()->AskGroups())
            groups.push_back(
                {std::string(STR_trim(OM::UserObjectName::Get(g->ask_tag()))), AttributesOf(g->ask_tag())});
    return groups;
}

Attr::Value ValueOfText(const std::string& text) {
    const char *first = text.data(), *last = first + text.size();
    // The whole text must be read and come out the same. 99999999999 does not fit, leaves n at 0
    // and so falls through; an empty text does too, because it is not "0".
    if (int n = 0; std::from_chars(first, last, n).ptr == last && std::to_string(n) == text) return n;
    // inf and nan can be read as well, but stay texts. So does 3.1415926: the two forms give
    // 3.14159 and 3.1415926000.
    if (double x = 0; std::from_chars(first, last, x).ptr == last && std::isfinite(x))
        if (!STR_compare_i(fmt::sprintf("%g", x), text) || fmt::sprintf("%.10f", x) == text) return x;
    if (text == null_attribute) return {};
    return text;
}

void StartListing() {
    listUIclear();
    LISTUI_open();
    LISTUI_set_qd_lwin_open(true);
}
std::string Rule(char c) { return '+' + std::string(98, c) + "+\n"; }
int Columns(std::string_view text) {
    // Bytes of the form 10xxxxxx continue a UTF-8 character and take no column of their own, so a
    // letter of two bytes counts once.
    return static_cast<int>(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}
// Four letters in 10 columns get (10 - 4) / 2 = 3 blanks; a text wider than the columns gets none.
std::string Centred(const std::string& text, int columns) {
    return std::string(static_cast<std::size_t>(std::max(columns - Columns(text), 0) / 2), ' ') + text;
}
} // namespace KYR::Weld::Exchange
