// In a collaborative design each weld is worked on in a part of its own.
#include "weld/base/terms/design_mode.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/pdm/design_feature.h"

namespace KYR::Weld {
bool CpdIsObjectOutsideWorkPart(tag_t t) {
    return CpdIsEnableStandaloneDfInWeld() && PART_ask_part_of_object(t) != CONTEXT_ask_work_part();
}
void CpdSetWorkPart(tag_t part) {
    const PART_part* root = Part::Context::GetActiveRootPart();
    if (part && root && root->IsWorkset()) Part::Context::CoreContextSetter().SetWorkPart(part);
}
tag_t CpdMakeObjectPartWork(tag_t t) {
    const tag_t before = CONTEXT_ask_work_part();
    const tag_t part = PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
    if (IsCollaborativeDesign() && part != before) CpdSetWorkPart(part);
    return before;
}
} // namespace KYR::Weld
