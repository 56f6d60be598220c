// The current weld preferences, and how customer defaults fill them.
#include "weld/base/preferences/preferences.h"
#include "host/annotation/preferences.h"
#include "host/part/context.h"
#include "host/part/udobj.h"
#include "host/system/defaults.h"
#include "host/system/error.h"
#include "host/system/text.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/preferences/spot_points.h"
#include "weld/base/terms/work_place.h"
#include <cstdio>
#include <map>
#include <optional>
#include <set>
#include <variant>

namespace KYR::Weld {
using namespace Preference;

namespace {
// Three sets stand side by side. The program's own set serves work parts without a preference
// object, the defaults are what AskDefault answers from, and the part's set is a copy that
// CurrentPreferences reads again when the part or its kept data differ.
struct Sets {
    Preferences of_program, defaults;
    // Those of the last work part that keeps its own, and what it kept when they were read.
    Preferences of_part;
    // Zero matches no work part that has a preference object, so the first such part is read.
    tag_t part = 0;
    UDOBJ_data_t kept;
};
Sets& sets() {
    static Sets s;
    return s;
}

// ---- settings that are fixed --------------------------------------------------------------------------------------

std::optional<int> fixed(Integer p) {
    // AskInForce takes these before the stored value: a group size of 5 set through SetPreference
    // is stored, but 2 is still answered.
    switch (p) {
    case min_group_size:
        return 2;
    case resspot_2t_marker:
        return 38;
    case resspot_3t_marker:
        return 39;
    default:
        return std::nullopt;
    }
}
std::optional<double> fixed(Real p) {
    // The values are millimetres, grouped by value, so a preference may stand in one set only: the
    // search stops at the first hit. AskPreference converts them afterwards; at 25.4 mm to the
    // unit, 12.5 becomes about 0.492. It answers for the beads itself, so their entries here count
    // for callers of AskInForce.
    static const std::map<double, std::set<Real>> values{
        {0, {arcspot_minimum_gap, resspot_minimum_gap, seam_minimum_gap}},
        {0.625, {dollop_minimum_gap, clinch_minimum_gap}},
        {6.25,
         {plgslt_min_edge_dist, arcspot_min_edge_dist, resspot_min_edge_dist, seam_min_edge_dist, dollop_min_edge_dist,
          clinch_min_edge_dist, bead_maximum_gap, bead_minimum_gap, bead_min_edge_dist, bead_min_spacing}},
        {12.5,
         {arcspot_maximum_gap, resspot_maximum_gap, seam_maximum_gap, arcspot_min_spacing, resspot_min_spacing,
          seam_min_spacing, dollop_min_spacing, clinch_min_spacing}},
        {25, {dollop_maximum_gap, clinch_maximum_gap}}};
    for (const auto& [value, preferences] : values)
        if (preferences.contains(p)) return value;
    return std::nullopt;
}
// This rests on the order of the places: 36 and 37 are plain numbers and everything below is a
// length. A length placed behind them would pass without conversion.
bool is_length(Real p) { return p < arc_weld_grid_top_disp; }

// ---- customer defaults --------------------------------------------------------------------------------------------

struct Source {
    // The type held by the variant decides how read asks for the key and which array of the set
    // receives the value.
    const char* key;
    std::variant<Integer, Real, Text> preference;
    std::size_t longest = 0; // characters of a text; 0: any number
};
// A key may stand here several times, as the title of the connected part number does for welds,
// datums and measurements. Preferences without a line keep what AskCustomerDefaults gave them
// first, or zero or empty.
const Source sources[] = {
    {"Weld_ConnectedPartNumberTitle", conn_part_num_title, 29},
    {"Weld_ObjectLayer", weld_object_layer},
    {"Weld_ConstructionLayer", construction_layer},
    {"Weld_IdNumUpperRange", id_num_upper_range},
    {"Weld_IdNumLowerRange", id_num_lower_range},
    {"Weld_GroupIdUpperRange", group_id_upper_range, 4},
    {"Weld_GroupIdLowerRange", group_id_lower_range, 4},
    {"Weld_SymbolDecimalPlaces", ws_decimal_places},
    {"Weld_IdNumReuse", reuse_del_id},
    {"Weld_ReferenceSet", ref_set_name, 29},
    {"Weld_AssociativeColor", assoc_color},
    {"Weld_NonAssociativeColor", non_assoc_color},
    {"Weld_NonStandardColor", non_std_color},
    {"Weld_RetainedColor", retained_color},
    {"Weld_GrooveMinimumEdgeDistance", groove_min_edge_dist},
    {"Weld_FilletMinimumEdgeDistance", fillet_min_edge_dist},
    {"Weld_EdgeMaximumGap", edge_maximum_gap},
    {"Weld_EdgeMinimumGap", edge_minimum_gap},
    {"Weld_EdgeMinimumEdgeDistance", edge_min_edge_dist},
    {"Weld_DraftArcWeldGridTopDisp", arc_weld_grid_top_disp},
    {"Weld_DraftArcWeldGridEndCapDisp", arc_weld_grid_endcap_disp},
    {"Weld_WeldPrefixName", weld_name_prefix},
    {"Weld_ConnectedPartNumberTitle", datum_conn_part_num_title},
    {"Weld_DatumObjectLayer", datum_object_layer},
    {"Weld_DatumIdNumLowerRange", datum_id_num_lower_range},
    {"Weld_DatumIdNumUpperRange", datum_id_num_upper_range},
    {"Weld_DatumColor", datum_object_color},
    {"Weld_DatumPrefixName", datum_name_prefix},
    {"Weld_ConnectedPartNumberTitle", measurement_conn_part_num_title},
    {"Weld_MeasurementObjectLayer", measurement_object_layer},
    {"Weld_MeasurementIdNumLowerRange", measurement_id_num_lower_range},
    {"Weld_MeasurementIdNumUpperRange", measurement_id_num_upper_range},
    {"Weld_MeasurementColor", measurement_object_color},
    {"Weld_MeasurementPrefixName", measurement_name_prefix},
};

// Whatever is not read leaves the value in the set untouched, so the caller fills in its built-in
// values beforehand.
void read(Preferences& p, const Source& s, LongTexts long_texts) {
    if (const auto* i = std::get_if<Integer>(&s.preference))
        p[*i] = *i == reuse_del_id ? PMAN_ask_logical(s.key) : PMAN_ask_int(s.key);
    else if (const auto* r = std::get_if<Real>(&s.preference)) {
        // A length has its key completed with a unit and is stored as it is read. Without a root
        // part it is not asked for at all and stays 0.
        if (!is_length(*r))
            p[*r] = PMAN_ask_real(s.key);
        else if (CONTEXT_ask_root_part())
            p[*r] = PMAN_ask_real(WELD_name_append_unit(s.key));
    } else {
        // An empty text does not count as a setting: the reference set stays "MODEL" then. A text
        // beyond its limit is likewise left out when long ones are passed over; a limit of 0 means
        // no check.
        const std::string text = PMAN_ask_string(s.key);
        if (long_texts == LongTexts::passed_over && s.longest && STR_exceeds_limits(text, std::string::npos, s.longest))
            std::printf("WELD Message: Preference value string longer than %zu characters: %s\n", s.longest, s.key);
        else if (!text.empty())
            p[std::get<Text>(s.preference)] = text;
    }
}
} // namespace

// They are read anew once the part keeps others: after another work part, a preference builder, an undo.
Preferences& CurrentPreferences() {
    Sets& s = sets();
    // Callers get a reference into the shared sets, so writing through it changes the current set
    // at once. For a part with its own preferences that is the copy, which the next reading
    // overwrites.
    const tag_t work = PartAtWork(), object = PreferenceObject(work);
    if (!object) return s.of_program;
    // The part alone is not enough to compare: an undo can change the data of the object while the
    // work part stays the same.
    if (work != s.part || !UDOBJ_has_data(object, s.kept)) {
        // The part and its data are noted after the reading. If the first reading for a part
        // throws, the old part is still noted and the next call tries again.
        s.of_part = AskPreferencesOf(work);
        s.part = work;
        s.kept = UDOBJ_ask_udo_data(object);
    }
    return s.of_part;
}

// Built-in values come first, then the customer defaults in the order of the table, and last what
// is derived from them.
Preferences AskCustomerDefaults(Missing missing, LongTexts long_texts) {
    Preferences p;
    p[weld_object_layer] = p[construction_layer] = 1;
    p[ref_set_name] = "MODEL";
    for (const Source& s : sources) {
        try {
            read(p, s, long_texts);
        } catch (...) {
            // A caller that wants missing values raised gets no set at all, since the first
            // failure ends the reading.
            if (missing == Missing::raises) throw;
            ERROR_acknowledge(); // one wrong line must not take the other settings away
        }
    }
    // The standard has no line in the table: it follows the annotation preferences of the host.
    p[stds] = ANN_GBL_preferences().weldStandard;
    // This has to come after the loop, because the current numbers are worked out from the lowest
    // ones just read.
    RestartNumbers(p);
    return p;
}
// The current number is the last one given out, so it starts one below the range: a lowest number
// of 100 gives 99. A lowest number of 0 or less is taken unchanged.
void RestartNumbers(Preferences& p) {
    for (const Family f : families)
        p[PreferencesOf(f).current_number] = NumberBefore(p[PreferencesOf(f).lowest_number]);
}

// ---- accessors ----------------------------------------------------------------------------------------------------

int AskInForce(const Preferences& p, Integer i) { return fixed(i).value_or(p[i]); }
// A fixed value wins over the stored one. The result stays in millimetres, whatever the units of
// the work part.
double AskInForce(const Preferences& p, Real r) { return fixed(r).value_or(p[r]); }
int AskPreference(Integer p) { return AskInForce(CurrentPreferences(), p); }
// Beads are answered without the set and without conversion: 6.25 mm at 25.4 mm to the unit would
// give 0.246 instead of 0.25. The test needs the four bead places to stay next to each other.
// Without a work part they are 0.
double AskPreference(Real p) {
    if (p >= bead_maximum_gap && p <= bead_min_spacing) { // a round number in either unit
        const tag_t part = PartAtWork();
        return !part ? 0 : PART_ask_units(part) == 1 ? 0.25 : 6.25;
    }
    const double value = AskInForce(CurrentPreferences(), p);
    return is_length(p) ? value * WELD_ask_part_units_factor() : value;
}
void SetPreference(Integer p, int value) { CurrentPreferences()[p] = value; }
// The reverse of the conversion in AskPreference: with 25.4 mm to the unit, 0.5 is stored as 12.7.
void SetPreference(Real p, double value) {
    CurrentPreferences()[p] = is_length(p) ? value / WELD_ask_part_units_factor() : value;
}
void SetPreference(Text p, const std::string& value) { CurrentPreferences()[p] = value; }
void SetPreference(List p, const std::vector<std::string>& value) {
    if (!value.empty()) CurrentPreferences()[p] = value;
}
// Defaults are answered as they were read, past the fixed values: min_group_size, which no
// customer default fills, is 0 here but 2 from AskPreference.
int AskDefault(Integer p) { return sets().defaults[p]; }
double AskDefault(Real p) { return sets().defaults[p] * WELD_ask_part_units_factor(); }
const std::string& AskDefault(Text p) { return sets().defaults[p]; }
const std::vector<std::string>& AskDefault(List p) { return sets().defaults[p]; }
} // namespace KYR::Weld

