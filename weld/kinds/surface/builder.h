// Makes and edits surface welds: a boundary, the panel that it is projected on, and a thickness.
// A new weld goes into the work part, or into a component of its own that follows panel and boundary in theirs.
#pragma once
#include "host/builder/line_style.h"
#include "weld/base/characteristics/builder.h"
#include "weld/base/commit/structure_weld_builder.h"
#include "weld/kinds/surface/feature.h"

namespace KYR::WeldJA {
class SurfaceWeldBuilder : public StructureWeldBuilder {
  public:
    using DestinationTypes = Weld::SurfaceWeldRecord::Destination;

  private:
    OM_BEGIN(SurfaceWeldBuilder, StructureWeldBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.SurfaceWeldBuilder")
    OM_ATTRIBUTE(0, double, DistanceTolerance, m_distanceTolerance)
    OM_ATTRIBUTE(1, OM::Owned<SC_section>, Boundary, m_boundary)
    OM_ATTRIBUTE(2, OM::Owned<SC_collector>, Panel, m_panel)
    OM_ATTRIBUTE(3, OM::Owned<PROJDIR_DATA>, ProjectionDirection, m_projectionDirection)
    OM_ATTRIBUTE(4, OM::Owned<CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_ATTRIBUTE(5, OM::Owned<Part::LineColorFontWidthBuilder>, LineColorFontWidth, m_lineColorFontWidth)
    OM_ATTRIBUTE(6, OM::Owned<EXP_expression>, Thickness, m_thickness)
    OM_ATTRIBUTE(7, OM::Owned<EXP_expression>, Width, m_width)            // of a band
    OM_ATTRIBUTE(8, std::string, NamePrefix, m_namePrefix, "SurfaceWeld") // of a new component or design feature
    OM_ATTRIBUTE(9, DestinationTypes, Destination, m_destination)
    OM_PUBLIC
    void ConvertFrecToBuilderData(FEATURE_RECORD*) override;
    int validate_nothrow() override;
    int commit_feature(FEATURE_RECORD*&) override;
    void ProjectStraight(); // a boundary beside its panel in one direction: along the normals it would leave out flanks

    // For dialogs. The preview answers 0 or what a commit would; its curves belong to the caller.
    int CreateCurves(tag_list& curves);
    void ProcessDirOnSectionUpdate(); // after the boundary has changed

  private:
    void set_up(FEATURE_RECORD*) override;
    static constexpr auto Settings();         // which the record has, too
    Weld::SurfaceWeldRecord ToRecord() const; // with the builder's own inputs
    FEATURE_RECORD& Create();
    FEATURE_RECORD& CreateInNewComponent();
    FEATURE_RECORD& CreateInWorkPart(Weld::SurfaceWeldRecord&);
    void Edit(FEATURE_RECORD&);
    void SetFeatureCharacteristics(FEATURE_RECORD&) const;
    static constexpr Target container{"Weld_SurfaceContainerItemType", "SurfaceWeldPart"};
};
using SurfaceWeldBuilderFactory = OM::Factory<SurfaceWeldBuilder>;
} // namespace KYR::WeldJA

JA_ENUM(KYR::WeldJA::SurfaceWeldBuilder::DestinationTypes, "QVOpen.Weld.SurfaceWeldBuilder.DestinationTypes",
        "WorkPart,NewComponent")
