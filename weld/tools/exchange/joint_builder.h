// The command that hands welding joints to a robot planner: their curves, the normals of their plates, and the
// attributes that are chosen as for any export.
#pragma once
#include "weld/tools/exchange/export_builder.h"
#include "weld/tools/exchange/joint_records.h"

namespace KYR::WeldJA {
class ExportWeldJointBuilder : public Weld::ExportWeldBuilder {
    OM_BEGIN(ExportWeldJointBuilder, ExportWeldBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.ExportWeldJointBuilder")
    OM_ATTRIBUTE(0, OM::Owned<EXP_expression>, ChordalTolerance, m_chordalTolerance)
    OM_ATTRIBUTE(1, std::vector<OM::Tag>, CannotProjectOnTarget,
                 m_cannotProjectOnTarget)                                              // by the last export or preview
    OM_ATTRIBUTE(2, OM::Ref<OM::Object>, WorkCoordinateSystem, m_workCoordinateSystem) // none: that of the work part
    OM_ATTRIBUTE(3, Weld::OutputFaceInfoTypes, OutputFaceInfo, m_outputFaceInfo)
    OM_ATTRIBUTE(4, bool, IncludeAttributesFromMAG, m_includeAttributesFromMAG)
    OM_ATTRIBUTE(5, bool, OutputFilletFaceInfo, m_outputFilletFaceInfo) // older journals set it; it has no effect
    OM_ATTRIBUTE(6, bool, ProjectToTarget, m_projectToTarget)
    OM_PUBLIC
    void InitCreate(PART_part*);
    std::string DefaultTemplate() const override;
    int validate_nothrow() override;
    std::string WhatIsWrong(int code) const override;

    // Shows the normals as arrows. With `check_only` it only finds the joints that cannot be projected.
    virtual void DisplayPreviewVectors(bool check_only);
    virtual void DeletePreviewVectors() const;
    void cascade_destroy() override;

  protected:
    tag_t commit() override;
    tag_list Objects() const override; // a joint's feature stands for its curves
    Weld::Exchange::Source AttributeSource() const override;

  private:
    std::vector<Weld::Exchange::WeldJointExportData> ComputeRecords(const Weld::Exchange::Table&);
    PointAndFrame OutputSystem() const;
    mutable int m_previewLabel = 0; // what is on the screen is no matter of undo
};
using ExportWeldJointBuilderFactory = OM::Factory<ExportWeldJointBuilder>;
} // namespace KYR::WeldJA
