// The search for welds that plates need, as scripts see it.
#include "host/jam/describe.h"
#include "weld/kinds/fillet/builder.h"
#include "weld/kinds/needed/plate_pairs.h"

using KYR::Weld::Needed::Corner, KYR::Weld::Needed::PlatePair;
JA_STRUCT(Corner, "QVOpen.Weld.PlatePairs.Corner", JA_FIELD("Side", side), JA_FIELD("Ground", ground),
          JA_FIELD("Place", place), JA_FIELD("Due", due), JA_FIELD("Wall", wall), JA_FIELD("LongSides", long_sides))
JA_STRUCT(PlatePair, "QVOpen.Weld.PlatePairs.Pair", JA_FIELD("Plate", plate), JA_FIELD("Other", other),
          JA_FIELD("Meeting", meeting), JA_FIELD("IsJoined", is_joined), JA_FIELD("Type", type),
          JA_FIELD("Corners", corners), JA_FIELD("Grooves", grooves), JA_FIELD("Flares", flares),
          JA_FIELD("Bevels", bevels), JA_FIELD("Screw", screw), JA_FIELD("Gap", gap), JA_FIELD("Fault", fault))
// It has no instances.
#define JA_PREFIX WELD_PLATE_PAIRS
NAMED_CLASS(void, "QVOpen.Weld.PlatePairs", "QVOpen.QVObject", 0, none)
METHOD(Find, KYR::Weld::Needed::FindPlatePairs, in("plates", "QVOpen.Body"), in("leg"), out("pairs"))
