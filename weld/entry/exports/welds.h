// Identifiers, kinds and members of welds, as the host's other libraries ask for them.
#pragma once
#include "weld/base/feature/named_sets.h"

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

std::vector<FEATURE_RECORD*> WELD__ask_welds_in_part(tag_t part, QD_WELD_types_e); // named sets, by their bits
std::vector<FEATURE_RECORD*> WELD__ask_welds_in_part2(tag_t part, int kind);
// The bodies that a named set joins, side by side, when it is taken for a set of that family. Nothing for another
// object.
KYR::Weld::ConnectedParts WELD__ask_spot_seam_connected_parts(tag_t set);
KYR::Weld::ConnectedParts WELD__ask_groove_edge_connected_parts(tag_t set);
KYR::Weld::ConnectedParts WELD__tape_get_connected_parts(tag_t set);

namespace KYR::Weld::Utils {
LegacyWeldSet WELD_AskWeldFeatureOfObject(tag_t);
}
void FILLWELD_refresh_grid_display(tag_t body, double size); // hatches it anew
