// The two builders of edge preparation as scripts see them.
#include "host/jam/describe.h"
#include "weld/kinds/edgeprep/builder.h"
#include "weld/kinds/edgeprep/values_builder.h"

namespace cutting {
// Describes each builder in a namespace of its own, since both blocks rely on the same short
// names, such as B for the class at hand. The entries bind script properties and methods to the
// builders' members, and small wrappers adapt what can't be bound directly.
#define JA_PREFIX WELD_EDGE_PREP_BUILDER
// ErrorCode gives only the first error of the builder, while GetNoResultsInfo lists all curves it
// concerns.
CLASS(KYR::WeldJA::EdgePrepBuilder, "QVOpen.Builder", 0x7A384AAC, object)
OWNED(WeldObjects, as("QVOpen.SelectQVObjectList", "QVOpen.SelectObjectList", "QVOpen.QVObject"), unprinted)
METHOD(GetNoResultsInfo, &B::GetNoResultsInfo, result("curves", "QVOpen.Curve"))
GET(ErrorCode, &B::GetFirstError)
INITIALISED
#undef JA_PREFIX
} // namespace cutting

namespace values {
// Can be defined anew only because the block above ends by undefining it.
#define JA_PREFIX EDGE_PREP_VALUES_BUILDER
// Both reading methods share one wrapper, which passes on the tag of a feature or a curve alike.
CLASS(KYR::WeldJA::EdgePrepValuesBuilder, "QVOpen.Builder", 0x4ADCB39D, object)
static Code read(B& b, tag_t joint) { return {b.ReadEdgePrepValues(joint)}; }
// The script type shared by the selections, arguments and results below that are curves.
constexpr char curve[] = "QVOpen.Curve";

OWNED(Joint, as("QVOpen.SelectCurveList", "QVOpen.SelectObjectList", curve), unprinted)
OWNED(ValueSegment, as("QVOpen.SelectCurve", "QVOpen.SelectObject", curve), unprinted)
VALUE(RootOpening)
VALUE(EdgesPrepared, named("prepared"))
VALUE(PrimaryThicknessUser, named("thickness"))
VALUE(SecondaryThicknessUser, named("thickness"))
VALUE(ValuesOption, named("option"))
VALUE(ValuesApplyOption, named("option"))
METHOD(RecreateCurves, &B::RecreateCurves)
METHOD(DeleteExitBuilder, &B::DeleteExitBuilder)
METHOD(ReadEdgePrepValues, read, in("feature", "QVOpen.Features.Feature"))
METHOD(ReadEdgePrepValuesFromCurve, read, in("curve", curve))
OWNED(JointExitBuilder, named("exitBuilder"), no_subobject)
METHOD(GetSegmentFromIndex, &B::GetSegmentFromIndex, in("value"), result("segment", curve))
VALUE(EditingManagedAttributeGroup)
OWNED(LeaveLooseStartValue, named("distance"), no_subobject)
OWNED(LeaveLooseEndValue, named("distance"), no_subobject)
METHOD(CreatePathCurvesForLeaveLoose, &B::CreatePathCurvesForLeaveLoose, out("path", curve), out("reversedpath", curve))
METHOD(GetSingleBevel, &B::GetSingleBevel, result("bevel"))
METHOD(SetSingleBevel, &B::SetSingleBevel, in("bevel"))
DEFAULTS({"RootOpening", "0"})
} // namespace values
