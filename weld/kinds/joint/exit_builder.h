// The weld data of one segment on their way between a joint and a site's own code, which reads the joint through the
// properties of a joint builder. Its commit writes them into the joint, without an update.
#pragma once
#include "host/weld/weld_symbols.h"
#include "weld/kinds/joint/builder.h"

namespace KYR::WeldJA {
class EdgePrepInfo : public OM::SubObject {
    OM_BEGIN(EdgePrepInfo, SubObject)
    OM_ATTRIBUTE(0, Joints::Position, Position, m_position)
    OM_ATTRIBUTE(1, double, Thickness, m_thickness)
    OM_ATTRIBUTE(2, double, Angle, m_angle)
    OM_PUBLIC
};
class FilletSizes : public OM::SubObject {
    OM_BEGIN(FilletSizes, SubObject)
    OM_ATTRIBUTE(0, Joints::FilletLengths, Mold, m_mold)
    OM_ATTRIBUTE(1, Joints::FilletLengths, Opposite, m_opposite)
    OM_PUBLIC
};
class SymbolInfo : public OM::SubObject {
    OM_BEGIN(SymbolInfo, SubObject)
    OM_ATTRIBUTE(0, Annot::Symbol, WeldOtherSide, m_weldOtherSide)
    OM_ATTRIBUTE(1, Annot::FinishMethod, WeldFinish, m_weldFinish)
    OM_ATTRIBUTE(2, Annot::Symbol, WeldSymbolType, m_weldSymbolType)
    OM_PUBLIC
};

class JointExitBuilder : public JointBuilder {
    OM_BEGIN(JointExitBuilder, JointBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.JointExitBuilder")
    OM_ATTRIBUTE(0, double, RootOpening, m_rootOpening)
    OM_ATTRIBUTE(1, Joints::Side, Side, m_side) // whose steps are read and written
    OM_MEMBER(2, std::vector<OM::Owned<EdgePrepInfo>>, m_side1Items)
    OM_MEMBER(3, std::vector<OM::Owned<EdgePrepInfo>>, m_side2Items)
    OM_MEMBER(4, OM::Owned<FilletSizes>, m_filletInfo)
    OM_ATTRIBUTE(5, double, LeaveLooseStartValue, m_leaveLooseStartValue)
    OM_ATTRIBUTE(6, double, LeaveLooseEndValue, m_leaveLooseEndValue)
    OM_ATTRIBUTE(7, OM::Tag, JointParmsCurve, m_jointParmsCurve) // of the segment; 0: the first of the feature
    OM_ATTRIBUTE(8, bool, EditingManagedAttributeGroup, m_editingManagedAttributeGroup)
    OM_MEMBER(9, OM::Owned<SymbolInfo>, m_symbolInfo)
    OM_MEMBER(10, bool, m_edgesPrepared)
    OM_PUBLIC
    void InitCreate(PART_part*, FEATURE_RECORD*);
    void InitCreate(PART_part*, tag_t curve);
    void InitForHandlers(const Weld::Joint&); // without its steps and sizes, which they compute anew

    Joints::SegmentValues GetValues() const; // with the angle that was measured; who gives them is not known here
    void SetValues(const Joints::SegmentValues&);
    Joints::Step GetEdgePrepValues(Joints::Position p) const { return GetValues().AskStep(m_side, p); }
    void SetEdgePrepValues(Joints::Position, double thickness, double angle);
    Joints::Bevel AskEdgePrepData(Joints::Side side) const { return GetValues().AskBevel(side, m_weldType); }
    Joints::FilletLengths GetFilletLengths() const { return m_filletInfo->GetMold(); }
    Joints::FilletLengths GetOppositeFilletLengths() const { return m_filletInfo->GetOpposite(); }
    void SetFilletLengths(Joints::FilletLengths sizes) { m_filletInfo->SetMold(sizes); }
    void SetOppositeFilletLengths(Joints::FilletLengths sizes) { m_filletInfo->SetOpposite(sizes); }
    void SetBothFilletLengths(Joints::FilletLengths);
    Annot::Symbol GetSymbolType() const { return m_symbolInfo->GetWeldSymbolType(); }
    Annot::Symbol GetOtherSideSymbol() const { return m_symbolInfo->GetWeldOtherSide(); }
    Annot::FinishMethod GetFinishMethod() const { return m_symbolInfo->GetWeldFinish(); }
    void SetSymbolType(Annot::Symbol s) { m_symbolInfo->SetWeldSymbolType(s); }
    void SetOtherSideSymbol(Annot::Symbol s) { m_symbolInfo->SetWeldOtherSide(s); }
    void SetFinishMethod(Annot::FinishMethod m) { m_symbolInfo->SetWeldFinish(m); }

    bool PopulateBuilderFromMAG(tag_t curve_or_feature); // from its attribute group; false: it has none
    void ToParms(Weld::Joint&) const;
    int validate_nothrow() override;
    std::string WhatIsWrong(int) const override { return "Invalid inputs."; }

  protected:
    tag_t commit() override;

  private:
    void AddRecords();
    void Read(const Weld::Joint&);
};
using JointExitBuilderFactory = OM::Factory<JointExitBuilder>;
} // namespace KYR::WeldJA
