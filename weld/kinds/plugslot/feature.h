// The plug or slot weld as a feature: it fills one hole of a top plate, down to the plate beneath.
// It follows both plates, and measures the hole anew each time that it is built.
#pragma once
#include "host/feature/tag_labels.h"
#include "weld/base/feature/shown.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/geometry/contour.h"
#include "weld/base/plates/ground.h"
#include "weld/base/reconnect/carriable.h"

struct PLUGSLOT_appl_data_s : KYR::ApplData { // lengths in units of the part
    FEATURE_RECORD* frec = nullptr;
    tag_t face1 = 0, face2 = 0; // collectors of the top and the bottom plate
    tag_t edge = 0;             // section round the hole
    KYR::Weld::Contour contour{};
    EXP_expression *contour_height = nullptr, *depth = nullptr;
    double length = 0, width = 0, radius = 0; // as last measured; a plug has no length and width
    bool field_weld = true, assign_weld_pmi = false;
    Vector3 direction; // serves when the wall of the hole tells none
};

namespace KYR::Weld {
using PlugSlotBase = WeldFeature<DiedesGenericBCNewParms>;
class PlugSlot : public PlugSlotBase,
                 public Carriable,
                 public FillsAnOpening,
                 public HasViewDirection,
                 public KnowsItsGround {
  public:
    enum class ArcProcess { Gmaw, Gtaw, Gtac, Smaw, Paw };
    using Labels = std::vector<OM::Owned<LABEL_tag_labels>>;

  private:
    OM_BEGIN(PlugSlot, PlugSlotBase)
    OM_ATTRIBUTE(1001, OM::Ref<SC_collector>, Face1, m_face1)
    OM_ATTRIBUTE(1002, OM::Ref<SC_collector>, Face2, m_face2)
    OM_ATTRIBUTE(1003, OM::Ref<SC_section>, Edge, m_edge)
    OM_ATTRIBUTE(1004, Contour, Contour, m_contour)
    OM_ATTRIBUTE(1018, OM::Ref<EXP_expression>, ContourHeight, m_contourHeightExp)
    OM_ATTRIBUTE(1019, OM::Ref<EXP_expression>, Depth, m_depthExp)
    OM_ATTRIBUTE(1013, OM::Ref<DIRECTION>, Direction, m_direction) // from the bottom plate to the top plate
    OM_ATTRIBUTE(1016, bool, FieldWeld, m_fieldWeld)
    OM_ATTRIBUTE(1017, bool, AssignWeldPMI, m_assignWeldPMI)
    OM_ATTRIBUTE(1007, double, Length, m_length)
    OM_ATTRIBUTE(1008, double, Width, m_width)
    OM_ATTRIBUTE(1009, double, Radius, m_radius)
    // Of welds that were made before these values were expressions.
    OM_ATTRIBUTE(1005, double, ContourHeightOld, m_contourHeight)
    OM_ATTRIBUTE(1006, double, DepthOld, m_depth)
    // Kept for other libraries.
    OM_ATTRIBUTE(1010, OM::Ref<OM::Object>, TopFace, m_topFace)
    OM_ATTRIBUTE(1011, OM::Ref<OM::Object>, BottomFace, m_bottomFace)
    OM_ATTRIBUTE(1015, ArcProcess, ArcProcess, m_arcProcess)
    OM_MEMBER(2001, int, m_algorithmVersion)
    OM_MEMBER(2050, Labels, m_startCapLabels)
    OM_MEMBER(2051, Labels, m_endCapLabels)
    OM_MEMBER(2052, Labels, m_sideLabels)
    OM_MEMBER(2053, Labels, m_lateralLabels)
    OM_MEMBER(2054, int, m_maximumIndex, 120)
    OM_MEMBER(2055, bool, m_relabelCaps)
    OM_MEMBER(2056, Labels, m_newCapLabels)
    OM_PUBLIC
    static bool IsWeldPlugSlot(const FEATURE_RECORD*);

    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override { return {.faces = {m_face1, m_face2}, .sections = {m_edge}}; }
    std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD*) override;
    template <class IO> static void Rows(IO&, PLUGSLOT_appl_data_s&);  // MemberIO, or Carrying
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override; // raises 670108 without a direction
    int read_parms(bool, ApplData&) override;
    int PartConvert(FEATURE_RECORD*, int file_version);

    BodyResult appl_create_body(ApplData&) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    void AddFacts(Facts&) override;
    Vector3 AskViewDirection() const override;
    Exps appl_ask_exps(FEATURE_RECORD&) override;
    void AskExtractXformsCascade(std::vector<tag_t>&) override;

    // The finder starts from the weld's own wall and floor: the plates may have moved away from them.
    int GetConnectionFinderUseFaces() override { return 1; }
    std::vector<tag_t> AskConnectionFinderBodies() override { return AskBodyIds(); }
    std::vector<std::vector<tag_t>> AskBaseFaces(tag_t body) override;
    std::vector<OwnedList> AskGround() const override;
    tag_list AskFaceRoundOpening(const tag_list& wall, const tag_list& floor) const override;
    std::vector<tag_t> UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;
    FEATURE_PARMS& Carried(Carry&) override;

    // The setters add labels, and delete those that match one which it has.
    int GetMaxIndex() const;
    void IncrementMaxIndex();
    std::vector<LABEL_tag_labels*> GetStartCapLabels() const;
    std::vector<LABEL_tag_labels*> GetEndCapLabels() const;
    std::vector<LABEL_tag_labels*> GetLatrlLabels() const;
    void SetStartCapLabels(std::span<LABEL_tag_labels* const>); // only a match of the first tag counts
    void SetEndCapLabels(std::span<LABEL_tag_labels* const>);
    void SetLatrlLabels(std::span<LABEL_tag_labels* const>);

  private:
    struct Sides {
        tag_list wall, floor;
    };
    Sides OwnFaces(tag_t body) const;
    void TellIfBelowPlate(double depth, double top); // in metres, both from the other plate up
    void AddLabel(Labels&, LABEL_tag_labels&, bool is_known);
};

PLUGSLOT_appl_data_s ReadPlugSlot(FEATURE_RECORD&); // raises 690000 for a feature that is no plug or slot weld
} // namespace KYR::Weld

tag_t PLUGSLOT_ask_centerline_curve(const FEATURE_RECORD*); // of a plug its centre point; 0: none
