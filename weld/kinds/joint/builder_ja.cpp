// The joint builder as scripts and a site's handlers see it.
#include "host/jam/describe.h"
#include "host/jam/optional.h"
#include "weld/kinds/joint/builder.h"
#include "weld/kinds/joint/pipe.h"

// Declares the joint builder to the scripting layer: a result struct, some static adapters, then a
// table of macro entries that tie a script name to a builder method, an adapter or a lambda. An
// adapter is there where a builder method does not fit what a script passes or gets back, for
// example where a curve must first lead to its item. Calls run from the table to the builder
// directly or through such a function, and the adapters keep no state of their own. Script names
// and C++ names can differ, so look in the table before renaming either side.
JA_STRUCT(KYR::Weld::Joints::JointMidPointData, "QVOpen.Weld.WeldJointBuilder.JointMidPointData",
          JA_FIELD("JointMidPoint", point), JA_FIELD("JointTangent", tangent),
          JA_FIELD("PrimaryFaceNormal", primary_normal), JA_FIELD("SecondaryFaceNormal", secondary_normal),
          JA_FIELD("GroovePrimaryDirection", primary_direction), JA_FIELD("GrooveAlignedWithPrimary", aligned))

namespace J = KYR::Weld::Joints;
using KYR::WeldJA::JointItemBuilder;

