// What a groove weld says of itself when it is built: that it came out otherwise than was asked for, or that its plates
// have another shape than it was made for.
#pragma once
#include "weld/kinds/groove/joint.h"

namespace KYR::Weld::Groove {
double DepthReached(const Joint&, double asked, double to_part);
void LeaveNotes(const GWELD_appl_data_s&, const Joint&); // with the feature of the record
} // namespace KYR::Weld::Groove
