// Small questions of the advisor that other applications ask too.
#pragma once
#include "host/geometry/objects.h"

// Of an occurrence: occurrences. None for what has no geometry at present; both raise 3630218 for a 0.
tag_list WELD_ADV_ask_edge_faces(tag_t edge);
tag_list WELD_ADV_ask_face_edges(tag_t face);

tag_list WELD_ADV_ask_part_occ_children(tag_t part_occ); // itself and all below it, depth first; raises 3630218 for a 0
// An object of another part becomes its occurrence in the displayed one; where it has several there, its prototype.
void WELD_ADV_convert_occ_tag_to_display_part(std::span<tag_t>);

bool WELD_ADV_is_added_tag(tag_t, tag_span);
bool WELD_ADV_is_spot_weld_feature(tag_t); // a weld point, its body, or what they made
bool WELD_are_same_conn_parts(std::span<const std::string>, std::span<const std::string>); // in any order; not none
void WeldAttrFil_swap_str(std::string&, std::string&);
