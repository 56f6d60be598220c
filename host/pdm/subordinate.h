// The version of an element that belongs to another one, as the joints of a reused section do.
// A component stands for it through DesignOccurrenceInstance::SetRevision.
#pragma once
#include "host/pdm/design_context.h"

namespace KYR::Assy::Core {
class DesignSubordinateRevision : public ModelElement {
    OM_BEGIN(DesignSubordinateRevision, ModelElement)
    OM_END
};
} // namespace KYR::Assy::Core
