// The weld data of one segment on their way between a joint and a site's own code, which reads the joint through the
// properties of a joint builder. Its commit writes them into the joint, without an update.
#pragma once
#include "host/annotation/weld_symbols.h"
#include "weld/kinds/joint/builder.h"

namespace KYR::WeldJA {
class JointExitBuilder : public JointBuilder {
    OM_BEGIN(JointExitBuilder, JointBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.JointExitBuilder")
    OM_MEMBER(0, Joints::SegmentValues, m_values)
    OM_ATTRIBUTE(1, Joints::Side, Side, m_side) // whose steps are read and written
    OM_ATTRIBUTE(2, Annot::Symbol, SymbolType, m_symbolType)
    OM_ATTRIBUTE(3, Annot::Symbol, OtherSideSymbol, m_otherSideSymbol)
    OM_ATTRIBUTE(4, Annot::FinishMethod, FinishMethod, m_finishMethod)
    OM_ATTRIBUTE(5, double, LeaveLooseStartValue, m_leaveLooseStartValue)
    OM_ATTRIBUTE(6, double, LeaveLooseEndValue, m_leaveLooseEndValue)
    OM_ATTRIBUTE(7, OM::Tag, JointParmsCurve, m_jointParmsCurve) // of the segment; 0: the first of the feature
    OM_ATTRIBUTE(8, bool, EditingManagedAttributeGroup, m_editingManagedAttributeGroup)
    OM_END
  public:
    void InitCreate(PART_part*, FEATURE_RECORD*);
    void InitCreate(PART_part*, tag_t curve);
    void InitForHandlers(const Weld::Joint&); // without its steps and sizes, which they compute anew

    Joints::SegmentValues GetValues() const; // with the angle that was measured
    void SetValues(const Joints::SegmentValues& v) { set(m_values, v); }
    Joints::Step GetEdgePrepValues(Joints::Position p) const { return m_values.AskStep(m_side, p); }
    void SetEdgePrepValues(Joints::Position, double thickness, double angle);
    Joints::Bevel AskEdgePrepData(Joints::Side side) const { return m_values.AskBevel(side, m_weldType); }
    double GetRootOpening() const { return m_values.root_opening; }
    void SetRootOpening(double);
    Joints::FilletLengths GetFilletLengths() const { return m_values.mold; }
    Joints::FilletLengths GetOppositeFilletLengths() const { return m_values.opposite; }
    void SetFilletLengths(Joints::FilletLengths);
    void SetOppositeFilletLengths(Joints::FilletLengths);
    void SetBothFilletLengths(Joints::FilletLengths);

    bool PopulateBuilderFromMAG(tag_t curve_or_feature); // from its attribute group; false: it has none
    void ToParms(Weld::Joint&) const;
    int validate_nothrow() override;
    std::string WhatIsWrong(int) const override { return "Invalid inputs."; }

  protected:
    tag_t commit() override;

  private:
    void Read(const Weld::Joint&);
};
using JointExitBuilderFactory = OM::Factory<JointExitBuilder>;
} // namespace KYR::WeldJA
