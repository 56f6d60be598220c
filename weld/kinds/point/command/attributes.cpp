// The attributes, characteristics, markers and colours of the command's weld points.
#include "weld/kinds/point/command/attributes.h"
#include "weld/base/characteristics/attributes.h"
#include "weld/base/characteristics/markers.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/images.h"
#include <fmt/format.h>

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::PointCommand;

namespace {
// Datums and measurements share one title for the number of sheets, and welds have their own.
const char* sheets_title(int kind) { return AskFamily(kind) == Family::weld ? Title::sheets_welded : Title::sheets; }
// A count that was never written reads as 0. Callers use this to tell whether there is anything to
// carry over.
int sheets_written(const FEATURE_RECORD& f, int kind) {
    const auto count = Attr::GetUserAttribute(f.ask_tag(), sheets_title(kind), Attr::Type::integer);
    return count ? std::get<int>(count->value) : 0;
}
tag_t point_of(const Record& r) { return WELDPT_get_final_point(WELDPT_get_weldpt_parms(r.frec)); }

// A weld within one part joins two sheets of it.
std::vector<std::string> one_for_each_sheet(const Record& r, std::vector<std::string> parts) {
    // Pads a short list with its first name: for a weld within one part {"A"} becomes {"A", "A"},
    // and an empty list becomes two empty names. Other families need one entry. Longer lists, and
    // points that join several parts, stay as they are.
    const std::size_t least = !r.connecting_only_one_part ? 0 : AskFamily(r.weld_type) == Family::weld ? 2 : 1;
    if (parts.size() < least) parts.resize(least, parts.empty() ? "" : std::string(parts[0]));
    return parts;
}

void write_solid(const Record& r) {
    using enum Record::Display;
    // A cone has sizes of its own to report only for kinds that are not shown as cones anyway.
    const bool has_sizes = r.display_type == SolidCylinder || r.display_type == SolidDefault ||
                           (r.display_type == SolidCone && !Is(r.weld_type, Trait::shown_as_cone));
    const tag_t f = r.frec->ask_tag();
    // Removes the four titles instead of just skipping them, because an earlier display type or
    // kind may have written them.
    if (!has_sizes || AskFamily(r.weld_type) == Family::datum) {
        for (const char* title : {Title::diameter, Title::above_length, Title::total_length, Title::creation_direction})
            Attr::RemoveUserAttribute(f, title);
        return;
    }
    WELD_assign_real_attribute(f, Title::diameter, 2 * r.radius);
    WELD_assign_real_attribute(f, Title::above_length, r.height_above);
    WELD_assign_real_attribute(f, Title::total_length, r.total_height);
    WELD_assign_str_attribute(f, Title::creation_direction,
                              r.creation_direction == Record::Side::Opposite ? "Opposite" : "Default");
}

int preferred_colour(const Record& r) {
    const Family family = AskFamily(r.weld_type);
    // A weld with fixed output takes the colour for points without associativity; everything else
    // takes the colour of its family.
    const bool follows_nothing = family == Family::weld && r.output_type == Record::Output::Fixed;
    return follows_nothing ? WELD_ask_pref_non_assoc_color() : AskPreference(PreferencesOf(family).colour);
}
void write_prefixes(tag_t f, const std::vector<std::string>& prefixes, const std::vector<std::string>& suffixes) {
    // Only the first suffix is used, and it is joined to every prefix: "A" and "B" with "_1" give
    // the titles "A_1" and "B_1", each set to "TRUE". An empty title is not written.
    for (const std::string& prefix : prefixes)
        if (const std::string title = suffixes.empty() ? prefix : prefix + suffixes[0]; !title.empty())
            WELD_assign_str_attribute(f, title, "TRUE");
}

Attr::Value value_of(WeldJA::WeldAttribType type, const std::string& text) {
    using enum WeldJA::WeldAttribType;
    // Types other than integer, real and string become a null attribute.
    return ValueOfText(type == Integer  ? Attr::Type::integer
                       : type == Real   ? Attr::Type::real
                       : type == String ? Attr::Type::string
                                        : Attr::Type::null,
                       text);
}
} // namespace

// ---- reading ------------------------------------------------------------------------------------------------------

