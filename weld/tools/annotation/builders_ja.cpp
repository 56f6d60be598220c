// The builders of labels, PMI symbols and symbols on drawings as scripts see them.
#include "host/jam/describe.h"
#include "weld/tools/annotation/drawing_builder.h"
#include "weld/tools/annotation/label_builder.h"
#include "weld/tools/annotation/pmi_builder.h"

// Describes three builders to the script layer through macros: labels, PMI symbols and automatic
// symbols on drawings. Each has its own namespace, in which JA_PREFIX is set, the class is opened
// and its properties are listed. The selections of objects share the type names given here, so a
// change to them reaches all three.
#define ANY_OBJECTS as("QVOpen.SelectQVObjectList", "QVOpen.SelectObjectList", "QVOpen.QVObject")

namespace label {
// Set before CLASS and undefined at the end of the namespace, because the next block defines the
// same macro with another value.
#define JA_PREFIX WELD_LABEL_BUILDER
CLASS(KYR::WeldJA::WeldLabelBuilder, "QVOpen.Builder", 0x57A91D88, object)
OWNED(Objects, ANY_OBJECTS, named("objectselection"))
OWNED(Text)
OWNED(Origin)
VALUE(PlaneType)
VALUE(UserCsys, as("QVOpen.CoordinateSystem"))
VALUE(IncludeLeader, named("leader"))
OWNED(Leader)
OWNED(Style)
DEFAULTS({"IncludeLeader", "1"})
#undef JA_PREFIX
} // namespace label

namespace pmi {
#define JA_PREFIX WELD_PMI_BUILDER
CLASS(KYR::WeldJA::WeldPmiBuilder, "QVOpen.Builder", 0x6D8DCB76, object)
OWNED(Objects, ANY_OBJECTS)
VALUE(PlaneType)
VALUE(UserCoordinateSystem, as("QVOpen.CoordinateSystem"), named("userCsys"))
OWNED(Style)
VALUE(SpaceFactor)
DEFAULTS({"PlaneType", "ModelView"}, {"SpaceFactor", "1.0"})
#undef JA_PREFIX
} // namespace pmi

namespace drawing {
#define JA_PREFIX AUTO_WELD_SYMBOLS_BUILDER
// Unlike the two above, this builder states the getter of both its properties and lists no
// defaults.
CLASS(KYR::WeldJA::AutoWeldSymbolsBuilder, "QVOpen.Builder", 0xB9884243, object)
GET(DraftingViews, &B::GetUICompSelectDraftingView, named("uicompselectdraftingview"),
    as("QVOpen.Drawings.SelectDraftingViewList", "QVOpen.SelectObjectList", "QVOpen.Drawings.DraftingView"))
GET(Welds, &B::GetWeldSelection, ANY_OBJECTS, named("weldselection"))
INITIALISED
#undef JA_PREFIX
} // namespace drawing