// The header used this macro name for the declarations and then undefined it; here it gives the
// bodies. The enum type of the name picks the overload, so one pattern serves numbers, texts and
// lists.
#define WELD_ACCESSORS(T, NAME)                                                                                        \
    T WELD_ask_pref_##NAME() { return KYR::Weld::AskPreference(KYR::Weld::Preference::NAME); }                         \
    T WELD_ask_def_##NAME() { return KYR::Weld::AskDefault(KYR::Weld::Preference::NAME); }                             \
    void WELD_set_pref_##NAME(const T& v) { KYR::Weld::SetPreference(KYR::Weld::Preference::NAME, v); }
WELD_ALL_ACCESSORS

double WELD_ask_part_units_factor() {
    // The root part stands in when there is no work part. The factor multiplies millimetres: 25.4
    // mm to the unit gives about 0.0394.
    const tag_t work = KYR::Weld::PartAtWork(), part = work ? work : CONTEXT_ask_root_part();
    return part ? 1 / PART_millimetres_per_unit(part) : 1;
}

int WELD_prf_initialize() {
    using namespace KYR::Weld;
    // The assignments run from right to left, and the current set is looked up last. If the work
    // part keeps its own preferences, its copy takes the defaults as well, until it is read again.
    CurrentPreferences() = sets().of_program = sets().defaults = AskCustomerDefaults(Missing::stays_built_in);
    // Members that are not named return to their initial values, so createCsys and the tolerances
    // are reset. The toggle is read before the assignment and survives.
    for (const SpotKind k : {SpotKind::arcspot, SpotKind::resspot, SpotKind::dollop, SpotKind::clinch})
        AskSpotSettings(k) = {.updateToggle = AskSpotSettings(k).updateToggle};
    return 0;
}
