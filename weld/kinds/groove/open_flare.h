// Which side of two round bars a flared groove weld goes to.
#pragma once
#include "weld/kinds/groove/record.h"
#include <optional>

namespace KYR::Weld::Groove {
// Where nothing was picked, a new weld goes to the side that no other weld fills. Raises 3630302. Gives how deep it may
// be there, which takes long to find, where other welds had it asked.
std::optional<double> PickOpenFlare(GWELD_appl_data_s&);
} // namespace KYR::Weld::Groove
