// How a weld with face sets takes the faces that the finder found for it. Nothing is built here: the next update does
// that for all welds at once.
#pragma once
#include "weld/base/feature/dependents.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/reconnect/take_faces.h"

namespace KYR::Weld {
struct FinderChange {
    std::vector<FEATURE_RECORD*> before, after; // the links behind all face sets
};
// Each collector for which faces were found takes them; the section of the same place in the list, if any, then takes
// the nearest edges of those faces. New links come before the weld and all of its set.
FinderChange RebuildFaceSets(FEATURE_RECORD& weld, const WeldInputs&, const FaceSets& found, Utils::LinkMethod,
                             int layer);

// Once no weld of the set picks the old faces any more: new links join the set and old ones leave it, the weld is
// logged for the update, and what that builds counts as approved. Answers the links that nothing else uses.
tag_list FinishFinderUpdate(FEATURE_RECORD& weld, const FinderChange&, WELD_feature_filter same_type);
} // namespace KYR::Weld
