// One item of a joint builder, as scripts and the handlers of pipe joints see it.
#include "host/jam/describe.h"
#include "weld/kinds/edgeprep/values_builder.h"

namespace J = KYR::Weld::Joints;

namespace joint_item {
#define JA_PREFIX JOINT_ITEM_BUILDER
CLASS(KYR::WeldJA::JointItemBuilder, "QVOpen.TaggedObject", 0x96A9E8E6, object)
IMPLEMENTS("QVOpen.GeometricUtilities.IComponentBuilder")

template <J::Input i> static SC_collector* collector(B& b) { return b.Collector(i); }
// A null argument becomes a null_object error before the values are dereferenced.
// ReadEdgePrepValues hands out a values builder under the same name, valuesbuilder, so what a
// script got there can be passed back here.
static void save_values(B& b, ByTag<KYR::WeldJA::EdgePrepValuesBuilder> values) {
    if (!values) ERROR_raise(Fault::null_object, "There are no values to save");
    KYR::WeldJA::SaveEdgePrepValues(b, *values.object);
}
// Names the result of the eight getters from MasterEdge to SecondaryEdge. The input is a template
// argument of collector, so each getter is a function of its own that needs nothing but the
// builder.
constexpr named of_collector{"collector"};

// Among the entries from here on, WeldType crosses as an int with a plain cast each way. Scripts
// therefore hold the numbers of J::Type, and renumbering that enum would change what existing
// scripts mean.
OWNED(WeldingCharacteristics, no_subobject)
GET(MasterEdge, collector<J::master_edge>, of_collector)
GET(PlacementFace, collector<J::placement_face>, of_collector)
GET(TargetFace, collector<J::target_face>, of_collector)
GET(PrimaryFace, collector<J::primary_face>, of_collector)
GET(BackingFace, collector<J::backing_face>, of_collector)
GET(SecondaryFace, collector<J::secondary_face>, of_collector)
GET(PrimaryEdge, collector<J::primary_edge>, of_collector)
GET(SecondaryEdge, collector<J::secondary_edge>, of_collector)
OWNED_AS(limits, Limits, no_subobject)
METHOD(DeleteCurve, &B::DeleteCurve)
VALUE(UseCallbackValues, named("status"))
METHOD_BY_TAG(ReadEdgePrepValues, ReadEdgePrepValues, ([](B& b) { return ByTag{KYR::WeldJA::ReadEdgePrepValues(b)}; }),
              result("valuesbuilder"))
METHOD_BY_TAG(SaveEdgePrepValues, SaveEdgePrepValues, save_values, in("valuesbuilder"))
PROPERTY(WeldType, ([](B& b) { return static_cast<int>(b.GetWeldType()); }),
         ([](B& b, int type) { b.SetWeldType(J::Type(type)); }), named("type"))
GET_AS(curve, Curve, &B::GetJointCurve, as("QVOpen.Curve"), no_subobject)
OWNED(RoutingObject, as("QVOpen.Routing.SelectPort", "QVOpen.SelectObject", "QVOpen.Routing.Port"))
METHOD(GetPortEngagement, &B::GetPortEngagement, result("engagement"))
METHOD(SetCallbackMessage, &B::SetCallbackMessage, in("message"))
} // namespace joint_item
