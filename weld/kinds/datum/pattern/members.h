// The measurement points in one feature set of a pattern.
#pragma once
#include "weld/kinds/point/feature.h"

namespace KYR::Weld {
struct PatternMembers {
    explicit PatternMembers(const FEATURE_RECORD* set); // none for what is no set of weld points
    std::vector<FEATURE_RECORD*> surfaces;              // from the path inwards
    std::vector<FEATURE_RECORD*> others;                // the trim or the hem point
    std::optional<PlaneData> AskPlane() const;          // its origin lies on the path
};
} // namespace KYR::Weld
