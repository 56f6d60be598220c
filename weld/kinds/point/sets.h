// What other libraries ask of sets of weld points, and do to their face sets.
#pragma once
#include "weld/base/sheet/face_sets.h"

std::vector<FEATURE_RECORD*>
WELDPT_get_all_WeldFsetParms(std::string_view name); // of the work part, by their type name
std::vector<FEATURE_RECORD*> WELDPT_ask_extracted_point_members(const FEATURE_RECORD* group); // its linked points
bool WELDPT_any_update_failure_suppressed(std::span<FEATURE_RECORD* const>); // one of them could not be built
void WELDPT_delete_face_set(WELDPT_face_set_info_s&, int index);             // nothing when it has no such one
std::string WELDPT_string_to_upper(std::string_view);
