// The surface weld as a feature: curves on a panel that show where it is covered, and an estimate of the volume.
// The curves keep their tags, and with them their looks, as long as the curve of the boundary that they come from
// stays.
#pragma once
#include "host/builder/projection_options.h"
#include "host/feature/track_table.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/reconnect/covers_panel.h"

namespace KYR::Weld {
struct CurveLooks {
    int colour = 2, font = 1, width = 1;
    void ApplyTo(tag_t curve) const;
};

struct SurfaceWeldRecord : WeldRecord {
    using WeldRecord::WeldRecord;
    enum class Destination { WorkPart, NewComponent };
    SC_section* boundary = nullptr;
    SC_collector* panel = nullptr;
    tag_t direction = 0; // in the weld's part, and its alone
    ProjectionType projection{};
    CurveLooks looks; // of new curves
    Destination destination{};
    EXP_expression *thickness = nullptr, *width = nullptr;
    int algorithm_version = 1;
};

using SurfaceWeldBase = RecordFeature<DiedesGenericShipWeldParms, SurfaceWeldRecord>;
class SurfaceWeld : public SurfaceWeldBase, public CoversPanel {
  public:
    enum class Form { band, area };

  private:
    OM_BEGIN(SurfaceWeld, SurfaceWeldBase)
    OM_MEMBER(0, Form, m_volumeType) // these five: as built in this session, in units of the part
    OM_MEMBER(1, double, m_length)
    OM_MEMBER(2, double, m_area)
    OM_MEMBER(3, double, m_estimatedVolume)
    OM_ATTRIBUTE(6, Vector3, ProjectionDirection, m_projectionDirection) // zero: along the normals
    OM_MEMBER(201, OM::Owned<TRACK_label_table>, m_curveTrackLabelTable)
    OM_PUBLIC
    static bool IsSurfaceWeld(const FEATURE_RECORD*);
    static bool IsSingleOpenSection(tag_span curves, double distance_tolerance); // one chain, with two ends

    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override;
    ConnectedParts AskConnectedParts() const override; // those of the panel that its curves lie on
    void exchange(ItemIO&, SurfaceWeldRecord&) override;
    template <class IO> static void Rows(IO&, SurfaceWeldRecord&); // ItemIO, or Carrying
    SurfaceWeldRecord Read();
    double GetEstimatedVolume() const;
    tag_list GetOutputCurves() const;

    int appl_create_curves(ApplData&) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override;
    tag_list AskDesignObjects() const; // its curves, then the feature
    DesignMetaData Get9KWFeatureSpecificMetaData() override { return DesignOf({}); }
    static DesignMetaData DesignOf(const std::string& name);
    SpecificChecksums AskSpecificChecksums() override;

    // ---- looks
    void Highlight(bool on) const;
    CurveLooks GetCurveDisplayData(); // of its first curve; without one, those for new curves
    // Replaces each property by the value that all the curves have, if they agree.
    static void GetCurveDisplayProperties(tag_span curves, CurveLooks&);
    void UpdateDisplayPropsFromExisting(); // new curves will look like the present ones

    // ---- answers
    std::vector<tag_t> AskBodyIds() const override { return GetOutputCurves(); }
    std::vector<tag_t> AskShownObjects() const override { return GetOutputCurves(); }
    void AddFacts(Facts&) override;
    Exps appl_ask_exps(FEATURE_RECORD&) override;
    std::vector<ParentSelect> ApplAskUIParents();
    std::vector<ParentSelect> GetUIParents(FEATURE_RECORD&) override { return ApplAskUIParents(); }
    tag_list AskSourceParts() const;
    void AskExtractSourcesCascade(std::vector<tag_t>&) override;
    void AskExtractXformsCascade(std::vector<tag_t>&) override;
    int GetMaximumWeldIdValue() override;
    bool is_extraction() override { return true; }
    bool is_extract_dumb() override { return LinksBroken(); }
    bool IsAllowedInConnectedFaceFinder() override { return false; }
    bool FitsItsPanel() override;
    std::optional<std::array<Point3, 2>> AskWayOut() const override;

  private:
    void TakeSizes(const SurfaceWeldRecord&); // while a plate is missing: its curves stay as they are
    void TellIfCutOff(double reach);          // the length of a band, or the side of a square as large as an area
    void ApplyUserAttributes(const SurfaceWeldRecord&) const;
};

// What a weld of this record would show, as new curves of the work part. Raises what the weld would.
tag_list PreviewSurfaceWeld(const SurfaceWeldRecord&);
} // namespace KYR::Weld
