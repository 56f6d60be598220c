// In a collaborative design each weld is worked on in a part of its own.
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
bool CpdIsObjectOutsideWorkPart(tag_t t) { return CpdIsEnableStandaloneDfInWeld() && !IsAtHome(t); }
void CpdSetWorkPart(tag_t part) {
    const PART_part* root = Part::Context::GetActiveRootPart();
    if (part && root && root->IsWorkset()) Part::Context::CoreContextSetter().SetWorkPart(part);
}
} // namespace KYR::Weld