namespace joint {
#define JA_PREFIX WELD_JOINT_BUILDER
CLASS(KYR::WeldJA::JointBuilder, "QVOpen.Weld.StructureWeldBuilder", 0x815D834E, object)

template <J::Input i> static SC_collector* collector(B& b) { return b.Collector(i); }
// The type is a template argument so that a GET entry gets a plain function of the builder alone.
// The names do not match word for word: ButtColorFontWidth asks for the style of Groove, and
// TJointColorFontWidth for that of Fillet.
template <J::Type type> static KYR::Part::LineColorFontWidthBuilder* style(B& b) { return b.StyleOf(type); }
static UICOMPJA_list* no_list(B&) { return nullptr; }
// A curve without an item counts as unchanged; that is no error here.
static bool is_changed(B& b, tag_t curve) {
    return b.GetJointFromCurve(curve) && b.GetJointFromCurve(curve)->GetChanged();
}
// For a curve without an item this does nothing, so is_changed still answers false for it
// afterwards.
static void set_changed(B& b, tag_t curve, bool changed) {
    if (JointItemBuilder* item = b.GetJointFromCurve(curve)) item->SetChanged(changed);
}
// Starts from a displayed curve of a feature, not from an item of the builder: the curve leads to
// the feature record, and the builder makes the joint from that.
static void load_joint(B& b, tag_t curve, bool update_builder) {
    FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(curve);
    // Unlike in the two functions above, a curve that leads nowhere is an error for the caller.
    // The next line dereferences the record, so this counts on ERROR_raise not coming back.
    if (!f) ERROR_raise(Fault::not_a_feature, "The curve belongs to no feature");
    b.CreateSingleJointFromFeature(*f, update_builder);
}
// The builder takes no part in this. FindPortsInPart is handed the same list for each part, so the
// ports of all parts come back together; without parts the list is empty.
static tag_list ports_in(B&, tag_list parts) {
    tag_list ports;
    for (const tag_t part : parts) J::FindPortsInPart(part, ports);
    return ports;
}
// Gives two lists that run in step: the curve at place i belongs to the item at place i.
static std::tuple<tag_list, OfSameLength<JointItemBuilder*>> new_joints(B& b) {
    // Asked for once, and both lists are made from this one answer, which keeps their places and
    // lengths equal.
    const B::Items items = b.GetNewlyCreatedJoints();
    tag_list curves = each(items, &JointItemBuilder::GetJointCurve);
    return {curves, {items.begin(), items.end()}};
}
// The order of the tuple is that of the table entry: first the data as out argument, then the flag
// as result. Without a mid-point the data is an empty optional and the flag is false.
static std::tuple<std::optional<J::JointMidPointData>, bool> mid_point(B& b, J::CoordinateSystem system) {
    const auto data = b.GetMidPointInformation(system);
    return {data, data.has_value()};
}
// Class name for tags that stand for curves; entries below use it for arguments and for results.
constexpr char curve[] = "QVOpen.Curve";
// Argument titles shared by the eight collector getters and the eight style getters.
constexpr named of_collector{"collector"}, of_style{"lineColorFontWidth"};

// In SubsetPart and WorkPart a tag of 0 from a script becomes a null part, since PART_ask is
// called just for other tags. Some entries lead to a method of another name:
// DeleteAllUnMarkedJoints to DeleteOnBack, UpdateJointType to UpdateWeldType, CreateLimitsPath to
// CreatePath, and SetErrorMessage to AddErrorMessage. The defaults at the end are given as text.
OWNED(ShipComponent, as("QVOpen.SelectQVObjectList", "QVOpen.SelectObjectList", "QVOpen.QVObject"))
OWNED(WeldingCharacteristics, no_subobject)
OWNED(Joint, as("QVOpen.SelectCurveList", "QVOpen.SelectObjectList", "QVOpen.Curve"))
GET(MasterEdge, collector<J::master_edge>, of_collector)
GET(PlacementFace, collector<J::placement_face>, of_collector)
GET(TargetFace, collector<J::target_face>, of_collector)
GET(PrimaryFace, collector<J::primary_face>, of_collector)
GET(SecondaryFace, collector<J::secondary_face>, of_collector)
GET(BackingFace, collector<J::backing_face>, of_collector)
GET(PrimaryEdge, collector<J::primary_edge>, of_collector)
GET(SecondaryEdge, collector<J::secondary_edge>, of_collector)
VALUE(NamePrefix, named("prefix"))
VALUE(JointPrefix, named("prefix"))
PROPERTY(SubsetPart, ([](B& b) { return b.GetSubsetPart().tag; }),
         ([](B& b, tag_t part) { b.SetSubsetPart(part ? &PART_ask(part) : nullptr); }), named("part"),
         as("QVOpen.Part"))
METHOD_BY_TAG(Delete, Delete, &B::Delete)
PROPERTY(WorkPart, ([](B& b) { return b.GetWorkPart().tag; }),
         ([](B& b, tag_t part) { b.SetWorkPart(part ? &PART_ask(part) : nullptr); }), named("part"), as("QVOpen.Part"))
GET(LimitList, no_list, named("list"),
    as("QVOpen.Die.DieLimitsBuilderList", "QVOpen.ObjectList", "QVOpen.Die.DieLimitsBuilder"))
OWNED(JointList, named("list"),
      as("QVOpen.Weld.JointItemBuilderList", "QVOpen.ObjectList", JointItemBuilder::journalClass))
METHOD_BY_TAG(Split, Split, &B::Split)
METHOD(UpdateJointType, &B::UpdateWeldType, in("type"))
METHOD(DeleteAllUnMarkedJoints, &B::DeleteOnBack)
METHOD(AddCharacteristicsInheritaceInformation, &B::AddCharacteristicsInheritaceInformation)
METHOD(DeleteCharacteristicsInheritaceInformation, &B::DeleteCharacteristicsInheritaceInformation)
METHOD(MarkJointsToKeep, &B::MarkJointsToKeep)
VALUE(NumberSegments)
VALUE(SplitAngle, named("angle"))
VALUE(SplitLength, named("length"))
VALUE(SpacingLength, named("length"))
VALUE(MaximumFaceGap, named("gapValue"))
METHOD_BY_TAG(ShowJoints, ShowJoints, ([](B& b) { return Code{b.ShowJoints()}; }))
VALUE(SplitOption, named("option"))
VALUE(WeldType, named("type"))
VALUE(CreatedApplication, named("application"))
VALUE(Destination, named("type"))
VALUE_AS(type, Type)
VALUE(CreateMethod, named("type"))
VALUE(DuplicateCheck, named("status"))
VALUE(AssociativeSplit, named("status"))
VALUE(CombineConnectedJoints, named("status"))
OWNED_AS(limits, Limits, no_subobject)
METHOD(GetJointLimits, &B::GetJointLimits, in("curve", curve), result("limits"))
METHOD(GetSingleJoint, &B::GetSingleJoint, in("curve", curve), result("singlejoint"))
METHOD(GetJointChanged, is_changed, in("curve", curve), result("changed"))
METHOD(SetJointChanged, set_changed, in("curve", curve), in("changed"))
METHOD(CreateLimitsPath, &B::CreatePath, in("jointcurve", curve), result("path", curve))
METHOD(UpdateCollectors, &B::UpdateScFromJoint, in("jointcurve", curve))
METHOD_N(65, UpdateJointAfterLimitsChange, UpdateJointAfterLimitsChange, &B::LimitsChange, in("limits"))
METHOD_N(64, UpdateJointAfterLimitsChange, UpdateJointAfterLimitsChange, [](B&) {})
METHOD(CopyLimits, &B::ReplaceLimits, in("limits"))
METHOD(CreateSingleJointFromFeature, load_joint, in("featurecurve", curve), in("updatebuilder"))
METHOD(SetVariableBevelAngles, &B::SetVariableBevelAngles, in("variableangles"))
METHOD(GetVariableBevelAngles, &B::GetVariableBevelAngles, out("variableangles"))
METHOD(GetConnectedParts, &B::GetConnectedParts, out("parts", "QVOpen.Assemblies.Component"))
METHOD(FindPortsInParts, ports_in, in("parts", "QVOpen.Part"), out("ports", "QVOpen.Routing.Port"))
METHOD(GetPrimaryThickness, ([](B& b, tag_t) { return b.GetPrimaryThickness(); }), in("curve", curve),
       result("primarythickness"))
METHOD(GetSecondaryThickness, ([](B& b, tag_t) { return b.GetSecondaryThicknessActual(); }), in("curve", curve),
       result("secondarythickness"))
METHOD(GetAngleBetween, &B::GetAngleBetween, result("anglebetween"))
METHOD(GetIsLongPoint, &B::GetIsLongPoint, result("islongpoint"))
METHOD(IsCornerOpen, &B::GetCornerOpen, result("status"))
METHOD(IsPipeJoint, &B::IsPipeJoint, result("status"))
METHOD(NewItem, &B::NewItem, result("newitembuilder"))
METHOD(GetNewlyCreatedJoints, new_joints, out("curves", curve), out("newitembuilder"))
METHOD(SetCallbackMessage, &B::SetCallbackMessage, in("message"))
METHOD(SetErrorMessage, &B::AddErrorMessage, in("message"))
METHOD(GetMidPointInformation, mid_point, in("desiredcoordinatesystem"), out("jointmidpointdata"), result("success"))
GET(ButtColorFontWidth, style<J::Type::Groove>, of_style)
GET(TJointColorFontWidth, style<J::Type::Fillet>, of_style)
GET(LapColorFontWidth, style<J::Type::Lap>, of_style)
GET(SocketColorFontWidth, style<J::Type::Socket>, of_style)
GET(MechanicalColorFontWidth, style<J::Type::Mechanical>, of_style)
GET(CornerColorFontWidth, style<J::Type::Corner>, of_style)
GET(SleeveColorFontWidth, style<J::Type::Sleeve>, of_style)
GET(BossColorFontWidth, style<J::Type::Boss>, of_style)
METHOD(AskNearestGap, &B::AskNearestGap, in("reach"), result("gap"))
METHOD(DoBodiesCross, &B::DoBodiesCross, result("status"))
METHOD(AskHangingPlates, &B::AskHangingPlates, result("bodies", "QVOpen.Body"))

DEFAULTS({"NumberSegments", "2"}, {"SplitAngle", "5.0"})
} // namespace joint
