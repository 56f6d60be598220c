// A plate that stops short of the other one: which of its edges have to be extended until they meet.
#pragma once
#include "host/geometry/objects.h"
#include "weld/kinds/fillet/record.h"

namespace KYR::Weld::Fillet {
// Host edges of each plate that face the other one, no farther away than the weld can bridge.
std::array<tag_list, 2> EdgesThatReach(const FILLWELD_appl_data_s&);
} // namespace KYR::Weld::Fillet
