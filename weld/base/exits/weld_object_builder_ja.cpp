// The object of the exit "KYWELD: modify features" as its handlers see it.
#include "host/jam/describe.h"
#include "weld/base/exits/weld_object_builder.h"
namespace weld_object {
#define JA_PREFIX WELD_OBJECT_BUILDER
CLASS(KYR::WeldJA::WeldObjectBuilder, "QVOpen.TaggedObject", 2808957889, object)
GET_AS(command_used, CommandUsed, &B::GetCommandUsed)
METHOD_AS(get_feature_information, GetFeatureInformation, &B::GetFeatureInformation, out("features"))
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")
} // namespace weld_object
