// Writes and reads the attributes of welds, and knows which titles are the module's own.
#include "weld/base/feature/attributes.h"
#include "host/annotation/preferences.h"
#include "host/feature/smart.h"
#include "host/kernel/measured.h"
#include "host/part/unit.h"
#include "host/pdm/design_feature.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/terms/kind_titles.h"
#include <array>
#include <fmt/format.h>

using namespace KYR;
using namespace KYR::Weld;

// ---- whose attribute it is ----------------------------------------------------------------------------------------

FEATURE_RECORD* WELD_spot_get_sm_point_feature(tag_t t) {
    // An occurrence is replaced by its prototype first, so that a point seen in an assembly leads
    // to the same feature as in its own part.
    t = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
    if (auto* f = OM::find_as<FEATURE_RECORD>(t)) return f;
    if (!SO_is_so(t) && !OM::find_as<POINT>(t)) return nullptr;
    FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(t);
    // A smart object gives whatever feature shows it. A plain point counts only when that feature
    // has weld parameters, so the point of another kind of feature gives null.
    return SO_is_so(t) || parms_of<WeldParms>(f) ? f : nullptr;
}

// The feature whose attributes count for the object, too: of a point always, of a body for some kinds of welds.
static const FEATURE_RECORD* lender(tag_t t) {
    // A feature lends nothing to itself: WELD__read_attribute has already asked it, and a second
    // look would find the same.
    if (OM::find_as<FEATURE_RECORD>(t)) return nullptr;
    if (const FEATURE_RECORD* f = WELD_spot_get_sm_point_feature(t)) return f;
    const FEATURE_RECORD* f = WeldOf(t);
    const auto* w = parms_of<WeldParms>(f);
    return w && w->Has(lends_attributes) ? f : nullptr;
}
static tag_t redirect(tag_t t, WeldFlags flag) {
    // The caller's flag decides where the attribute goes: texts ask for point_attributes, locked
    // values for point_locks. Without a feature, or when its parameters lack the flag, the object
    // keeps the attribute itself.
    const FEATURE_RECORD* f = WELD_spot_get_sm_point_feature(t);
    const auto* w = parms_of<WeldParms>(f);
    return w && w->Has(flag) ? f->ask_tag() : t;
}

void WELD_assign_int_attribute(tag_t t, const std::string& title, int value) {
    if (t) Attr::SetUserAttribute(t, title, value);
}
void WELD_assign_real_attribute(tag_t t, const std::string& title, double value) {
    if (t) Attr::SetUserAttribute(t, title, value);
}
void WELD_assign_null_attribute(tag_t t, const std::string& title) {
    if (t) Attr::SetNullUserAttribute(t, title);
}
void WELD_assign_str_attribute(tag_t t, const std::string& title, const std::string& value) {
    if (t) Attr::SetUserAttribute(redirect(t, point_attributes), title, value);
}
void WELD_assign_str_attribute_lock(tag_t t, const std::string& title, const std::string& value) {
    SetLocked(t, title, value);
}
void WELD_assign_decimal_places_str_attribute(tag_t t, const std::string& title, double value) {
    WELD_assign_str_attribute(t, title, FormatNumber(value, WELD_ask_pref_ws_decimal_places()));
}
void WELD_assign_ref_attribute(tag_t t, const std::string& title, const EXP_expression* e) {
    // The text holds the name of the expression and not its value: for one named p7 it is
    // "<X.3@p7>". An expression without a name cannot be referred to this way, so nothing is
    // written.
    if (t && e && !e->ask_name().empty()) Attr::SetUserAttribute(t, title, "<X.3@" + e->ask_name() + '>');
}
void WELD_delete_attribute(tag_t t, const std::string& title) {
    const FEATURE_RECORD* f = WELD_spot_get_sm_point_feature(t);
    if (t) Attr::RemoveUserAttribute(f ? f->ask_tag() : t, title);
}
std::string WELD_remove_trailing_zeros(std::string text) {
    // Zeros are cut only behind a decimal point: "2.500" becomes "2.5" and "3.000" becomes "3",
    // but "100" stays, as it would otherwise turn into "1". A text that ends with its point is
    // returned unchanged.
    const std::size_t point = text.find('.');
    if (ANN_GBL_preferences().trailingZeros || point == text.npos || point + 1 == text.size()) return text;
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text;
}

static std::optional<Attr::Attr> read(tag_t t, const std::string& title) {
    if (auto a = Attr::GetUserAttribute(t, title)) return a;
    // The title is tried as an alias only after no attribute has been found under it. The second
    // list is looked at before the first, and of a list that isn't empty just the front title is
    // read, even if that gives nothing.
    const Attr::Titles real = Attr::GetTitlesFromAlias(t, title);
    for (const auto* titles : {&real.second, &real.first})
        if (!titles->empty()) return Attr::GetUserAttribute(t, titles->front());
    return std::nullopt;
}
std::optional<Attr::Attr> WELD__read_attribute(tag_t t, const std::string& title) {
    if (!OM::find(t)) return std::nullopt;
    if (auto a = read(t, title)) return a;
    const FEATURE_RECORD* f = lender(t);
    return f ? read(f->ask_tag(), title) : std::nullopt;
}