Characteristics WELDUI_SPOT_ask_weldpt_feat_charx(const FEATURE_RECORD* f, int kind) {
    Characteristics list;
    for (Attr::Attr& a : WELD__cycle_attributes(OM_ask_object_tag(f)))
        if (WELD_is_charx_attribute(kind, a.desc.title))
            list.push_back({.state = Characteristic::assigned, .name = a.desc.title, .attribute = std::move(a)});
    return list;
}
std::vector<std::string> WELDUI_SPOT_ask_source_part_titles(tag_t source) {
    const FEATURE_RECORD* f = WeldOf(source);
    const WeldPtParms* parms = WELDPT_get_weldpt_parms(f);
    if (!parms) return {};
    const std::string title = PMAN_ask_string("Weld_ConnectedPartTitle");
    std::vector<std::string> titles;
    // Connected parts are numbered from 1, and the sheet count stored on the feature says how many
    // to read. A missing title still takes its place in the list, so positions match sheets.
    for (int i = 1; i <= sheets_written(*f, parms->Kind()); ++i)
        titles.push_back(AskText(f->ask_tag(), fmt::format("{} {}", title, i)));
    return titles;
}
std::string WELDUI_SPOT_set_decimal_place_to_variable(double value) {
    constexpr int most_places = 11, usual_places = 6, most_characters = 20;
    // A setting outside 0 to 11 falls back to 6 places: 1.5 becomes "1.500" with 3 places and
    // "1.500000" with -1. The text is cut at 20 characters without rounding again.
    const int places = DefaultInteger("KY_textFieldDecimalPlaces");
    return fmt::format("{:.{}f}", value, places >= 0 && places <= most_places ? places : usual_places)
        .substr(0, most_characters);
}

// ---- writing ------------------------------------------------------------------------------------------------------

void KYR::Weld::WriteAxes(const Record& r) {
    // Without a coordinate system, directions written earlier stay untouched.
    if (!r.csys) return;
    const Matrix3 axes = ES_ask_matrix_values_of_entity(r.csys);
    const tag_t weld = r.frec->ask_tag();
    using namespace Title;
    const Family family = AskFamily(r.weld_type);
    // Welds have their own titles and return early with X and Z. Datums and measurements share the
    // other titles, and Y is written for measurements alone.
    if (family == Family::weld) {
        SetDirection(weld, {weld_x_i, weld_x_j, weld_x_k}, axes.x);
        return SetDirection(weld, {weld_i, weld_j, weld_k}, axes.z);
    }
    SetDirection(weld, {csys_x_i, csys_x_j, csys_x_k}, axes.x);
    if (family == Family::measurement) SetDirection(weld, {csys_y_i, csys_y_j, csys_y_k}, axes.y);
    SetDirection(weld, {csys_i, csys_j, csys_k}, axes.z);
}

void WELDUI_SPOT_assign_weldpt_attributes(const Record& r, const std::optional<std::vector<std::string>>& parts) {
    if (!r.frec) return;
    const tag_t f = r.frec->ask_tag();
    // Used further down only if `parts` is given; without it, the list made here is ignored.
    const std::vector<std::string> titles = one_for_each_sheet(r, parts.value_or(std::vector<std::string>{}));
    SetPosition(f, ES_ask_coordinates_of_point(point_of(r)));
    // One kind stands for each family. The loop clears what the point carried as a member of
    // another family, and has to run before the new type and sheet count are written.
    for (const int other :
         {Kind::resistance_spot, Kind::datum_surface, Kind::measurement_hole}) { // it may have been one
        if (AskFamily(other) != AskFamily(r.weld_type)) Attr::RemoveUserAttribute(f, AskTypeTitle(other));
        // Families that share the title for sheets must skip the removal, or the point would lose
        // its own count.
        if (STR_compare_i(sheets_title(other), sheets_title(r.weld_type)) == 0) continue;
        // Moves the count to the new title before the old one is removed: a weld of 3 sheets that
        // becomes a measurement keeps its 3. A count of 0 is not copied, so a second family
        // sharing an already cleared title cannot overwrite the first result.
        if (const int sheets = sheets_written(*r.frec, other); sheets && !parts)
            WELD_assign_int_attribute(f, sheets_title(r.weld_type), sheets);
        Attr::RemoveUserAttribute(f, sheets_title(other));
    }
    SetLocked(f, AskTypeTitle(r.weld_type), AskKind(r.weld_type).typeText);
    WELD_assign_str_attribute(f, Title::output_type, r.output_type == Record::Output::Fixed ? "Fixed" : "Associative");
    // Counts the padded list, so a weld within one part is stored with two sheets.
    if (parts) WELD_assign_int_attribute(f, sheets_title(r.weld_type), static_cast<int>(titles.size()));
    WriteAxes(r);
    if (parts) WriteConnectedPartTitles(f, titles);
    write_solid(r);
}

