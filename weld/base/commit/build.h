// Builds a feature whose parameters are filled, for commits that have an undo mark of their own: when it fails, they
// raise what the construction said, not its code alone.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld {
void BuildNow(FEATURE_RECORD&, BuildMode);
} // namespace KYR::Weld
