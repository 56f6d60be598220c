// Welds that are known by the name of their feature set: which set an object belongs to, and which parts it joins.
#pragma once
#include "weld/base/feature/weld_parms.h"

namespace KYR::Weld {
ConnectedParts ConnectedPartsOfNamedSet(FEATURE_RECORD& set, int kind); // one entry for each side

struct LegacyWeldSet {
    bool found = false;
    // The set; of a feature that is a weld's member the feature itself. Of a point that is in no set of weld points the
    // last set that it is in.
    tag_t object = 0;
    bool operator==(const LegacyWeldSet&) const = default;
};
// Of a point, curve, feature, body or piece of one. Raises 670156 for an occurrence of something that is not loaded.
LegacyWeldSet FindLegacyWeldSetOfObject(tag_t);
} // namespace KYR::Weld