std::vector<Attr::Attr> WELD__cycle_attributes(tag_t t) {
    std::vector<Attr::Attr> out;
    Attr::Iterator all(t);
    while (auto a = all.GetNext()) out.push_back(std::move(*a));
    return out;
}
std::vector<std::string> WELD_populate_attr_list(std::span<const tag_t> welds) {
    std::vector<std::string> out;
    for (const tag_t t : welds) {
        // The lender's attributes stand in for those of the object; the two aren't merged. The
        // object's own titles are listed only when there is no lender or it has no attributes.
        std::vector<Attr::Attr> attributes = WELD__cycle_attributes(OM_ask_object_tag(lender(t)));
        if (attributes.empty()) attributes = WELD__cycle_attributes(t);
        for (const Attr::Attr& a : attributes)
            if (!std::ranges::count(out, a.desc.title)) out.push_back(a.desc.title);
    }
    return out;
}

// ---- titles of the module -----------------------------------------------------------------------------------------

bool WELD_is_charx_attribute(int kind, std::string_view title) {
    if (title.empty() || IsOwnTitle(kind, title)) return false;
    // The titles for connected parts are built from a preference, so they are tested here and not
    // by IsOwnTitle. If the preference says "Part", a title "PART 3" is the module's own, because
    // upper and lower case don't matter, while "Part 5" is the user's.
    const std::string connected = PMAN_ask_string("Weld_ConnectedPartTitle");
    return std::ranges::none_of(std::array{" 1", " 2", " 3", " 4"},
                                [&](const char* number) { return !STR_compare_i(connected + number, title); });
}

// ---- values -------------------------------------------------------------------------------------------------------

