// The welds of a part, and whether the parts that they join are still there.
#pragma once
#include "weld/base/feature/weld_parms.h"

namespace KYR::Weld {
// In feature order, without feature sets; none while the part is not loaded. Categories: 7 weld, 8 datum, 9
// measurement.
std::vector<FEATURE_RECORD*> GetWeldsInPart(tag_t part, const std::set<int>& categories);
const std::set<int>& AllWeldCategories();

// Whether a weld has lost a connected part. A single part has none to lose. `log`: says so on the feature.
bool HasMissingConnectedParts(tag_t object, bool log, bool refresh_navigator = false);
// Loads the connected parts and clears the alerts of the welds; `check` finds out anew which still deserve one.
void RunImpactAnalysisCheck(std::span<const tag_t> objects, bool check);
} // namespace KYR::Weld

// Welds and weld sets of a kind, in feature order; Kind::count: of every kind. A set that is found stands for its
// members.
std::vector<FEATURE_RECORD*> WELD_locate_welds2(tag_t part, int kind);
std::vector<FEATURE_RECORD*> WELD_locate_welds(tag_t part, QD_WELD_types_e); // the named sets of these kinds
