// The weld preferences of a part. They are stored with it, in a user-defined object of the class "Weld Preference". In
// a collaborative design no part has one; there the current set answers.
#pragma once
#include "weld/features/kinds.h"
#include "weld/preferences/preferences.h"

// Every builder of the module calls this when it is set up: the work part's preferences become the current ones. A part
// that has none yet gets them from the customer defaults. Raises 3520011 without a work part.
void WELD_pref_populate_udo_data();
// The same for any part. Without `make` a part that has none stays without.
void WELD_pref_populate_udo_data_from_part(tag_t part, bool make);
void WELD_pref_update_udo();            // writes the current set into the work part
tag_t WELD_get_pref_udo_in_work_part(); // 0: it has none

// The last number that was given out in the family of the kind, in the work part. 0: none, or the kind has no numbers.
int WELD_ask_current_weld_id_from_udo(int kind);
void WELD_set_current_weld_id_into_udo(int kind, int number);
int WELD_ask_current_color_index_from_udo();
void WELD_set_current_color_index_into_udo(int index);

int WELD_ask_pref_weld_object_layer_part(tag_t object); // as the part of the object has it; 1 without preferences

namespace KYR::Weld {
// The title of the part attribute whose value names a connected part on welds, datums or measurements. Empty: not set.
std::string AskPartNumberTitle(Family);
void DeleteWeldPreferenceObject(tag_t part);
} // namespace KYR::Weld