void WELDUI_SPOT_assign_charx_attrs_to_weldpt(const Record& r, const Characteristics& list,
                                              const Characteristics& definitions, bool is_new) {
    if (!r.frec) return;
    const tag_t f = r.frec->ask_tag(), point = point_of(r);
    const Family family = AskFamily(r.weld_type);
    // Comes before the marker and colour, and before the solid's sizes are written again for a
    // measurement.
    WriteCharacteristics(f, list, definitions, r.weld_type, true);
    if (family == Family::measurement) write_solid(r); // for these its titles count as the user's, and are gone now

    // The marker and colour can depend on the characteristics and on the number of sheets stored
    // on the feature, so assign_weldpt_attributes should have written that number already.
    const auto [marker, own_colour] = AskDisplayMarker(definitions, list, sheets_written(*r.frec, r.weld_type));
    if (marker) OM::find_as<POINT>(point)->SetMarker(marker);
    // A colour of 1 or more from the characteristics wins over the preferred one. The point and
    // the body are both painted, and a point without a body simply skips it.
    if (const int colour = own_colour >= 1 ? own_colour : preferred_colour(r); IsColour(colour))
        for (const tag_t t : {point, FREC_ask_body_eid(*r.frec)})
            if (t) ES_write_color(t, colour);

    const Point3 at = ES_ask_coordinates_of_point(point);
    if (family == Family::datum) write_prefixes(f, WELD_ask_pref_datum_prefix(), WELD_ask_pref_datum_suffix());
    if (r.weld_type == Kind::datum_surface || r.weld_type == Kind::datum_pin) WriteControlDirections(r, f);
    if (family != Family::measurement) return;
    write_prefixes(f, WELD_ask_pref_measurement_prefix(), WELD_ask_pref_measurement_suffix());
    // The side is set for a new point or where none is recorded, so a value already there survives
    // an edit. It follows the y coordinate: 12 gives "right", while 0 and negative values give
    // "left". Trim measurements get none.
    if ((is_new || AskText(f, "MVEC_data_side").empty()) && r.weld_type != Kind::measurement_trim)
        WELD_assign_str_attribute(f, "MVEC_data_side", at.y > EQ_ask_length_tolerance() ? "right" : "left");
}

void WELDUI_SPOT_assign_measurement_size_attrs(const Record& r) {
    // Relies on the numbering of the kinds: the slot has to lie between hole and stud, or its
    // branch below is never reached.
    if (r.weld_type < Kind::measurement_hole || r.weld_type > Kind::measurement_stud) return;
    const tag_t f = r.frec->ask_tag();
    if (r.weld_type == Kind::measurement_hole) WELD_assign_real_attribute(f, "Hole_Size", r.hole_size);
    if (r.weld_type == Kind::measurement_stud) WELD_assign_real_attribute(f, "Stud_Size", r.stud_size);
    if (r.weld_type == Kind::measurement_slot) {
        WELD_assign_real_attribute(f, "Slot_Width", r.slot_width);
        WELD_assign_real_attribute(f, "Slot_Length", r.slot_length);
    }
    // An invalid method writes nothing and leaves any earlier text in place.
    if (r.size_method != Record::SizeMethod::Invalid)
        WELD_assign_str_attribute(f, "Size_Method", r.size_method == Record::SizeMethod::Auto ? "Auto" : "Manual");
}

// ---- the characteristics of one point -----------------------------------------------------------------------------

void PointCommand::SetCharacteristic(Data& d, const std::string& title, WeldJA::WeldAttribType type,
                                     const std::string& value) {
    // Works on a list that is stored back as a whole at the end; changing it here alone would not
    // reach the point.
    Characteristics list = WELDUI_SPOT_get_weld_charx_by_index(d, d.current_point);
    const Attr::Attr now(title, value_of(type, value));
    // Titles are compared without regard to case. An unknown title is added, a known one of the
    // same type gets the new value, and a known one of another type keeps its own.
    const auto known =
        std::ranges::find_if(list, [&](const Characteristic& c) { return !STR_compare_i(c.title(), title); });
    if (known == list.end())
        list.push_back({.state = Characteristic::assigned, .name = title, .attribute = now});
    else if (known->type() == now.desc.type)
        known->attribute.value = now.value;
    WELDUI_SPOT_set_charx_to_nth_point(d, d.current_point, std::move(list));
}
void PointCommand::RemoveCharacteristic(Data& d, const std::string& title, WeldJA::WeldAttribType type) {
    Characteristics list = WELDUI_SPOT_get_weld_charx_by_index(d, d.current_point);
    // The attribute is built just to translate the type into the one that stored characteristics
    // report; its value is not used.
    const Attr::Type kind = Attr::Attr(title, value_of(type, {})).desc.type;
    // Title and type must both match, so a characteristic of the same name but another type stays.
    std::erase_if(list, [&](const Characteristic& c) { return c.type() == kind && !STR_compare_i(c.title(), title); });
    WELDUI_SPOT_set_charx_to_nth_point(d, d.current_point, std::move(list));
}
