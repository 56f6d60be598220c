// What the finder found becomes what a weld picks.
#pragma once
#include "host/builder/sc_collector.h"

namespace KYR::Weld {
// One rule for each component. A collector that picked linked faces gets links again, others pick in the component.
void TakeFaces(SC_collector&, std::span<const tag_t> faces);
} // namespace KYR::Weld
