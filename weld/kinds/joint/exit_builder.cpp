// Reads the weld data of a segment, and writes them back.
#include "weld/kinds/joint/exit_builder.h"
#include "host/om/update.h"
#include "weld/base/terms/design_mode.h"
#include "weld/kinds/joint/attribute_group.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/site.h"
#include "weld/kinds/joint/stored_steps.h"

// Carries the weld data of one segment from its joint into the builder and back. Each way of
// setting up first creates the records for fillet sizes and symbols, as the setters that Read
// calls write through them. Steps, sizes and root opening travel as one set of values: whoever
// changes a part of it takes the set from GetValues, alters it and hands it to SetValues. On
// commit the segment is found again by its stored curve, ToParms writes the values into it, and
// outside a handler the feature is logged for update.
OM_REGISTER(KYR::WeldJA::EdgePrepInfo, (1u << 31) + 23, KYR::OM::builder_part, "KYR::WeldJA::JointExitBuilder", 0)
OM_REGISTER(KYR::WeldJA::FilletSizes, (1u << 31) + 24, KYR::OM::builder_part, "KYR::WeldJA::JointExitBuilder", 0)
OM_REGISTER(KYR::WeldJA::SymbolInfo, (1u << 31) + 25, KYR::OM::builder_part, "KYR::WeldJA::JointExitBuilder", 0)
OM_REGISTER_BUILDER(KYR::WeldJA::JointExitBuilder, 26)

