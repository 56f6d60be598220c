// How a weld appears to the user: its notes, icon, layer, colour and reference sets. Other objects answer for
// themselves.
#pragma once
#include "host/system/tag.h"
#include <string>
#include <vector>

namespace KYR::Weld {
std::vector<int> GetFeatureDiagnostics(tag_t);
std::string GetFeatureIconName(tag_t);
int GetFeatureLayer(tag_t);
int GetFeatureObjectColor(tag_t);
std::vector<tag_t> GetFeatureReferenceSets(tag_t);
std::vector<std::string> GetFeatureReferenceSetStrings(tag_t);
} // namespace KYR::Weld
