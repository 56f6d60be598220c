// What the host's other libraries ask of the weld preferences, beside the accessors of weld/base/preferences.
#pragma once
#include "weld/base/characteristics/definitions.h"
#include "weld/base/preferences/part_preferences.h"

int WELD_read_prf_file();                // the current set and the defaults anew, from the customer defaults; 0
int WELD_set_pref_defaults();            // the current set alone; 0
double WELD_ask_pref_units_factor();     // 1: the preferences are kept in millimetres,
void WELD_set_pref_units_factor(double); // whatever is set
KYR::Weld::Characteristics WELD_ask_avail_charx(); // none: they are read for each type of weld

#define WELD_SPOT_SETTINGS(KIND)                                                                                       \
    bool WELD_read_##KIND##_create_csys_val();                                                                         \
    void WELD_set_##KIND##_create_csys_val(bool);                                                                      \
    bool WELD_read_##KIND##_update_tgl_val();                                                                          \
    void WELD_set_##KIND##_update_tgl_val(bool);
WELD_SPOT_SETTINGS(arcspot)
WELD_SPOT_SETTINGS(resspot)
WELD_SPOT_SETTINGS(dollop)
WELD_SPOT_SETTINGS(clinch)
#undef WELD_SPOT_SETTINGS
// How many sheets a stack may miss; -1 below two sheets.
int WELD_ask_pref_arcspot_tolerance(int sheets);
int WELD_ask_pref_resspot_tolerance(int sheets);
void WELD_set_pref_arcspot_tolerance(int sheets, int value);
void WELD_set_pref_resspot_tolerance(int sheets, int value);

// ---- the preference object of the work part
int WELD_initialize_pref_udo_class(); // 0
tag_t WELD_get_pref_udo_in_work_part();
tag_t WELD_PREF_ask_pref_udo(); // the same
void WELD_pref_read_udo_data(); // into the current set; nothing without one
void WELD_pref_update_udo();    // from the current set; a new one starts its numbers at the lower ends of their ranges
// The titles that name connected parts on welds, datums and measurements; each empty when it is not set.
std::vector<std::string> WELD_PREF_ask_current_db_part_title_from_udo();
std::optional<std::string> WELD_PREF_GetDbPartTitleFromStrings(int family, const std::vector<std::string>&); // 1 to 3
