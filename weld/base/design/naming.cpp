// Names a weld after its design feature, or with the next number.
#include "weld/base/design/naming.h"
#include "weld/base/design/design_feature.h"

namespace KYR::Weld {
void AssignId(FEATURE_RECORD& weld, Identifiers& identifiers) {
    const tag_t t = weld.ask_tag();
    if (HasId(t)) return;
    const int kind = parms_of<WeldParms>(&weld)->Kind();
    if (CpdIsEnableStandaloneDfInWeld() && PART_ask(weld.ask_part()).IsDesignControlElement())
        RefreshDesignFeature(CpdGetWeldFeatureObjects(weld), AskKind(kind).design, WhenNone::create);
    if (!HasId(t)) WriteId(t, identifiers.Next(kind));
}
} // namespace KYR::Weld
