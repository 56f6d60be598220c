// What the design features of several kinds of weld derive from.
#pragma once
#include "weld/base/design/implementation.h"

namespace KYR::Weld {
class PdmContinuousJoinWeldDesignFeatureImplementation : public PdmWeldDesignFeatureImplementation {
    OM_BEGIN(PdmContinuousJoinWeldDesignFeatureImplementation, PdmWeldDesignFeatureImplementation)
    OM_PUBLIC
};
class PdmSurfaceAddDesignFeatureImplementation : public PdmWeldDesignFeatureImplementation {
    OM_BEGIN(PdmSurfaceAddDesignFeatureImplementation, PdmWeldDesignFeatureImplementation)
    OM_PUBLIC
};
} // namespace KYR::Weld
