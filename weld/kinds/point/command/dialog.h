// For the dialog of the weld point command: the menu of types, and its lists of face sets.
#pragma once
#include "host/ui/list_control.h"
#include <string>

struct WELDUI_SPOT_weld_type_s {
    std::string label, icon;
    int order; // in the menu
    int type;  // the kind of weld
};
std::vector<WELDUI_SPOT_weld_type_s> WELDUI_get_weld_type(); // those that the site offers, in its order

// A list has gaps where rows were removed. Positions count them; instances are the rows that are there.
std::vector<KYR::UICOMP_row*> WELDUI_SPOT_ask_list_instances(const KYR::UICOMP_list&);
int WELDUI_SPOT_ask_list_instances_count(const KYR::UICOMP_list&);
int WELDUI_SPOT_ask_selected_list_comp(const KYR::UICOMP_list&);                     // its instance; -1: none
int WELDUI_SPOT_convert_list_component_index(const KYR::UICOMP_list&, int instance); // its position; -1: none
int WELDUI_SPOT_convert_list_instance_index(const KYR::UICOMP_list&, int position);  // the instances before it
void WELDUI_SPOT_set_list_secondary_visibility(KYR::UICOMP_list&, bool visible, bool enabled);
void WELDUI_SPOT_unhighlight_selected_list_comp(const KYR::UICOMP_list&);
