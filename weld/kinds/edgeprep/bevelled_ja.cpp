// "QVOpen.Weld.Bevels" tells scripts which plates are bevelled for a joint. It has no instances.
#include "host/jam/describe.h"
#include "weld/kinds/edgeprep/bevelled.h"

using KYR::Weld::Bevels::BevelledPlate, KYR::Weld::Bevels::Opening;
// Maps the result structs of the bevel queries to script structs, and binds free functions to the
// methods of one script class. A script passes a joint curve, or the joint feature itself when it
// asks for misfits, and gets lists or a flag back. Of a plate it sees the part, the body as shown,
// the bevel and the depth taken off, but not the copy that is cut. The two face lists of an
// opening arrive as separate fields.
JA_STRUCT(BevelledPlate, "QVOpen.Weld.BevelledPlate", JA_FIELD("Part", part), JA_FIELD("Plate", body),
          JA_FIELD("Bevel", bevel), JA_FIELD("TakenOff", taken_off))
JA_STRUCT(KYR::Weld::Bevels::BevelMisfit, "QVOpen.Weld.Bevels.BevelMisfit", JA_FIELD("Curve", curve),
          JA_FIELD("Why", why))
JA_STRUCT(Opening, "QVOpen.Weld.Bevels.Opening", JA_FIELD("Position", at), JA_FIELD("Misfit", misfit),
          JA_FIELD("IsFolded", is_folded), JA_FIELD("FirstFaces", faces[0]), JA_FIELD("SecondFaces", faces[1]))

#define JA_PREFIX WELD_BEVELS
NAMED_CLASS(void, "QVOpen.Weld.Bevels", "QVOpen.QVObject", 0, none)
METHOD(GetPlates, KYR::Weld::Bevels::PlatesToBevel, in("jointcurve", "QVOpen.Curve"), out("plates"))
METHOD(GetOpenings, KYR::Weld::Bevels::GetOpenings, in("jointcurve", "QVOpen.Curve"), out("openings"))
METHOD(WasBevelled, KYR::Weld::Bevels::WasBevelled, in("jointcurve", "QVOpen.Curve"), result("wasbevelled"))
METHOD(GetMisfits, KYR::Weld::Bevels::MisfitsOf, in("joint", "QVOpen.Features.Feature"), out("misfits"))
METHOD(GetJointsAlike, KYR::Weld::Bevels::JointsAlike, in("jointcurve", "QVOpen.Curve"), out("curves", "QVOpen.Curve"))
METHOD(GetGrooves, KYR::Weld::Bevels::GroovesAlong, in("jointcurve", "QVOpen.Curve"), out("welds"))
