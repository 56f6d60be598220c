// The adhesive fill as a feature: a layer of one height on its faces, within a rectangle, a boundary or one strip.
#pragma once
#include "weld/base/feature/weld_parms.h"
#include "weld/base/reconnect/carriable.h"
#include "weld/base/reconnect/covers_panel.h"
#include "weld/kinds/fill/record.h"

namespace KYR::Weld {
using FillBase = RecordFeature<DiedesGenericBCNewParms, Weld_Fill_s>;
class Fill : public FillBase, public Carriable, public CoversPanel {
    OM_BEGIN(Fill, FillBase)
    OM_ATTRIBUTE(1001, JA_WELD_FILL_BUILDER_WidthAlongType, WidthAlong, m_widthAlong)
    OM_ATTRIBUTE(1002, double, Width, m_width)
    OM_ATTRIBUTE(1003, double, ExtrudeHeight, m_extrudeHeight)
    OM_ATTRIBUTE(1004, Point3, Center, m_center)
    OM_ATTRIBUTE(1005, double, Length, m_length, -1.0) // of its strip; -1: it has none
    OM_PUBLIC
    static bool IsWeldFill(const FEATURE_RECORD*);
    // New curves of the work part, or 0. The boundary is closed, and lies in the plane through `base`.
    static tag_t CreateBoundaryCurve(const SC_section&, const Point3& base, const Vector3& normal, double tol,
                                     bool raise);
    static tag_t CreateCurveThruPoints(tag_span points, bool closed, double tol);

    Weld_Fill_s Read() const; // raises 670077 when it has lost its collector
    tag_t GetCentreLine() const;
    void RecreateStrips(const Vector3& move);

    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override;
    template <class IO> static void Rows(IO&, Weld_Fill_s&); // MemberIO, or Carrying
    void exchange(ItemIO&, Weld_Fill_s&) override;
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    BodyResult appl_create_body(ApplData&) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    SpecificChecksums AskSpecificChecksums() override;

    void AddNotes(Surroundings&, std::vector<FREC_diagnostic>&) override;
    bool LinksBroken() override;
    FaceSets AskParentFaces() override;
    std::vector<std::vector<tag_t>> AskBaseFaces(tag_t body) override;
    int GetConnectionFinderUseFaces() override; // when a plate is gone, its own faces tell where that was
    std::vector<tag_t> AskConnectionFinderBodies() override { return GetWeldBodiesInFeatureSet(); }
    std::vector<tag_t> UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;
    FEATURE_PARMS& Carried(Carry&) override;
    bool FitsItsPanel() override;
};
} // namespace KYR::Weld
