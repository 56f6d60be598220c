// The modelling feature that makes what two bodies have in common. Named sets of spots hold one for each overlap.
#pragma once
#include "host/feature/record.h"

namespace KYR {
class META_PARMS : public FEATURE_PARMS { // both bodies stay as they are
    OM_BEGIN(META_PARMS, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, Target, m_target)
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, Tool, m_tool)
    OM_END
  public:
    std::string GetName() override { return "INTERSECT("; }
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
};
} // namespace KYR
