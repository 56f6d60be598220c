// The design features of welds that run along a joint. The table of kinds names their classes.
#include "weld/base/design/joins.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/terms/titles.h"

namespace KYR::Weld {
class PdmArcWeldDesignFeatureImplementation : public PdmContinuousJoinWeldDesignFeatureImplementation {
    OM_BEGIN(PdmArcWeldDesignFeatureImplementation, PdmContinuousJoinWeldDesignFeatureImplementation)
    OM_END
};

class PdmArcFilletWeldDesignFeatureImplementation : public PdmArcWeldDesignFeatureImplementation {
    OM_BEGIN(PdmArcFilletWeldDesignFeatureImplementation, PdmArcWeldDesignFeatureImplementation)
    OM_END
  public:
    std::string GetPelmarClassName() override { return "Zrk0ArcFilletWeld"; }
    std::string GetUIImplementationOmClassName() override {
        return "KYR::WeldUI::PdmArcFilletWeldDesignFeatureOperations";
    }
    AttributeNameMap GetQvPqAttributeNameMap() override {
        const auto* weld = parms_of<WeldParms>(GetQvWeldFeature());
        const bool has_body = weld && weld->Kind() == Kind::fillet; // a welding joint is a mere curve
        return {{"WELD_PROCESS", "zrk0weld_process"},
                {Title::contour, "zrk0contour"},
                {"METHOD", "zrk0method"},
                {has_body ? Title::segment_length : "Length", "zrk0length"},
                {has_body ? Title::weld_volume : "Estimated Volume", "zrk0volume"}};
    }
};
} // namespace KYR::Weld

static constexpr char group[] = "KYR::Weld::PdmWeldDesignFeatureImplementations";
static constexpr unsigned concrete = KYR::OM::parameters, abstract = concrete | KYR::OM::abstract_class;
OM_REGISTER(KYR::Weld::PdmContinuousJoinWeldDesignFeatureImplementation, 200, abstract, group, 4)
OM_REGISTER(KYR::Weld::PdmArcWeldDesignFeatureImplementation, 300, abstract, group, 4)
OM_REGISTER(KYR::Weld::PdmArcFilletWeldDesignFeatureImplementation, 500, concrete, group, 4)
OM_REGISTER(KYR::Weld::PdmSurfaceAddDesignFeatureImplementation, 600, abstract, group, 4)
