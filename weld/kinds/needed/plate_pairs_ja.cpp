// The search for welds that plates need, as scripts see it.
#include "host/jam/describe.h"
#include "weld/kinds/fillet/builder.h"
#include "weld/kinds/needed/plate_pairs.h"

// It has no instances.
#define JA_PREFIX WELD_PLATE_PAIRS
NAMED_CLASS(void, "QVOpen.Weld.PlatePairs", "QVOpen.QVObject", 0, none)
METHOD(Find, KYR::Weld::Needed::FindPlatePairs, in("plates", "QVOpen.Body"), in("leg"), out("pairs"))
METHOD(FindBeside, KYR::Weld::Needed::FindPairsBeside, in("welds", "QVOpen.Features.Feature"),
       in("plates", "QVOpen.Body"), in("leg"), out("pairs"))
