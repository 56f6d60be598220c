// The base of the joint and surface weld builders as scripts see it.
#include "host/jam/describe.h"
#include "weld/base/commit/structure_weld_builder.h"

#define JA_PREFIX STRUCTURE_WELD_BUILDER
CLASS(KYR::WeldJA::StructureWeldBuilder, "QVOpen.Builder", 0x40342527, object)
METHOD_AS(get_committed_components, GetCommittedComponents, &B::GetCommittedComponents,
          result("objects", "QVOpen.Assemblies.Component"))
