// Two lists of features in one, such as the links and the welds of a set.
#pragma once
#include "host/feature/record.h"

namespace KYR::Weld {
inline std::vector<FEATURE_RECORD*> Joined(std::vector<FEATURE_RECORD*> first,
                                           std::span<FEATURE_RECORD* const> second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}
} // namespace KYR::Weld
