// The design feature of a surface weld. The table of kinds names its class.
#include "weld/base/design/joins.h"
#include "weld/base/terms/kind_titles.h"

namespace KYR::Weld {
// Gives the design feature of a surface weld its two names and its own table of attributes; all
// other behaviour comes from the base class.
class PdmSurfaceWeldDesignFeatureImplementation : public PdmSurfaceAddDesignFeatureImplementation {
    OM_BEGIN(PdmSurfaceWeldDesignFeatureImplementation, PdmSurfaceAddDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0SurfaceWeld", "SurfaceWeldPdm"}; }
    // Each pair sets a title used here against its zrk0 name. Both spellings must match exactly,
    // since they are plain strings.
    AttributeNameMap GetQvPqAttributeNameMap() override {
        return {{Title::estimated_volume, "zrk0volume"},
                {"Thickness", "zrk0thickness"},
                {"WELD_PROCESS", "zrk0weld_process"},
                {"surface_type", "zrk0surface_type"}};
    }
};
} // namespace KYR::Weld

OM_REGISTER(KYR::Weld::PdmSurfaceWeldDesignFeatureImplementation, 700, KYR::OM::parameters,
            "KYR::Weld::PdmWeldDesignFeatureImplementations", 4)
