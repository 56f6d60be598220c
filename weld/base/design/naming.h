// The identifier of a new weld. In a collaborative design each weld has a part of its own, where the numbers would
// start anew: there it is named after its design feature.
#pragma once
#include "weld/base/feature/identifiers.h"

namespace KYR::Weld {
void AssignId(FEATURE_RECORD& weld, Identifiers&); // one that it has stays
} // namespace KYR::Weld
