// The fillet weld as a feature: it keeps its record, follows its plates, and tells users what it is.
#pragma once
#include "weld/base/feature/has_leg.h"
#include "weld/base/feature/shown.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/reconnect/carriable.h"
#include "weld/base/reconnect/ends_at_plates.h"
#include "weld/base/reconnect/in_segments.h"
#include "weld/kinds/fillet/record.h"

namespace KYR::Weld {
// By these words the note of a weld that leaves a part of its joint bare is known again once that is filled.
constexpr std::string_view long_instead_of = " long instead of ";

using FilletBase = RecordFeature<DiedesGenericBCNewParms, FILLWELD_appl_data_s>;
class FilletWeldParms : public FilletBase,
                        public Carriable,
                        public MayBeFixed,
                        public HasSectionAtEnd,
                        public HasLeg,
                        public EndsAtPlates,
                        public InSegments {
    OM_BEGIN(FilletWeldParms, FilletBase)
    OM_PUBLIC
    static bool IsFilletWeld(const FEATURE_RECORD* f) { return parms_of<FilletWeldParms>(f); }
    static bool IsAssociative(const FEATURE_RECORD*); // it follows its plates
    // Whether the holes of a plate are filled. The versions 12 to 17 of the construction did that unasked.
    static bool FillFaceSet1(int algorithm_version, FILLWELD_FillFaceHoles_e);
    static bool FillFaceSet2(int algorithm_version, FILLWELD_FillFaceHoles_e);

    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override;
    void exchange(ItemIO& io, FILLWELD_appl_data_s& d) override { Rows(io, d); }
    template <class IO> static void Rows(IO&, FILLWELD_appl_data_s&); // ItemIO, Carrying or Contents
    // Of a weld that does not follow its plates, the body as it was made. Null: none is kept.
    static BV_ENTITY_t AskKeptBody(const DieDesItems&);
    static void KeepBody(DieDesItems&, BV_ENTITY_t);
    static std::vector<FREC_diagnostic> KeptNotes(DieDesItems&); // what was said when that was made
    static void KeepNotes(DieDesItems&, std::span<const FREC_diagnostic>);
    static void KeepPathLength(DieDesItems&, double);
    static void KeepPick(DieDesItems&, int side, const Seed&);
    static bool WentRound(const DieDesItems&); // alone on a closed path, when it was last so, or defined
    static void KeepWentRound(DieDesItems&, bool);
    struct Joint {
        double path = 0, elsewhere = 0; // lengths of its path, and of the other lines where plates meet; 0: not known
        bool is_sunk = true;            // its plates run into each other, as far as is known
    };
    static Joint JointAsDefined(const DieDesItems&);
    static void KeepJointAsDefined(DieDesItems&, const Joint&);
    static std::vector<Fillet::OtherLine> OtherLines(DieDesItems&);
    static void KeepOtherLines(DieDesItems&, std::span<const Fillet::OtherLine>);
    static void KeepNeighbours(DieDesItems&, const SC_collector*, Fillet::Stretch bay, Fillet::BayEnds,
                               std::span<const Fillet::Stretch> filled);
    static std::vector<tag_t> Earlier(const DieDesItems&); // bodies of welds to which it leaves a part of its room
    static void KeepEarlier(DieDesItems&, const SC_collector*);
    static std::vector<Point3> BarePlaces(DieDesItems&); // along the stretches of its path that it leaves without need
    static void KeepBarePlaces(DieDesItems&, std::vector<Point3>);
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    Exps appl_ask_exps(FEATURE_RECORD&) override;
    FEATURE_PARMS::Edit DoEditDialog(FEATURE_RECORD&) override;
    bool CanSlaveCopy() override { return false; }
    bool ExpandSmartContainersDuringEdit() override { return true; }
    void on_logged_as_dependent(OM::Object& deleted) override;

    BodyResult appl_create_body(ApplData&) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override;
    Point3 AskPlaceAtEnd() const override;
    double AskLeg() const override;
    bool FollowsPlates() const override { return IsAssociative(Feature()); }

    bool LinksBroken() override;
    void AddNotes(Surroundings&, std::vector<FREC_diagnostic>&) override;
    void LookAround() override { KeepPathLength(*this, 0); }
    void LayOutAnew() override;
    FaceSets AskParentFaces() override;
    std::vector<std::vector<tag_t>> AskBaseFaces(tag_t body) override;
    int GetConnectionFinderUseFaces() override { return 1; }
    std::vector<tag_t> AskConnectionFinderBodies() override;
    std::vector<tag_t> UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;
    FEATURE_PARMS& Carried(Carry&) override;
    std::vector<FEATURE_RECORD*> AskConnectionFinderSiblingMembers() override;

  private:
    bool HasBothPlates() const;
};

// With the picked points where they are now. Raises 690000 for a feature that is no fillet weld.
FILLWELD_appl_data_s ReadFillet(FEATURE_RECORD&);

// Makes and builds the feature in the work part, and puts it into the record. It goes to the design feature that was
// made for it, if any.
FEATURE_RECORD& MakeFillet(FILLWELD_appl_data_s&, tag_t design_feature = 0);

double SizeOf(const FILLWELD_appl_data_s&); // what the weld is called after: its leg, or the mean of both
} // namespace KYR::Weld

bool FILLWELD_is_a_fillweld_frec(const FEATURE_RECORD*);
int FILLWELD_create_fillet_weld_feature(FILLWELD_appl_data_s&, tag_t design_feature = 0); // MakeFillet, with a code

// What the attributes "Contour", "Method" and "Weld_Type" say; null for a value that is none.
const char* WeldFillet_contour_str(KYR::Weld::Contour);
const char* WeldFillet_method_str(bool skip_weld);
const char* WeldFillet_type_str(FILLWELD_joint);
