// Identifiers, kinds and members of welds, as the host's other libraries ask for them.
#pragma once
#include "host/geometry/objects.h"
#include "weld/base/terms/kinds.h"

int WELD_id_atoi(std::string_view id); // 5 of "SPW5"
int WELD_id_mgr_read_id(tag_t object); // the number in its "ID"; 0: none
int WELD_id_mgr_ask_id(int kind);      // the next one in the work part, which becomes the current one
std::vector<KYR::Weld::WeldKind> WELDPT_ask_feature_type_table();  // from the fillet weld on
tag_list WELD_get_objects_from_feat_set_orig(tag_t set, int mode); // mode 1: the members, where they have bodies
std::vector<FEATURE_RECORD*> WeldFillet_ask_referencing_frecs(tag_t object);

struct WELD_category_and_name {
    int category; // 7 weld, 8 datum, 9 measurement
    std::string name;
};
std::optional<WELD_category_and_name> FILLELD_ask_category_and_name(tag_t object); // by the type written on it
