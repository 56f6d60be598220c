// The command that edits the bevel steps, root opening and fillet sizes of joints. It reads one joint into an exit
// builder, on which the values are changed, and its commit writes them into all joints that are picked.
#pragma once
#include "weld/kinds/edgeprep/sketch.h"
#include "weld/kinds/joint/attribute_group.h"
#include "weld/kinds/joint/exit_builder.h"

JA_NEW_ENUM(KYR::Weld::Bevels, Option, "QVOpen.Weld.EdgePrepValuesBuilder.Option", Entered, Computed)
namespace KYR::Weld::Bevels {
struct SingleBevel { // of each plate, above a square land
    double angle = 0, land = 0, opening = 0;
};
} // namespace KYR::Weld::Bevels
JA_STRUCT(KYR::Weld::Bevels::SingleBevel, "QVOpen.Weld.EdgePrepValuesBuilder.SingleBevel", JA_FIELD("Angle", angle),
          JA_FIELD("Land", land), JA_FIELD("RootOpening", opening))
JA_NEW_ENUM(KYR::Weld::Bevels, Apply, "QVOpen.Weld.EdgePrepValuesBuilder.Apply", ToAllValues, ToChangedValuesOnly)

namespace KYR::WeldJA {
namespace Bevels = Weld::Bevels;

class EdgePrepValuesBuilder : public JAX_BUILDER {
    OM_BEGIN(EdgePrepValuesBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.EdgePrepValuesBuilder")
    OM_ATTRIBUTE(0, OM::Ref<SELECT_OBJECT_list>, Joint, m_joint)
    OM_ATTRIBUTE(1, OM::Ref<SELECT_OBJECT>, ValueSegment, m_valueSegment)
    OM_MEMBER(2, double, m_rootOpening)                   // until there is an exit builder
    OM_MEMBER(3, std::vector<OM::Owned<CURVE>>, m_curves) // of the sketch
    OM_ATTRIBUTE(4, std::string, SegmentAttrTitle, m_segmentAttrTitle)
    OM_ATTRIBUTE(5, OM::Ref<JointExitBuilder>, JointExitBuilder, m_jointExitBuilder)
    OM_ATTRIBUTE(6, bool, FocusFromUpdate, m_focusFromUpdate) // kept for the dialog
    OM_ATTRIBUTE(7, Bevels::Option, ValuesOption, m_valuesOption)
    OM_ATTRIBUTE(8, Bevels::Apply, ValuesApplyOption, m_valuesApplyOption)
    OM_MEMBER(9, Joints::SegmentValues, m_asRead)
    OM_ATTRIBUTE(10, bool, SaveChangedOnly, m_saveChangedOnly) // kept for the dialog
    OM_ATTRIBUTE(11, bool, EqualThickness, m_equalThickness, true)
    OM_ATTRIBUTE(12, double, PrimaryThicknessUser, m_primaryThicknessUser) // count where the plates tell none
    OM_ATTRIBUTE(13, double, SecondaryThicknessUser, m_secondaryThicknessUser)
    OM_ATTRIBUTE(14, bool, EdgesPrepared, m_edgesPrepared)
    OM_ATTRIBUTE(15, bool, ThicknessDefined, m_thicknessDefined)
    OM_ATTRIBUTE(16, OM::Tag, PmiSymbol, m_pmiSymbol)
    OM_ATTRIBUTE(17, OM::Owned<CURVE>, CurveForLeader, m_curveForLeader)
    OM_ATTRIBUTE(18, bool, EditingManagedAttributeGroup, m_editingManagedAttributeGroup)
    OM_ATTRIBUTE(19, OM::Ref<OnPathDimBuilder>, LeaveLooseStartValue, m_leaveLooseStartValue)
    OM_ATTRIBUTE(20, OM::Ref<OnPathDimBuilder>, LeaveLooseEndValue, m_leaveLooseEndValue)
    OM_PUBLIC
    void InitCreate(PART_part*);
    tag_list GetWeldJointCurves() const;
    bool IsObjectSelected(tag_t) const;

    // ---- reading
    int ReadEdgePrepValues(tag_t feature_or_curve); // of a feature its first segment
    void ReadItem(JointItemBuilder&);
    void ReadComputedValues(); // the site's handlers compute them anew
    void DeleteExitBuilder();

    // ---- the values, in units of the joint that was read
    double GetRootOpening() const { return m_jointExitBuilder ? Exit().GetRootOpening() : m_rootOpening; }
    void SetRootOpening(double);
    double GetPrimaryThickness() const;
    double GetSecondaryThickness() const;
    void SetUserDefinedThickness();
    // For plates as thick as they are, in units of this builder. A joint with other steps than that has none: all zero.
    Bevels::SingleBevel GetSingleBevel() const;
    void SetSingleBevel(const Bevels::SingleBevel&);
    void CheckThickness(); // whether all picked joints have the plates of the one that was read
    struct Changed {
        bool depth, angle;
    };
    Changed IsValueChanged(Joints::Side, Joints::Position) const;
    // What becomes of the values that a segment in that part has.
    Joints::SegmentValues Merged(Joints::SegmentValues own, tag_t part) const;
    void GiveLapItsThicknesses();

    // ---- what is shown
    tag_list GetCurves() const;
    tag_t GetSegmentFromIndex(int) const;
    void RecreateCurves();
    std::tuple<tag_t, tag_t> CreatePathCurvesForLeaveLoose(); // the first joint curve, forwards and backwards

    int validate_nothrow() override;
    void cascade_destroy() override;
    void PopulateMAGFromBuilder(tag_t curve);

  protected:
    tag_t commit() override;

  private:
    JointExitBuilder& Exit() const; // raises while nothing is read
    void TakeExit(JointExitBuilder&, bool computed);
    void AskSite();
    Bevels::SketchedJoint Sketched() const;
    void Draw(const std::vector<Bevels::SketchLine>&);
    void DrawAll();
    Joints::LeaveLoose AskLeaveLoose(tag_t part) const;
    void WriteInto(Weld::JointSplit&, const OM::Set& curves);
};
using EdgePrepValuesBuilderFactory = OM::Factory<EdgePrepValuesBuilder>;

// ---- for a joint that a joint builder still works on
EdgePrepValuesBuilder* ReadEdgePrepValues(JointItemBuilder&); // a new one, which the caller destroys
void SaveEdgePrepValues(JointItemBuilder&, EdgePrepValuesBuilder&);
int SaveEdgePrepValues(JointBuilder& editing, EdgePrepValuesBuilder&); // into its first item, and into its feature
} // namespace KYR::WeldJA

namespace KYR::Weld::Utils {
// Replaces the symbol that shows the joint's characteristics beside the sketch. 0: no joint was read.
tag_t CreatePmiSymbol(WeldJA::EdgePrepValuesBuilder&);
} // namespace KYR::Weld::Utils
