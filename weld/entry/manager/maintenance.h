// Work on existing welds that has no command of its own.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"
#include "host/jam/types.h"

JA_NEW_ENUM(KYR::Weld, DeleteOption, "QVOpen.Weld.CustomManager.DeleteOption", All, InputOnly)

namespace KYR::Weld {
// The welds are approved as they are now, and their alerts go. Objects: features, what they made, or design parts.
void ImpactAnalysisConfirm(const tag_list& objects);
// Of a control element all design features; of one in it that one or all. They go with the next update.
void DeleteDesignFeatures(DeleteOption, tag_t design_object);
std::vector<bool> HasSourceFacesInWeldPart(FEATURE_RECORD*); // for each face set of a mark; empty for other welds
} // namespace KYR::Weld