namespace KYR::Weld {
std::string AskText(tag_t t, const std::string& title) {
    const auto a = WELD__read_attribute(t, title);
    const auto* text = a ? std::get_if<std::string>(&a->value) : nullptr;
    return text ? *text : "";
}
void SetLocked(tag_t t, const std::string& title, Attr::Value value, int unit, const std::string& category) {
    if (!t) return;
    Attr::Attr a(title, std::move(value));
    a.desc.category = category;
    a.desc.SetUnitType(unit);
    a.SetLockedNow();
    Attr::SetUserAttribute(redirect(t, point_locks), std::move(a));
}
// Removing is limited to the type null, so a text or number under the same title survives when the
// mark is taken away.
void SetMark(tag_t t, const std::string& title, bool present) {
    if (present)
        Attr::SetNullUserAttribute(t, title);
    else
        Attr::RemoveUserAttribute(t, title, Attr::Type::null);
}

std::string FormatNumber(double value, int decimals) {
    // A negative count of decimals is treated as 0. With 2 decimals, 2.5 is first written as
    // "2.50" and then cut to "2.5", unless annotations show trailing zeros.
    return WELD_remove_trailing_zeros(fmt::format("{:.{}f}", value, std::max(decimals, 0)));
}
std::string AsAnnotationsWrite(std::string text) {
    constexpr int comma = 2;
    // The zeros have to go before the decimal sign changes, since WELD_remove_trailing_zeros looks
    // for a point: "2,50" would keep its zero.
    text = WELD_remove_trailing_zeros(std::move(text));
    if (ANN_GBL_preferences().decimalPoint == comma) std::replace(text.begin(), text.end(), '.', ',');
    return text;
}
void SetFormattedNumber(tag_t t, const std::string& title, double value) {
    // The number is stored as a text in the style that the preferences have now, so a later change
    // of them doesn't alter it.
    SetLocked(t, title, AsAnnotationsWrite(FormatNumber(value, ANN_GBL_preferences().decimalPlaces)));
}
std::optional<double> NumberOf(const Attr::Value& value) {
    if (const auto* whole = std::get_if<int>(&value)) return *whole;
    if (const auto* real = std::get_if<double>(&value)) return *real;
    const auto* text = std::get_if<std::string>(&value);
    return text ? std::optional(ANN_read_number(*text).value_or(0)) : std::nullopt;
}
void ReplaceTexts(tag_t weld, const TitledTexts& texts, const std::function<bool(const std::string&)>& is_old) {
    // The loop runs over a copy of the attributes, so removing some of them doesn't disturb it.
    // With old texts A and B and new texts B and C, A is removed, B is written in place and C is
    // added.
    for (const Attr::Attr& attribute : WELD__cycle_attributes(weld))
        if (const std::string& title = attribute.desc.title;
            is_old(title) && !std::ranges::count(texts, title, &TitledTexts::value_type::first))
            Attr::RemoveUserAttribute(weld, title, Attr::Type::string);
    for (const auto& [title, value] : texts) WELD_assign_str_attribute(weld, title, value);
}
double MillimetresOf(tag_t object) {
    // The prototype is asked so that the units are those of the part that defines the object, not
    // of an assembly that shows it.
    const tag_t t = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    const bool is_managed = OM::find_as<Part::PdmDesignFeature>(t) || OM::find_as<Attr::AttributeGroup>(t) ||
                            OM::find_as<Part::PdmDesignFeatureImplementation>(t);
    return is_managed ? 1 : PART_millimetres_per_unit(PART_ask_part_of_object(t));
}
Attr::Value MeasuredIn(double millimetres, tag_t object, const Attr::Attr& a) {
    const double* real = std::get_if<double>(&a.value);
    // A real with a unit is taken to be in millimetres, whatever the units of the object's part.
    // It is divided once for each dimension: a length of 50.8 becomes 2 for units of 25.4 mm.
    if (real && a.desc.unit) return *real / std::pow(millimetres, UNIT_ask_dimension(a.desc.unit));
    const double own = MillimetresOf(object);
    // Plain numbers and texts carry no unit, so their title has to tell how many dimensions of
    // length they have. With 0, or when both units are the same, the value is returned as it is.
    const int dimensions = own == millimetres ? 0 : DimensionsOf(a.desc.title);
    if (!dimensions) return a.value;
    // From an object in inches to millimetres, own is 25.4 and the scale of a length is 25.4, so 2
    // becomes 50.8. For two dimensions the scale is 25.4 squared, which is 645.16.
    const double scale = std::pow(own / millimetres, dimensions);
    if (real) return *real * scale;
    // The scale makes a real of a whole number, so 3 inches give 76.2 and not 76.
    if (const int* whole = std::get_if<int>(&a.value)) return *whole * scale;
    const auto* text = std::get_if<std::string>(&a.value);
    const auto number = text ? ANN_read_number(*text) : std::nullopt;
    // A larger unit needs more decimals to say the same: with two places 1 mm would be 0.04 in,
    // with two more it is 0.0394. A text that isn't a number is returned unchanged below.
    const int finer = millimetres > own ? 2 : 0; // 0.001 mm are 0.00004 in
    return number ? AsAnnotationsWrite(FormatNumber(*number * scale, ANN_GBL_preferences().decimalPlaces + finer))
                  : a.value;
}
void SetPosition(tag_t t, const Point3& p) {
    Attr::SetUserAttribute(t, Title::x_pos, p.x);
    Attr::SetUserAttribute(t, Title::y_pos, p.y);
    Attr::SetUserAttribute(t, Title::z_pos, p.z);
}
void SetDirection(tag_t t, const std::array<const char*, 3>& titles, const Vector3& v) {
    const std::array values{v.x, v.y, v.z};
    // Tiny components are set to 0 before they are formatted. Otherwise -1e-12 would keep its sign
    // through the rounding and be written as "-0".
    for (std::size_t i = 0; i < values.size(); ++i)
        WELD_assign_decimal_places_str_attribute(t, titles[i], std::abs(values[i]) > 1e-10 ? values[i] : 0);
}
static void set_weld_volume(tag_t object, double cubic_metres) {
    const tag_t part = PART_ask_part_of_object(object);
    // The factor is one of length, so a volume takes it three times. With a factor of 1000,
    // 0.000002 cubic metres become 2000 in units of the part.
    const double to_part = PART_ask_bv_scale_factors(part).to_part;
    SetLocked(object, Title::weld_volume, cubic_metres * to_part * to_part * to_part, UNIT_get_unit_type_of(part, 3));
}
void SetWeldVolume(tag_t object, tag_t body) {
    // An object of 0 or a body without a solid is passed over silently. Unlike the overload below,
    // this one writes whatever volume it measures.
    if (const BV_ENTITY_t solid = PX_ask_ptag_of_ky_eid(body); object && solid != BV_ENTITY_null)
        set_weld_volume(object, BV_BODY_ask_volume(solid));
}
void SetWeldVolume(tag_t object, BV_ENTITY_t solid) {
    if (!object || solid == BV_ENTITY_null) return;
    const double volume = BV_BODY_ask_volume(solid);
    // While the body is being built, a volume of 0 or less raises a fault, so such a value doesn't
    // reach the attribute.
    if (volume <= 0) ERROR_raise(Fault::weld_not_made, "The weld would have no volume");
    set_weld_volume(object, volume);
}
void SetSegmentLength(tag_t object, double length) {
    // A length of 0 or less writes nothing and doesn't remove a length that was written earlier.
    if (object && length > 0)
        SetLocked(object, Title::segment_length, length, UNIT_get_default_unit_type(PART_ask_part_of_object(object)));
}
void CopyAttributes(tag_t from, std::span<const tag_t> to) {
    // Skipping the source lets callers pass a whole list that includes it; zeros in the list do no
    // harm either.
    for (const tag_t t : to)
        if (from && t && t != from) Attr::CopyUserAttributes(from, t, true);
}
} // namespace KYR::Weld
