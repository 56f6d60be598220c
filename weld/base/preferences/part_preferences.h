// The weld preferences of a part. They are stored with it, in a user-defined object of the class "Weld Preference". In
// a collaborative design no part gets one; there the program's set answers.
#pragma once
#include "weld/base/preferences/preferences.h"
#include "weld/base/terms/kinds.h"

// Every builder of the module calls this when it is set up: a work part that has no preferences yet gets them from the
// customer defaults, and those of an older part are completed. Raises 3520011 without a work part.
void WELD_pref_populate_udo_data();
// The preferences of any part become the current ones, and stay as they are. With `make` a part that has none gets
// them, with its texts in upper case.
void WELD_pref_populate_udo_data_from_part(tag_t part, bool make);

// The last number that was given out in the family of the kind, in the work part. 0: none, or the kind has no numbers.
int WELD_ask_current_weld_id_from_udo(int kind);
void WELD_set_current_weld_id_into_udo(int kind, int number);
int WELD_ask_current_color_index_from_udo();
void WELD_set_current_color_index_into_udo(int index);

int WELD_ask_pref_weld_object_layer_part(tag_t object); // as the part of the object has it; 1 without preferences

namespace KYR::Weld {
struct FamilyPreferences {
    Preference::Integer layer, colour, lowest_number, highest_number, current_number;
    Preference::Text name_prefix, part_number_title;
};
const FamilyPreferences& PreferencesOf(Family); // of none those of welds

int PreferenceClass();
tag_t PreferenceObject(tag_t part); // 0: it has none
inline bool HasPreferences(tag_t part) { return PreferenceObject(part) != 0; }
void DeleteWeldPreferenceObject(tag_t part);

// The title of the part attribute whose value names a connected part on welds, datums or measurements. Empty: not set.
std::string AskPartNumberTitle(Family);

Preferences AskPreferencesOf(tag_t part); // what older releases did not store, and all of a new part, by the defaults
int CheckPreferences(const Preferences&); // 0; 3630161, 3630162: a range of numbers; 3630101: a prefix
void StorePreferences(tag_t part, const Preferences&); // in a collaborative design, those of the program
} // namespace KYR::Weld
