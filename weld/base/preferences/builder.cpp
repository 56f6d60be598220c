// The preference builder: its members are the preferences of its part while they are edited.
#include "weld/base/preferences/builder.h"
#include "host/annotation/preferences.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/base/preferences/part_preferences.h"
#include <algorithm>

// Loads the weld preferences of a part into the builder's members and writes them back on commit.
// One list of pairs, each a member and its preference, drives both directions, so a pair added
// there is loaded, checked and stored without further code. InitCreate has to run first, because
// validation and commit take every listed value from the members.
OM_REGISTER_BUILDER(KYR::Weld::WeldPreferenceBuilder, 37)

namespace KYR::Weld {
using namespace Preference;

// The members are strings, numbers and lists of texts, so f must accept any of these types; the
// callers pass generic lambdas. A member missing here would neither be loaded nor stored.
template <class F> void WeldPreferenceBuilder::each_preference(const F& f) {
    f(m_weldPartNumber, conn_part_num_title);
    f(m_weldStandard, stds);
    f(m_weldObjectLayer, weld_object_layer);
    f(m_weldConstLayer, construction_layer);
    f(m_weldIdLowerRange, id_num_lower_range);
    f(m_weldIdUpperRange, id_num_upper_range);
    f(m_weldGroupIdLowerRange, group_id_lower_range);
    f(m_weldGroupIdUpperRange, group_id_upper_range);
    f(m_weldNamePrefix, weld_name_prefix);
    f(m_weldAssoColor, assoc_color);
    f(m_weldFixedColor, non_assoc_color);
    f(m_weldRetainedColor, retained_color);
    f(m_currentGroupIDColorIndex, current_color_idx);
    f(m_weldSymbolDecimalPlaces, ws_decimal_places);
    f(m_weldArcGridLineTopDisp, arc_weld_grid_top_disp);
    f(m_weldArcGridLineEndCapDisp, arc_weld_grid_endcap_disp);
    f(m_datumPartNumber, datum_conn_part_num_title);
    f(m_datumObjectLayer, datum_object_layer);
    f(m_datumIdLowerRange, datum_id_num_lower_range);
    f(m_datumIdUpperRange, datum_id_num_upper_range);
    f(m_datumNamePrefix, datum_name_prefix);
    f(m_datumObjectColor, datum_object_color);
    f(m_datumSelectedPrefixItems, datum_prefix);
    f(m_datumSelectedSuffixItems, datum_suffix);
    f(m_measurementPartNumber, measurement_conn_part_num_title);
    f(m_measurementObjectLayer, measurement_object_layer);
    f(m_measurementIdLowerRange, measurement_id_num_lower_range);
    f(m_measurementIdUpperRange, measurement_id_num_upper_range);
    f(m_measurementNamePrefix, measurement_name_prefix);
    f(m_measurementObjectColor, measurement_object_color);
    f(m_measurementSelectedPrefixItems, measurement_prefix);
    f(m_measurementSelectedSuffixItems, measurement_suffix);
}

void WeldPreferenceBuilder::InitCreate(PART_part* part) {
    init_object(part);
    const tag_t t = ask_part();
    const Preferences now = AskPreferencesOf(t);
    SetObject(t);
    each_preference([&](auto& member, auto preference) { member = now[preference]; });
    // The offered lists are built after the members are loaded, since they take in what is already
    // chosen.
    offer(m_datumPrefixList, "Weld_DatumUsagePrefix", m_datumSelectedPrefixItems);
    offer(m_datumSuffixList, "Weld_DatumUsageSuffix", m_datumSelectedSuffixItems);
    offer(m_measurementPrefixList, "Weld_MeasurementUsagePrefix", m_measurementSelectedPrefixItems);
    offer(m_measurementSuffixList, "Weld_MeasurementUsageSuffix", m_measurementSelectedSuffixItems);
}
void WeldPreferenceBuilder::offer(Texts& offered, const char* key, const Texts& chosen) {
    offered = PMAN_ask_string_list(key);
    // A chosen text that the configured list lacks is appended, so that it can still be offered.
    // Case is ignored, as STR_compare_i gives 0 for equal texts: "Slot" offered with "slot" and
    // "Hole" chosen gives "Slot", "Hole".
    for (const std::string& c : chosen)
        if (std::none_of(offered.begin(), offered.end(), [&](const auto& o) { return !STR_compare_i(o, c); }))
            offered.push_back(c);
}

void WeldPreferenceBuilder::put_into(Preferences& p) {
    // Another range starts from its beginning.
    const auto restart = [&](int first, Integer lower, Integer current) {
        if (first != p[lower]) p[current] = NumberBefore(first);
    };
    // These must run before the members are copied, because they compare with the old lower limits
    // still in p. Going from 100 to 500 resets the current number to NumberBefore(500); an
    // unchanged 100 leaves it alone, and so does a new upper limit.
    restart(m_weldIdLowerRange, id_num_lower_range, current_weld_id);
    restart(m_datumIdLowerRange, datum_id_num_lower_range, current_datum_id);
    restart(m_measurementIdLowerRange, measurement_id_num_lower_range, current_measurement_id);
    each_preference([&](const auto& member, auto preference) { p[preference] = member; });
}
int WeldPreferenceBuilder::validate_nothrow() {
    // A fresh set, so the check sees the members on top of default values and leaves the part
    // untouched.
    Preferences p;
    put_into(p);
    return CheckPreferences(p);
}
tag_t WeldPreferenceBuilder::commit() {
    Preferences p = AskPreferencesOf(ask_part()); // numbers may have been given out since this builder was made
    put_into(p);
    // Must follow put_into, which has just written the standard as typed. The annotation and the
    // stored preferences both get the upper-case form, so "iso" becomes "ISO", while the member
    // keeps what was entered.
    p[stds] = STR_make_uc(m_weldStandard);
    ANN_WELD_set_standard(ask_part(), p[stds]);
    StorePreferences(ask_part(), p);
    return 0;
}
} // namespace KYR::Weld
