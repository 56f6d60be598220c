// Which side of two round bars a flared groove weld goes to.
#pragma once
#include "weld/kinds/groove/record.h"

namespace KYR::Weld::Groove {
// Where nothing was picked, a new weld goes to the side that no other weld fills. Raises 3630302.
void PickOpenFlare(GWELD_appl_data_s&);
} // namespace KYR::Weld::Groove
