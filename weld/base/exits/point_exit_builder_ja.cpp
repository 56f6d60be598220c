// The object of the exit "KYWELD: Weld Point create exit" as its handlers see it.
#include "host/jam/describe.h"
#include "weld/base/exits/point_exit_builder.h"
namespace point_exit {
#define JA_PREFIX WELD_POINT_EXIT_BUILDER
CLASS(KYR::WeldJA::WeldPointExitBuilder, "QVOpen.TaggedObject", 2826860955, object)
GET_AS(command_used, CommandUsed, &B::GetCommandUsed)
METHOD_AS(get_feature_information, GetFeatureInformation, &B::GetFeatureInformation, out("features"), old)
METHOD_AS(get_feature_details, GetFeatureDetails, &B::GetFeatureDetails, out("features"))
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")
} // namespace point_exit
