// Reads the weld data of a segment, and writes them back.
#include "weld/kinds/joint/exit_builder.h"
#include "weld/base/terms/design_mode.h"
#include "weld/kinds/joint/attribute_group.h"
#include "weld/kinds/joint/faults.h"

OM_REGISTER(KYR::WeldJA::JointExitBuilder, (1u << 31) + 26, KYR::OM::builder, "KYR::WeldJA::JointExitBuilder", 0)

namespace KYR::WeldJA {
using namespace Joints;
using Weld::Joint;
using Weld::JointSplit;

void JointExitBuilder::Read(const Joint& joint) {
    const Symbols symbols = joint.GetSymbols();
    m_values = joint.ReadEdgePrepValues();
    m_symbolType = Annot::Symbol(symbols.type);
    m_otherSideSymbol = Annot::Symbol(symbols.other_side);
    m_finishMethod = Annot::FinishMethod(symbols.finish);
    m_leaveLooseStartValue = joint.GetLeaveLooseStartValue();
    m_leaveLooseEndValue = joint.GetLeaveLooseEndValue();
    CalculateAngleBetweenValue(joint.AskOutputCurve());
}
void JointExitBuilder::InitCreate(PART_part* part, FEATURE_RECORD* feature) {
    if (!feature) return SetUp(OM_ask_object_tag(part), nullptr);
    JointBuilder::InitCreate(part, feature);
    if (const auto joints = parms_of<JointSplit>(feature)->GetJoints(); !joints.empty()) Read(*joints.front());
}
void JointExitBuilder::InitCreate(PART_part* part, tag_t curve) {
    const auto* split = parms_of<JointSplit>(MOD_UI_ask_frec_of_disp_entity(curve));
    const Joint* joint = split ? split->GetJointParmsFromCurve(curve) : nullptr;
    if (!joint) return SetUp(OM_ask_object_tag(part), nullptr);
    InitForSegment(*joint);
    m_jointParmsCurve = joint->AskOutputCurve();
    Read(*joint);
}
void JointExitBuilder::InitForHandlers(const Joint& joint) {
    InitForSegment(joint);
    m_jointParmsCurve = joint.AskOutputCurve();
    m_joint->Set(std::array{joint.AskOutputCurve()});
    Read(joint);
    m_values.sides = {};
    m_values.mold = m_values.opposite = {};
}

SegmentValues JointExitBuilder::GetValues() const {
    SegmentValues values = m_values;
    values.angle_between = m_angleBetweenValue;
    values.long_point = m_isLongPointValue;
    return values;
}
void JointExitBuilder::SetEdgePrepValues(Position position, double thickness, double angle) {
    log();
    m_values.SetStep(m_side, {position, thickness, angle});
}
void JointExitBuilder::SetRootOpening(double opening) {
    log();
    m_values.root_opening = opening;
}
void JointExitBuilder::SetFilletLengths(FilletLengths sizes) {
    log();
    m_values.mold = sizes;
}
void JointExitBuilder::SetOppositeFilletLengths(FilletLengths sizes) {
    log();
    m_values.opposite = sizes;
}
void JointExitBuilder::SetBothFilletLengths(FilletLengths sizes) {
    SetFilletLengths(sizes);
    SetOppositeFilletLengths(sizes);
}

bool JointExitBuilder::PopulateBuilderFromMAG(tag_t joint) {
    SegmentValues values = m_values;
    LeaveLoose loose{m_leaveLooseStartValue, m_leaveLooseEndValue};
    if (!ReadAttributeGroup(joint, values, loose)) return false;
    SetValues(values);
    SetLeaveLooseStartValue(loose.start);
    SetLeaveLooseEndValue(loose.end);
    SetSide(Side::Second);
    return true;
}

int JointExitBuilder::validate_nothrow() { return m_values.AreStepsValid() ? 0 : Fault::bad_bevel_step; }

// In a collaborative design the lengths that are left loose are the data management's.
void JointExitBuilder::ToParms(Joint& joint) const {
    SegmentValues values = GetValues();
    values.from_exit = joint.ReadEdgePrepValues().from_exit;
    values.edges_prepared = joint.GetEdgesPrepared();
    joint.SetEdgePrepValues(values);
    joint.SetSymbols(
        {static_cast<int>(m_symbolType), static_cast<int>(m_otherSideSymbol), static_cast<int>(m_finishMethod)});
    if (Weld::IsCollaborativeDesign()) return;
    joint.SetLeaveLooseStartValue(m_leaveLooseStartValue);
    joint.SetLeaveLooseEndValue(m_leaveLooseEndValue);
}
tag_t JointExitBuilder::commit() {
    const auto* split = parms_of<JointSplit>(get_frec());
    if (!split || !split->GetNumberJoints()) return 0;
    if (Joint* joint = m_jointParmsCurve.tag ? split->GetJointParmsFromCurve(m_jointParmsCurve) : split->GetJoints()[0])
        ToParms(*joint);
    return 0;
}
} // namespace KYR::WeldJA
