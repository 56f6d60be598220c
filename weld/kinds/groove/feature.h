// The groove weld as a feature: it keeps its record, follows its plates, cuts them, and tells users what it is.
#pragma once
#include "host/feature/optional_answers.h"
#include "host/weld/groove_feat_builder.h"
#include "weld/base/feature/shown.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/reconnect/carriable.h"
#include "weld/base/reconnect/in_segments.h"
#include "weld/kinds/groove/cut.h"
#include "weld/kinds/groove/record.h"

namespace KYR {
using GrooveBase = Weld::RecordFeature<DiedesGenericBCNewParms, GWELD_appl_data_s>;
class WeldGrooveBCParms : public GrooveBase,
                          public Weld::HasSectionAtEnd,
                          public IFilledByItems,
                          public Weld::Carriable,
                          public Weld::InSegments,
                          public ActsWhileSuppressed,
                          public ActsOnFailure {
    OM_BEGIN(WeldGrooveBCParms, GrooveBase)
    OM_PUBLIC
    enum Slot {
        inputs,
        seed_faces,
        first_start_faces,
        first_end_faces,
        second_start_faces,
        second_end_faces,
        options,
        lengths,
        help_places,
        latent_body,
        angles,
        centre_line,
        limit_points,
        through_depths, // of the weld when it last went right through each plate; 0: it did not, or nobody could tell
        first_gap,      // between the plates, below zero where they overlapped
        first_flare,    // the depth of the weld between or beside roundings, and the width of its face
        first_lean,     // how much wider the gap was at the end than at the start
        earlier,        // groove welds that hold a part of its room
        own_places,     // the edge of each plate along which it runs, of several, or the round face beside it
        own_shares,     // the picks of that time, and the places on those faces
        due_depth       // where its plates want another one than it has
    };
    static constexpr int groove_parm_type = 20;

    // -1: not stored
    int GetContourShape() const { return option(contour_shape); }
    int GetShape() const { return option(groove_shape); }
    // On the first edge; the origin for a weld all round.
    Point3 GetFirstLimitPoint() const { return limit_point(0); }
    Point3 GetLastLimitPoint() const { return limit_point(1); }
    void SetFirstLimitPoint(const Point3& p) { set_limit_point(0, p); }
    void SetLastLimitPoint(const Point3& p) { set_limit_point(1, p); }
    // What a build keeps of its plates for the next one, in one of the slots from `through_depths` on; nothing before
    // the first.
    std::vector<double> Remembered(Slot) const;
    void Remember(Slot, const std::vector<double>&);
    double AskDueDepth() const override {
        const std::vector<double> due = Remembered(due_depth);
        return due.empty() ? 0 : due[0];
    }
    void KeepEarlier(const tag_list& welds); // their bodies: it follows them
    void KeepCentreLine(tag_t curve);        // that of the last build keeps its tag and takes this course
    void LeaveCuts(std::vector<Weld::Groove::Cut> cuts) { m_cuts = std::move(cuts); }
    std::vector<Weld::Groove::Cut> TakeCuts() { return std::exchange(m_cuts, {}); }

    const Weld::WeldTraits& Traits() const override;
    Weld::WeldInputs Inputs() const override;
    void exchange(Weld::ItemIO&, GWELD_appl_data_s&) override;
    template <class IO> static void Rows(IO&, GWELD_appl_data_s&); // ItemIO, Carrying or Contents
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    void AddNotes(Weld::Surroundings&, std::vector<FREC_diagnostic>&) override;
    Exps appl_ask_exps(FEATURE_RECORD&) override;
    std::string ask_icon() override;
    std::string ask_name_prefix() override;
    tag_t AskOwningBody() override;
    Point3 AskPlaceAtEnd() const override;
    tag_list AskShownObjects() const override; // not its centre line: that would keep the sizes of the first build
    int DeleteLinks(FEATURE_RECORD&, bool unlink, OM::Set& deleting) override;
    void UpdateSuppressed(FEATURE_RECORD&) override;
    void BuildFailed(FEATURE_RECORD&) override;
    void fixup_on_import() override;
    void prepare_for_xfer(OM::Set& transferred) override;
    FEATURE_RECORD& CommitItems(FEATURE_RECORD* edited) override;

    std::vector<BREF*> ask_modifying_brefs(FEATURE_RECORD&) override;
    BodyResult appl_create_body(ApplData&) override;
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override;
    static tag_t CreateUpdateDesignFeature(tag_t weld); // 0 outside a collaborative design

    bool LinksBroken() override;
    Weld::ConnectedParts AskConnectedParts() const override;
    PartOccurrences AskPartOccurrences() override;
    FaceSets AskParentFaces() override;
    std::vector<std::vector<tag_t>> AskBaseFaces(tag_t body) override;
    int GetConnectionFinderUseFaces() override;
    WeldFrame GetConnectionFinderWeldMatrix() override;
    std::vector<tag_t> AskConnectionFinderBodies() override { return GetWeldBodiesInFeatureSet(); }
    std::vector<FEATURE_RECORD*> AskConnectionFinderSiblingMembers() override;
    std::vector<tag_t> UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;
    void LayOutAnew() override;
    FEATURE_PARMS& Carried(Weld::Carry&) override;

  private:
    enum Option { preparation = 13, contour_shape, groove_shape, joint = 21 }; // their places in the row of options
    int option(Option) const;
    const FEATURE_RECORD* FirstToCut() const; // of the welds in the same groove
    void SetPreparation(int);
    bool LeavePreparation(const OM::Set& deleting); // to another segment; false: there is none that could take it
    Point3 limit_point(int end) const;
    void set_limit_point(int end, const Point3&);

    std::vector<Weld::Groove::Cut> m_cuts; // only between the two steps of a build
};

class WeldGrooveParms : public DIEDES_GENERIC_BODY_PARMS { // of older parts; it reads nothing and builds nothing
    OM_BEGIN(WeldGrooveParms, DIEDES_GENERIC_BODY_PARMS)
    OM_PUBLIC
    std::string ask_icon() override { return "linkedcurve"; }
    std::string ask_name_prefix() override { return "Groove Weld"; }
    std::string appl_generic_name() override { return "GROOVE_WELD"; }
};

namespace Weld {
GWELD_appl_data_s ReadGroove(FEATURE_RECORD&); // as it is stored; raises 3630057 for what is no groove weld
// One segment of an intermittent weld cuts the plates for all. Of any other weld, the weld itself.
FEATURE_RECORD* CuttingSegment(FEATURE_RECORD*);
} // namespace Weld
} // namespace KYR

bool GWELD_is_a_GrooveWeld_frec(const FEATURE_RECORD*);
int GWELD_read_parms(GWELD_appl_data_s&); // of its feature, if it has one, with the help points where they are now
tag_t GWELD_ask_feat_body(tag_t feature); // 0: none, or no groove weld
tag_t GWELD_ask_centerline_curve(const FEATURE_RECORD*);
bool GWELD_are_links_broken(KYR::FEATURE_PARMS*);
// Of a design feature: by the shape, or -2 for the parent of a transformed weld, -1 for one that misses a part. A weld
// that is no such parent any more gets the icon that is due.
const char* Weld_GetGrooveIcon(FEATURE_RECORD*, int icon);

// The older builder for the record's feature, or for a new one, with the values of the record. Every call is recorded.
tag_t GWELD_create_feature_builder(const GWELD_appl_data_s&);
void GWELD_update_feature_builder(tag_t builder, const GWELD_appl_data_s&);
