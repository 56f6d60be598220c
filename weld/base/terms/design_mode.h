// Whether the module works in a collaborative design, where welds live in design features of their own.
#pragma once
#include "host/part/context.h"
#include "host/pdm/design_context.h"
#include "host/system/defaults.h"

namespace KYR::Weld {
inline bool IsCollaborativeDesign() {
    const PART_part* root = Part::Context::GetActiveRootPart();
    return root && (root->IsWorkset() || root->IsDesignControlElement() || root->IsDesignFeature());
}
// Each new weld gets a design feature of its own.
inline bool CpdIsEnableStandaloneDfInWeld() {
    return IsCollaborativeDesign() && Assy::Core::Utilities::IsIndependentDesignFeatureCreationEnabled();
}
// Links keep working when the weld's part is used elsewhere.
inline bool MakePositionIndependent() {
    return !IsCollaborativeDesign() && PMAN_ask_logical("Weld_MakePositionIndependent");
}

// ---- the work part
bool CpdIsObjectOutsideWorkPart(tag_t); // and must be copied into it, since each weld has a part of its own
void CpdSetWorkPart(tag_t part);        // only while a workset is shown
} // namespace KYR::Weld
