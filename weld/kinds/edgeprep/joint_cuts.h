// What the bevels of a joint take off its plates, without any feature or cut.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/edgeprep/opening.h"
#include <functional>

namespace KYR::Weld::Bevels {
// When one weld fills all that the joint opens, and `is_filled` says that it is meant. The part of the joint is worked
// in.
std::optional<PlateCuts> CutsOf(const Joint&, tag_t curve, const std::function<bool(const Opening&)>& is_filled,
                                tag_t feature);
} // namespace KYR::Weld::Bevels
