// Questions about sets of weld points that other libraries ask.
#pragma once
#include "host/feature/record.h"

std::vector<FEATURE_RECORD*>
WELDPT_get_all_WeldFsetParms(std::string_view name); // of the work part, by their type name
std::vector<FEATURE_RECORD*> WELDPT_ask_extracted_point_members(const FEATURE_RECORD* group); // its linked points
bool WELDPT_any_update_failure_suppressed(std::span<FEATURE_RECORD* const>); // one of them could not be built
std::string WELDPT_string_to_upper(std::string_view);
