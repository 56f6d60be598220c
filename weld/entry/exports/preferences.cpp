// The names by which other libraries know the preferences.
#include "weld/entry/exports/preferences.h"
#include "weld/base/preferences/spot_points.h"
#include "weld/base/terms/work_place.h"

using namespace KYR::Weld;

// Passes requests on to three places: the current set of preferences, the settings of each kind of
// spot, and the preference object stored in the work part. Reading the object fills the current
// set, and updating writes the current set back to the object.
int WELD_read_prf_file() { return WELD_prf_initialize(); }
int WELD_set_pref_defaults() {
    // Replaces the whole set, so whatever was changed in it before is lost.
    CurrentPreferences() = AskCustomerDefaults(Missing::stays_built_in);
    return 0;
}
double WELD_ask_pref_units_factor() { return 1; }
void WELD_set_pref_units_factor(double) {}
Characteristics WELD_ask_avail_charx() { return {}; }

// KIND is both pasted into the function names and used as an enumerator, so it must be spelt
// exactly as in SpotKind. The setters write through the reference that AskSpotSettings returns.
#define WELD_SPOT_SETTINGS(KIND)                                                                                       \
    bool WELD_read_##KIND##_create_csys_val() { return AskSpotSettings(SpotKind::KIND).createCsys; }                   \
    void WELD_set_##KIND##_create_csys_val(bool on) { AskSpotSettings(SpotKind::KIND).createCsys = on; }               \
    bool WELD_read_##KIND##_update_tgl_val() { return AskSpotSettings(SpotKind::KIND).updateToggle; }                  \
    void WELD_set_##KIND##_update_tgl_val(bool on) { AskSpotSettings(SpotKind::KIND).updateToggle = on; }
WELD_SPOT_SETTINGS(arcspot)
WELD_SPOT_SETTINGS(resspot)
WELD_SPOT_SETTINGS(dollop)
WELD_SPOT_SETTINGS(clinch)
int WELD_ask_pref_arcspot_tolerance(int sheets) { return AskSheetTolerance(SpotKind::arcspot, sheets); }
int WELD_ask_pref_resspot_tolerance(int sheets) { return AskSheetTolerance(SpotKind::resspot, sheets); }
void WELD_set_pref_arcspot_tolerance(int sheets, int value) { SetSheetTolerance(SpotKind::arcspot, sheets, value); }
void WELD_set_pref_resspot_tolerance(int sheets, int value) { SetSheetTolerance(SpotKind::resspot, sheets, value); }

int WELD_initialize_pref_udo_class() {
    PreferenceClass();
    return 0;
}
tag_t WELD_get_pref_udo_in_work_part() { return PreferenceObject(PartAtWork()); }
tag_t WELD_PREF_ask_pref_udo() { return WELD_get_pref_udo_in_work_part(); }
void WELD_pref_read_udo_data() { WELD_pref_populate_udo_data_from_part(PartAtWork(), false); }
void WELD_pref_update_udo() {
    const tag_t part = PartAtWork();
    if (!part) ERROR_raise(Fault::no_part);
    // A copy, so that restarting the numbers for a new object does not restart those of the
    // current set.
    Preferences p = CurrentPreferences();
    // Has to be asked before storing, since afterwards the part has preferences in any case.
    if (!HasPreferences(part)) RestartNumbers(p);
    StorePreferences(part, p);
}
std::vector<std::string> WELD_PREF_ask_current_db_part_title_from_udo() {
    // The order counts: the lookup below takes family 2, the datum, from titles[1].
    return {AskPartNumberTitle(Family::weld), AskPartNumberTitle(Family::datum),
            AskPartNumberTitle(Family::measurement)};
}
std::optional<std::string> WELD_PREF_GetDbPartTitleFromStrings(int family, const std::vector<std::string>& titles) {
    // Also guards the index: family 3 with a list of two titles gives nothing.
    if (family < 1 || family > 3 || family > std::ssize(titles)) return std::nullopt;
    return titles[static_cast<std::size_t>(family - 1)];
}
