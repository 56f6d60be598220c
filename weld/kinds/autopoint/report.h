// What the user is told of an automatic placement: what keeps spots away, and which of them need care.
#pragma once
#include "weld/kinds/autopoint/regions.h"

namespace KYR::Weld {
std::string NameOf(const ClearanceBrowserInterference&); // "pan + hat"
std::vector<std::string> TellOfSearch(const Regions&);   // which the caller has asked for
std::vector<std::string> TellOfWelds(const Regions&, int kind, tag_span made);
} // namespace KYR::Weld