namespace KYR::WeldJA {
using namespace Joints;
using Weld::Joint;
using Weld::JointSplit;

void JointExitBuilder::AddRecords() {
    set(m_filletInfo, OM::Owned<FilletSizes>(OM::create<FilletSizes>()));
    set(m_symbolInfo, OM::Owned<SymbolInfo>(OM::create<SymbolInfo>()));
}
void JointExitBuilder::Read(const Joint& joint) {
    const Symbols symbols = joint.GetSymbols();
    SetValues(joint.ReadEdgePrepValues());
    SetSymbolType(Annot::Symbol(symbols.type));
    SetOtherSideSymbol(Annot::Symbol(symbols.other_side));
    SetFinishMethod(Annot::FinishMethod(symbols.finish));
    m_leaveLooseStartValue = joint.GetLeaveLooseStartValue();
    m_leaveLooseEndValue = joint.GetLeaveLooseEndValue();
}
void JointExitBuilder::InitCreate(PART_part* part, FEATURE_RECORD* feature) {
    AddRecords();
    if (!feature) return SetUp(OM_ask_object_tag(part), nullptr);
    JointBuilder::InitCreate(part, feature);
    // A feature without joints is no error: nothing is read then, and front() is not called on an
    // empty list.
    if (const auto joints = parms_of<JointSplit>(feature)->GetJoints(); !joints.empty()) Read(*joints.front());
}
void JointExitBuilder::InitCreate(PART_part* part, tag_t curve) {
    AddRecords();
    const auto* split = parms_of<JointSplit>(MOD_UI_ask_frec_of_disp_entity(curve));
    const Joint* joint = split ? split->GetJointParmsFromCurve(curve) : nullptr;
    // The curve may belong to no split, or to none of its joints. Both end here, set up as without
    // a feature, and m_jointParmsCurve is not assigned.
    if (!joint) return SetUp(OM_ask_object_tag(part), nullptr);
    InitForSegment(*joint);
    m_jointParmsCurve = joint->AskOutputCurve();
    Read(*joint);
}
void JointExitBuilder::InitForHandlers(const Joint& joint) {
    AddRecords();
    InitForSegment(joint);
    m_jointParmsCurve = joint.AskOutputCurve();
    m_joint->Set(std::array{joint.AskOutputCurve()});
    Read(joint);
    // Replaces the set that Read has just stored: steps and fillet lengths fall back to their
    // defaults, while root opening and prepared flag are handed through. Symbols and loose lengths
    // are no part of the set and stay as read.
    SetValues({.root_opening = m_rootOpening, .edges_prepared = m_edgesPrepared});
}

SegmentValues JointExitBuilder::GetValues() const {
    return {.sides = {ReadSteps(m_side1Items), ReadSteps(m_side2Items)},
            .mold = GetFilletLengths(),
            .opposite = GetOppositeFilletLengths(),
            .root_opening = m_rootOpening,
            .angle_between = m_angleBetweenValue,
            .long_point = m_isLongPointValue,
            .edges_prepared = m_edgesPrepared};
}
void JointExitBuilder::SetValues(const SegmentValues& values) {
    set(m_side1Items, StoreSteps(m_side1Items, values[Side::First]));
    set(m_side2Items, StoreSteps(m_side2Items, values[Side::Second]));
    SetFilletLengths(values.mold);
    SetOppositeFilletLengths(values.opposite);
    SetRootOpening(values.root_opening);
    set(m_edgesPrepared, values.edges_prepared);
}
// Works on the side that m_side names at the time of the call, so Side has to be set first.
void JointExitBuilder::SetEdgePrepValues(Position position, double thickness, double angle) {
    SegmentValues values = GetValues();
    values.SetStep(m_side, {position, thickness, angle});
    SetValues(values);
}
void JointExitBuilder::SetBothFilletLengths(FilletLengths sizes) {
    SetFilletLengths(sizes);
    SetOppositeFilletLengths(sizes);
}

bool JointExitBuilder::PopulateBuilderFromMAG(tag_t joint) {
    // Reading goes into copies, so that a joint without an attribute group leaves the builder as
    // it was.
    SegmentValues values = GetValues();
    LeaveLoose loose{m_leaveLooseStartValue, m_leaveLooseEndValue};
    if (!ReadAttributeGroup(joint, values, loose)) return false;
    SetValues(values);
    SetLeaveLooseStartValue(loose.start);
    SetLeaveLooseEndValue(loose.end);
    // From here on the step methods refer to the second side, whichever was set before the call.
    SetSide(Side::Second);
    return true;
}

int JointExitBuilder::validate_nothrow() { return GetValues().AreStepsValid() ? 0 : Fault::bad_bevel_step; }

// In a collaborative design the lengths that are left loose are the data management's.
void JointExitBuilder::ToParms(Joint& joint) const {
    SegmentValues values = GetValues();
    // GetValues does not fill in from_exit, and the prepared flag is to stay that of the joint.
    // Both are fetched before SetEdgePrepValues hands over the whole set.
    values.from_exit = joint.ReadEdgePrepValues().from_exit;
    values.edges_prepared = joint.GetEdgesPrepared();
    joint.SetEdgePrepValues(values);
    joint.SetSymbols({static_cast<int>(GetSymbolType()), static_cast<int>(GetOtherSideSymbol()),
                      static_cast<int>(GetFinishMethod())});
    if (Weld::IsCollaborativeDesign()) return;
    joint.SetLeaveLooseStartValue(m_leaveLooseStartValue);
    joint.SetLeaveLooseEndValue(m_leaveLooseEndValue);
}
tag_t JointExitBuilder::commit() {
    auto* split = parms_of<JointSplit>(get_frec());
    if (!split || !split->GetNumberJoints()) return 0;
    // With tag 0 the first segment is meant, and the count checked above makes sure that there is
    // one. A curve that leads to no segment gives null, and nothing is written.
    Joint* joint = m_jointParmsCurve.tag ? split->GetJointParmsFromCurve(m_jointParmsCurve) : split->GetJoints()[0];
    if (!joint) return 0;
    ToParms(*joint);
    // A handler commits while the joint is built; the cuts of anyone else follow with the next update.
    if (IsHandlerRunning()) return 0;
    if (KYR::ChecksumInfo* info = split->GetChecksumInfo()) info->Reset(); // who edits a joint approves of it
    UPDATE_log_object_to_update(get_frec()->ask_tag());
    return 0;
}
} // namespace KYR::WeldJA
