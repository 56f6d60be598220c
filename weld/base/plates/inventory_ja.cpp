// "QVOpen.Weld.Inventory" tells scripts which bodies are plates, and which welds a part shows. It has no instances.
#include "host/jam/describe.h"
#include "weld/base/plates/inventory.h"

// Binds free functions of KYR::Weld to a script class, so that the work is done there and this
// table only names what goes in and what comes out. Scripts depend on these names. GetWelds goes
// through a lambda that hands on the part alone, so scripts have no further argument to give.
#define JA_PREFIX WELD_INVENTORY
NAMED_CLASS(void, "QVOpen.Weld.Inventory", "QVOpen.QVObject", 0, none)
METHOD(IsPlate, KYR::Weld::IsPlate, in("body", "QVOpen.Body"), result("isplate"))
METHOD(GetPlates, KYR::Weld::PlatesIn, in("part", "QVOpen.Part"), out("plates", "QVOpen.Body"))
METHOD(GetPlatesAsCut, KYR::Weld::PlatesAsCut, in("part", "QVOpen.Part"), out("plates", "QVOpen.Body"))
METHOD(GetSheets, KYR::Weld::SheetsIn, in("part", "QVOpen.Part"), out("sheets", "QVOpen.Body"))
METHOD(GetWelds, ([](tag_t part) { return KYR::Weld::ShownWelds(part); }), in("part", "QVOpen.Part"), out("welds"))
METHOD(GetJointsWithoutWeld, KYR::Weld::JointsWithoutWeld, in("jointcurves", "QVOpen.Curve"),
       out("bare", "QVOpen.Curve"))
METHOD(GetJoinedPlates, KYR::Weld::JoinedPlates, in("weld", "QVOpen.Features.Feature"),
       in("component", "QVOpen.Assemblies.Component"), out("plates"))
