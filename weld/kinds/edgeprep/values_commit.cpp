// Checks the values that were entered, and merges them into joints, their items or their attribute groups.
#include "host/om/update.h"
#include "host/part/unit.h"
#include "weld/base/exits/exits.h"
#include "weld/base/terms/design_mode.h"
#include "weld/kinds/edgeprep/bevelled.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/values_builder.h"

namespace KYR::WeldJA {
using namespace Joints;
using Bevels::Apply;
using Weld::Joint;
using Weld::JointSplit;

// Checks the edited values and carries them from the exit builder into joints. commit either
// writes them to the attribute groups of the picked curves or gathers the joints behind these
// curves and edits each through WriteInto, while SaveEdgePrepValues does it for an item that is
// still being built. Both WriteInto and SaveEdgePrepValues rely on Merged to decide value by value
// what replaces a segment's own. The scales between parts matter throughout, as the exit builder,
// this builder and the target may have different units.
static bool differ(double a, double b) { return !(std::abs(a - b) <= 1e-10); }

// ---- checks ---------------------------------------------------------------------------------------------------------

int EdgePrepValuesBuilder::validate_nothrow() {
    if (!m_jointExitBuilder) return 0;
    JointExitBuilder& exit = Exit();
    // Values that the site computes are replaced when the joint is built.
    const bool computed = m_valuesOption == Bevels::Option::Computed && Weld::IsExitRegistered(Weld::WeldExit::Joint);
    // Depths can be checked only against a known plate. With a plate of 10, steps of 3 and 6 add
    // up to 9 and are refused. The second side is checked for groove joints alone.
    if (!computed && m_thicknessDefined && exit.GetWeldType() != Type::Lap) {
        if (differ(exit.AskEdgePrepData(Side::First).Depth(), GetPrimaryThickness())) return Fault::first_depths_wrong;
        if (exit.GetWeldType() == Type::Groove &&
            differ(exit.AskEdgePrepData(Side::Second).Depth(), GetSecondaryThickness()))
            return Fault::second_depths_wrong;
    }
    return exit.validate_nothrow();
}
void EdgePrepValuesBuilder::CheckThickness() {
    // Starts from true and falls at the first joint that deviates, so it stays true if nothing can
    // be compared. Merged reads the result and leaves the depths of all joints alone when it is
    // false.
    SetEqualThickness(true);
    if (!m_jointExitBuilder || !m_thicknessDefined) return;
    const double primary = GetPrimaryThickness(), secondary = GetSecondaryThickness();
    for (const tag_t curve : GetWeldJointCurves()) {
        const JointSplit* split = Bevels::GetJointSplitFeatureOfCurve(curve).split;
        if (!split) continue;
        // Brings the other joint into the units of the one that was read: a plate of 0.5 inch
        // counts as equal to one of 12.7 millimetres.
        const double scale = PART_convert_length(1, split->ask_part(), Exit().ask_part());
        if (differ(split->GetPrimaryThickness() * scale, primary) ||
            (Exit().GetWeldType() == Type::Groove && differ(split->GetSecondaryThickness() * scale, secondary)))
            return SetEqualThickness(false);
    }
}
EdgePrepValuesBuilder::Changed EdgePrepValuesBuilder::IsValueChanged(Side side, Position p) const {
    const Step now = Exit().GetValues().AskStep(side, p), read = m_asRead.AskStep(side, p);
    // Only the angle takes the apply option into account here; for the depth Merged does that
    // itself, since it also needs equal plates.
    return {differ(now.thickness, read.thickness),
            m_valuesApplyOption == Apply::ToAllValues || differ(now.angle, read.angle)};
}

// ---- merging --------------------------------------------------------------------------------------------------------

// A lap joint has no bevel; one step on each side keeps the thicknesses that the user gave.
void EdgePrepValuesBuilder::GiveLapItsThicknesses() {
    if (Exit().GetWeldType() != Type::Lap || m_thicknessDefined) return;
    // The steps are put into the exit builder's values, so this has to run before Merged reads
    // them.
    SegmentValues values = Exit().GetValues();
    values[Side::First] = {{Position::LowerChamfer, m_primaryThicknessUser, 0}};
    values[Side::Second] = {{Position::LowerChamfer, m_secondaryThicknessUser, 0}};
    Exit().SetValues(values);
}

SegmentValues EdgePrepValuesBuilder::Merged(SegmentValues own, tag_t part) const {
    const SegmentValues now = Exit().GetValues();
    const Type type = Exit().GetWeldType();
    const double scale = PART_convert_length(1, Exit().ask_part(), part);
    const bool all = m_valuesApplyOption == Apply::ToAllValues;
    const auto take = [&](double& into, double length, double as_read) {
        // Compared in the units of the joint that was read, and scaled only when stored. If 2 was
        // read and 3 is entered, a segment with 5 gets 3; if 2 still stands, it keeps its 5.
        if (!all && !differ(length, as_read)) return false;
        into = length * scale;
        return true;
    };

    take(own.root_opening, now.root_opening, m_asRead.root_opening);
    if (all) std::tie(own.long_point, own.angle_between) = std::tie(now.long_point, now.angle_between);

    // The depths of a side add up to its plate, so they are taken all or not at all.
    for (const Side side : {Side::First, Side::Second}) {
        if (side == Side::Second && type == Type::Fillet) continue;
        const auto depth_changed = [&](const Step& s) { return IsValueChanged(side, s.position).depth; };
        // One changed depth takes the whole side along. If 3 and 7 were read and are now 4 and 6,
        // a segment with 2 and 8 gets 4 and 6; taking only the 4 would make 12 on a plate of 10.
        const bool depths = m_equalThickness && (all || std::ranges::any_of(now[side], depth_changed));
        // Steps that the edited side no longer has must go, or their depths would add to the new
        // ones and exceed the plate.
        if (depths)
            std::erase_if(own[side],
                          [&](const Step& s) { return !std::ranges::count(now[side], s.position, &Step::position); });
        for (const Step& step : now[side]) {
            // A step that the segment's second side lacks has no values of its own to keep, so it
            // is taken with depth and angle. This is asked before SetStep adds it.
            const bool whole = side == Side::Second && !std::ranges::count(own[side], step.position, &Step::position);
            Step merged = own.AskStep(side, step.position);
            if (whole || depths) merged.thickness = step.thickness * scale;
            // Angles are the same in every part and are not scaled.
            if (whole || IsValueChanged(side, step.position).angle) merged.angle = step.angle;
            own.SetStep(side, merged);
        }
    }

    // Fillets are given by their throats or by their legs, never by both.
    bool sizes_changed = false;
    const auto fillets = {&SegmentValues::mold, &SegmentValues::opposite};
    if (StandsOnTarget(type, Type::Socket))
        for (const auto fillet : fillets)
            for (const auto size : {&FilletLengths::throat, &FilletLengths::leg1, &FilletLengths::leg2})
                sizes_changed |= take(own.*fillet.*size, now.*fillet.*size, m_asRead.*fillet.*size);
    // Judged over both fillets together: one throat on either side makes both count as given by
    // throats.
    const bool by_throat = differ(now.mold.throat, 0) || differ(now.opposite.throat, 0);
    if (sizes_changed)
        for (const auto fillet : fillets) {
            FilletLengths& f = own.*fillet;
            // Clears the way of giving the size that is not in use. A throat changed from 0 to 5
            // on a segment with legs of 6 leaves a throat of 5 and legs of 0.
            f = by_throat ? FilletLengths{f.throat} : FilletLengths{0, f.leg1, f.leg2};
        }

    own.from_exit = m_valuesOption == Bevels::Option::Computed;
    own.edges_prepared = m_edgesPrepared;
    return own;
}

// ---- writing --------------------------------------------------------------------------------------------------------

// `change` answers the new values of each segment. The picks, limits and split of the joint stay.
template <class Change> static void update_values(JointSplit& split, const Change& change) {
    Weld::JointData data;
    // Fills the data with what the joint has now, so it has to come before the lines that set
    // single members.
    split.GetMasterJoint()->read_parms(false, data);
    data.values_only = true;
    data.split = split.GetSplitRule();
    // Each segment is listed, also one that does not change; for that one `change` has to answer
    // its present values.
    for (const Joint* segment : split.GetJoints())
        data.segments.push_back({segment->AskOutputCurve(), change(*segment)});
    FREC_edit(*split.AskFrec(), data);
}

LeaveLoose EdgePrepValuesBuilder::AskLeaveLoose(tag_t part) const {
    // The expressions are in this builder's units, not in those of the joint that was read.
    const double scale = PART_convert_length(1, ask_part(), part);
    return {m_leaveLooseStartValue->GetExpression()->ask_value() * scale,
            m_leaveLooseEndValue->GetExpression()->ask_value() * scale};
}
void EdgePrepValuesBuilder::WriteInto(JointSplit& split, const OM::Set& curves) {
    const LeaveLoose loose = AskLeaveLoose(split.ask_part());
    // Leave-loose values are set on the segments themselves, ahead of the edit below, and only on
    // picked cloned joints outside collaborative design.
    for (Joint* segment : split.GetJoints())
        if (const tag_t curve = segment->AskOutputCurve();
            curves.contains(curve) && !Weld::IsCollaborativeDesign() && Joint::IsClonedWeldJoint(curve)) {
            segment->SetLeaveLooseStartValue(loose.start);
            segment->SetLeaveLooseEndValue(loose.end);
        }
    update_values(split, [&](const Joint& segment) {
        SegmentValues own = segment.ReadEdgePrepValues();
        // A joint may have more segments than were picked, and the others go back unchanged.
        if (!curves.contains(segment.AskOutputCurve())) return own;
        const bool exchanged = Bevels::AreSidesExchanged(Exit().GetJointParmsCurve(), segment.AskOutputCurve());
        // If this segment has its sides the other way round than the joint that was read, its
        // values are turned to match before merging and turned back after it. Otherwise the bevel
        // of one plate would land on the other.
        if (exchanged) std::swap(own[Side::First], own[Side::Second]);
        own = Merged(own, split.ask_part());
        if (exchanged) std::swap(own[Side::First], own[Side::Second]);
        return own;
    });
}

// The joint is built anew, so that its volume follows, and with it everything that is cut along it in any part.
void EdgePrepValuesBuilder::PopulateMAGFromBuilder(tag_t curve) {
    Attr::AttributeGroup* group = m_jointExitBuilder ? AskJointManagedAttributeGroup(curve, true) : nullptr;
    if (!group) return;
    const tag_t part = Exit().ask_part();
    // The group receives the full values as they stand, whatever the apply option says, since
    // Merged is not involved.
    WriteAttributeGroup(*group, Exit().GetWeldType(), Exit().GetValues(), AskLeaveLoose(part), scale_of(part).tol());
    if (const JointSplit* split = Bevels::GetJointSplitFeatureOfCurve(curve).split)
        UPDATE_log_object_to_update(split->AskFrec()->ask_tag());
}

tag_t EdgePrepValuesBuilder::commit() {
    if (!m_jointExitBuilder) return 0;
    if (m_editingManagedAttributeGroup) {
        for (const tag_t curve : GetWeldJointCurves()) PopulateMAGFromBuilder(curve);
        // With an attribute group being edited, the values stored in the joints themselves are not
        // rewritten.
        return 0;
    }
    // Sets, because several picked curves may belong to one joint, which is then edited just once.
    OM::Set features, curves;
    for (const tag_t curve : GetWeldJointCurves())
        if (const Bevels::HeldCurve held = Bevels::GetJointSplitFeatureOfCurve(curve); held.split) {
            features.insert(held.split->AskFrec()->ask_tag());
            // The curve held by the joint is kept and not the picked one, as WriteInto compares
            // with the output curves of the segments.
            curves.insert(held.curve);
        }
    // Both calls prepare what Merged reads, the flag for equal plates and the steps of a lap
    // joint, so they come before the loop.
    CheckThickness();
    GiveLapItsThicknesses();
    for (const tag_t f : features) WriteInto(*parms_of<JointSplit>(OM::find_as<FEATURE_RECORD>(f)), curves);
    return 0;
}

void SaveEdgePrepValues(JointItemBuilder& item, EdgePrepValuesBuilder& values) {
    values.GiveLapItsThicknesses();
    const SegmentValues merged = values.Merged(item.GetValues(), item.ask_part());
    // Checked before the item is touched, so a raise here leaves it with its old values.
    merged.RefuseInvalidSteps();
    item.SetValues(merged);
}
int SaveEdgePrepValues(JointBuilder& editing, EdgePrepValuesBuilder& values) {
    auto* split = parms_of<JointSplit>(editing.get_frec());
    // Both are needed below: the feature to be edited and a first item to merge into.
    if (!split || editing.GetItems().empty()) ERROR_raise(Fault::index_out_of_range, "No joint is being edited");
    JointItemBuilder& first = *editing.GetItems()[0];
    SaveEdgePrepValues(first, values);
    update_values(*split, [&](const Joint& segment) {
        // Only the segment of the first item gets the merged values; the others are handed back as
        // they are.
        return segment.AskOutputCurve() == first.GetFrecJointCurve() ? first.GetValues() : segment.ReadEdgePrepValues();
    });
    return 0;
}
} // namespace KYR::WeldJA
