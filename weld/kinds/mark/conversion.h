// Weld points of earlier releases become point marks. The features stay the same ones, with other parameters: whatever
// refers to them, or to their points and bodies, goes on doing so.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld::Utils {
// No sets: all sets of weld points of the work part. A set that lies along edges or centre lines becomes one point mark
// that goes on following them, unless single features are asked for; the points of any other then stand alone, and
// the set goes. 0, or a code and the part is as it was.
int ConvertLegacyWeldPoints(std::vector<FEATURE_RECORD*> sets, bool create_single_features);
} // namespace KYR::Weld::Utils
