// The custom manager: what scripts and a site's own code do with all welds at once. It has no instances.
#include "host/jam/describe.h"
#include "weld/features/feature_set.h"
#include "weld/mark/conversion.h"
#include "weld/mark/point_mark.h"

using namespace KYR::Weld;
using Features = std::vector<FEATURE_RECORD*>;

static KYR::JAM::Code convert_legacy(Features features, bool create_single_features) {
    std::erase_if(features, [](const FEATURE_RECORD* f) { return !WELDPT_is_weld_point_fset(f); });
    return {Utils::ConvertLegacyWeldPoints(features, create_single_features)}; // none: all of the work part
}
static KYR::JAM::Code convert_selected(Features features) {
    return std::ranges::any_of(features, WELDPT_is_weld_point_fset) ? convert_legacy(features, true)
                                                                    : KYR::JAM::Code{0};
}

// In the order in which the interface of the manager lists them.
#define JA_PREFIX WELD_CUSTOM
NAMED_CLASS(void, "QVOpen.Weld.CustomManager", "QVOpen.TaggedObjectCollection", 0x0E2DE0DD, none)
METHOD_AS(show_solids, ShowSolids, Utils::UpdatePointMarkDisplayInAssembly, in("showsolids"))
METHOD_N(22, convert_legacy, ConvertLegacy, [] { return convert_legacy({}, true); })
METHOD_N(23, convert_legacy_selected, ConvertLegacy, convert_selected, in("fsetfeatures", "QVOpen.Features.Feature"))
METHOD_N(24, convert_legacy_options, ConvertLegacy, convert_legacy, in("fsetfeatures", "QVOpen.Features.Feature"),
         in("createsinglefeatures"))
