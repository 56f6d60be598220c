// What scripts ask every weld, and the linked faces that welds lie on.
#include "host/jam/describe.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/entry/manager/appearance.h"

namespace weld_feature {
// Binds two script classes whose methods work on the tag of an object. The first hands its
// questions straight to the appearance functions, while the second has one action of its own,
// which suppresses a linked face. Each block sets JA_PREFIX for its own rows and removes it
// afterwards, because the macro can't be redefined with another value while it still stands.
#define JA_PREFIX WELD
NAMED_CLASS(void, "QVOpen.Weld.IFeature", "QVOpen.IQVObject", 0x8C645E9B, tag)
using KYR::Weld::GetFeatureDiagnostics, KYR::Weld::GetFeatureIconName, KYR::Weld::GetFeatureLayer;
using KYR::Weld::GetFeatureObjectColor, KYR::Weld::GetFeatureReferenceSets, KYR::Weld::GetFeatureReferenceSetStrings;
// The using declarations above let the rows name these functions without their namespace.
METHOD_AS(get_feature_diagnostics, GetFeatureDiagnostics, GetFeatureDiagnostics, out("diagnosticcodes"),
          named("diagnosticCodes"))
METHOD_AS(get_feature_icon_name, GetFeatureIconName, GetFeatureIconName, result("iconname"), named("iconName"))
METHOD_AS(get_feature_layer, GetFeatureLayer, GetFeatureLayer, result("layer"), named("layer"))
METHOD_AS(get_feature_object_color, GetFeatureObjectColor, GetFeatureObjectColor, result("color"), named("color"))
METHOD_AS(get_feature_reference_sets, GetFeatureReferenceSets, GetFeatureReferenceSets,
          out("refset", "QVOpen.ReferenceSet"))
METHOD_AS(get_feature_reference_set_strings, GetFeatureReferenceSetStrings, GetFeatureReferenceSetStrings,
          out("refset"), named("refSet"))
#undef JA_PREFIX
} // namespace weld_feature

namespace weld_extract {
#define JA_PREFIX WELD_EXTRACT
NAMED_CLASS(void, "QVOpen.Weld.Extract", "QVOpen.Features.Feature", 0x9A350B02, tag)
static void compress(tag_t t) {
    auto* f = KYR::OM::find_as<KYR::FEATURE_RECORD>(t);
    // Features without the parms of an extracted face are left alone. The list passed on is just
    // this one pointer.
    if (KYR::parms_of<KYR::WeldExtractFaceParms>(f)) SUP_suppress_feature_list({&f, 1}, true);
}
METHOD_AS(compress_face, CompressFace, compress)
#undef JA_PREFIX
} // namespace weld_extract
