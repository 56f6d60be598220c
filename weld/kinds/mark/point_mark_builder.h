// The command for point marks: a jointmark builder whose marks are discrete welds of a type that the user chooses.
#pragma once
#include "weld/kinds/mark/builder.h"
#include "weld/kinds/mark/offered_types.h"

namespace KYR::WeldJA {
class PointMarkPointBuilder : public JointmarkPointsBuilder {
    OM_BEGIN(PointMarkPointBuilder, JointmarkPointsBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.PointMarkPointBuilder")
    OM_PUBLIC
};

class PointMarkBuilder : public JointmarkBuilder {
    OM_BEGIN(PointMarkBuilder, JointmarkBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.PointMarkBuilder")
    OM_MEMBER(0, Weld::PointType, m_weldType)
    OM_ATTRIBUTE(1, OfferedTypes, CustomItems, m_customItems)
    OM_ATTRIBUTE(2, bool, ShowSolids, m_showSolids)
    OM_PUBLIC
    Weld::PointType GetWeldType() const { return m_weldType; }
    void SetWeldType(Weld::PointType); // the characteristics become those of the type
    std::vector<std::string> GetCustomNames() const;
    int GetDefaultIndex(Weld::PointType type) const { return DefaultIndex(m_customItems, type); }
    std::optional<Weld::PointType> GetReuseFeatureWeldType() const; // of the first one

    int validate_nothrow() override;
    Weld::JointmarkElementParms* NewElementParms() const override;
    void DescribeElement(Weld::JointmarkElementParms&, const JointmarkPointsBuilder&) const override;
    tag_t CharacteristicsSource(const Location&) const override; // a new image has those of its source

  protected:
    void set_up(FEATURE_RECORD* master_or_element) override;
    bool IsOwnKind(const FEATURE_RECORD&) const override;
    JointmarkPointsBuilder* CreatePointBuilderWrapper() override;
    Weld::JointmarkParms* NewMasterParms() const override;
    void DescribeMaster(Weld::JointmarkParms&, const JointmarkPointsBuilder& first) const override;
    bool ShareMaster(const JointmarkPointsBuilder&, const JointmarkPointsBuilder&) const override;
    bool FitsAsMappingFeature(const FEATURE_RECORD&) const override;
    int CharacteristicsTypeOf(const FEATURE_RECORD*) const override;
    std::optional<int> DesignKindOf(const JointmarkPointsBuilder&) const override;
    Weld::MarkLooks UsualLooks(const FEATURE_RECORD&) const override;
    void SortFeaturesByType(tag_list&) const override;
    bool IsGuideCurveReferenceAllowed() const override;
    int KindOfMarks() const override { return Weld::KindOfPointType(m_weldType); }
    bool AllowsFixedAxes() const override { return true; }
    int CheckMirrorTranslateData() const override;

  private:
    Weld::PointType TypeOf(const JointmarkPointsBuilder&) const;

    bool m_typeChosen = false; // else each mark that is edited keeps the type that it has
};
using PointMarkBuilderFactory = OM::Factory<PointMarkBuilder>;
} // namespace KYR::WeldJA
