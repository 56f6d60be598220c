// A jointmark element: one weld location. It makes a point, a coordinate system there, and a symbol curve in that.
//
// It belongs to a master (master.h), which then answers for what the locations share, or it stands alone.
#pragma once
#include "weld/base/feature/discrete.h"
#include "weld/base/sheet/faults.h"
#include "weld/base/sheet/placing.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/mark/faults.h"
#include "weld/kinds/mark/master.h"

namespace KYR::Weld {
enum class PointPosition { none, moved_along_guide, moved_off_guide };
enum class MarkProjection { none, along_face_normal, principal_axis, x, y, z };

constexpr int off_its_faces_alert = Fault::off_its_faces;
struct SourceMark;
struct MarkSymbol {
    tag_t curve = 0;
    std::string name;
};

class JointmarkElementParms : public MarkBase, public DiscreteWeld, public ActsWhileSuppressed, public HasProxyObjects {
    OM_BEGIN(JointmarkElementParms, MarkBase)
    OM_ATTRIBUTE(0, OM::Ref<JointmarkChildGuideParms>, GuideParms, m_guideParms) // the master sets it after loading
    OM_ATTRIBUTE(6001, Matrix3, FixedMatrix, m_fixedMatrix, Vector3{}, Vector3{}, Vector3{}) // zeros: none
    OM_MEMBER(6002, XformList, m_xforms)
    OM_PUBLIC
    static bool IsJointmarkElement(const FEATURE_RECORD* f) { return parms_of<JointmarkElementParms>(f); }
    static bool IsJointmarkElementMirrorType(const FEATURE_RECORD*);
    void InitCreate();

    // ---- what it stores
    // The point that it lies at, or an output of the mark that it is mirrored or translated from.
    tag_t GetReference() const { return GetSingleDieDesItems<ItemKind::Tag>(0, 0); }
    void SetReference(tag_t);              // a body stands for its feature
    WELD_ITEM(0, 1, Tag, tag_t, InputCsys) // the orientation before angle and reversal
    WELD_ITEM(0, 2, Tag, FEATURE_RECORD*, SheetFrec)
    WELD_ITEM(0, 3, Tag, FEATURE_RECORD*, MasterFrec)
    WELD_ITEM(0, 4, Tag, tag_t, OwnPlane)
    WELD_ITEM(0, 5, Tag, tag_t, OwnTranslateCsys)
    WELD_ITEM(0, 6, Tag, tag_t, OwnYdir)
    WELD_ITEM(0, 7, Tag, tag_t, DefinitionSymbol)
    WELD_ITEM(1, 0, Integer, bool, Associativity)
    WELD_ITEM(1, 1, Integer, bool, ReverseDirection) // turned over about its X axis
    WELD_ITEM(1, 2, Integer, bool, CheckConnectedParts)
    WELD_ITEM(1, 3, Integer, PointPosition, PointPosition)
    WELD_ITEM(1, 4, Integer, int, WeldIndex)
    WELD_ITEM(1, 5, Integer, int, NumberConnectedParts)
    WELD_ITEM(1, 6, Integer, JA_WELD_point_reference_sheet_type, ReferenceSheetType)
    WELD_ITEM(1, 7, Integer, GuideLocation, LocationOption)
    WELD_ITEM(1, 8, Integer, bool, OwnUIAssociativity)
    WELD_ITEM(1, 9, Integer, MarkMethod, OwnConstructionMethod)
    WELD_ITEM(1, 10, Integer, ConnectPartType, ConnectOnlyOnePart)
    WELD_ITEM(1, 11, Integer, int, PreRetainedPointColor)
    WELD_ITEM(1, 12, Integer, int, PreRetainedSolidColor)
    WELD_ITEM(1, 13, Integer, bool, MissingPartsFlag)
    WELD_ITEM(1, 14, Integer, bool, ReorganizeFlag) // its outputs are still to be put into the reference sets
    WELD_ITEM(1, 15, Integer, MarkProjection, ProjectionDirectionOption)
    WELD_ITEM(1, 16, Integer, int, OutputDisplay) // 0: the user switches between point and solid
    WELD_ITEM(1, 17, Integer, bool, ExtendOffset)
    WELD_ITEM(1, 18, Integer, int, SpacingMethod)
    WELD_ITEM(1, 19, Integer, int, SpacingOption)
    WELD_ITEM(1, 20, Integer, bool, NotifyIfParentPointMoved)
    WELD_ITEM(1, 21, Integer, int, FaceSetIndexForMatrix)
    WELD_ITEM(1, 22, Integer, bool, KeepSpacing)
    WELD_ITEM(1, 23, Integer, int, HolesBelow)          // one in each panel, when it last lay well
    WELD_ITEM(2, 0, Double, double, PercentArcLength)   // 0 to 1 along the guide; a negative one is a length
    WELD_ITEM(3, 0, Expression, EXP_expression*, Angle) // degrees about its Z axis
    WELD_ITEM(6, 0, DoubleLen, double, OffsetDistance)
    WELD_ITEM(6, 1, DoubleLen, double, StartDistance)
    WELD_ITEM(6, 2, DoubleLen, double, EndDistance)
    WELD_ITEM(6, 3, DoubleLen, double, SpacingDistance)
    WELD_ITEM(12, 0, String, std::string, SymbolName)
    bool GetRespacePoints() const { return !GetKeepSpacing(); }
    void SetRespacePoints(bool on) { SetKeepSpacing(!on); }
    DIEDES_GENERIC_exp& AngleItem() { return NeedItem<DIEDES_GENERIC_exp>(3); }
    DIEDES_GENERIC_exp_len* GetOwnTranslation() const { return Item<DIEDES_GENERIC_exp_len>(9); } // along X, Y and Z
    DIEDES_GENERIC_exp_len& OwnTranslation() { return NeedItem<DIEDES_GENERIC_exp_len>(9); }
    DIEDES_GENERIC_tag* GetOwnCachedFaces() const { return Item<DIEDES_GENERIC_tag>(10); }
    DIEDES_GENERIC_tag& OwnCachedFaces() { return NeedItem<DIEDES_GENERIC_tag>(10); }
    void SetXforms(tag_span now) { set(m_xforms, ReplacedXforms(m_xforms, now)); }

    // The middles of the edges of the two sections of its guide, by which they are found on another sheet.
    std::vector<Point3> GetGuideMidPts(int section) const;
    void SaveGuideMidPts(int section, std::vector<Point3>);
    void UpdateSectionMidPoints(int index, const SC_section* s) { SaveGuideMidPts(index, EdgeMiddles(s)); }

    tag_t GetPoint() const { return Output<POINT>(0); }
    tag_t GetCsys() const { return Output<CSYS>(1); }
    tag_t GetSymbol() const { return Output<CURVE>(2); }
    void SetOutputTags(const tag_list& point_csys_symbol) {
        NeedItem<DiedesGenericOutputTag>(4).Set(point_csys_symbol);
    }

    // ---- the master's, when it has one
    JointmarkParms* Master() const { return parms_of<JointmarkParms>(GetMasterFrec()); }
    MarkMethod GetConstructionMethod() const;
    MarkOrientation GetOrientationMethod() const;
    bool GetUIAssociativity() const { return Master() ? Master()->GetAssociativity() : GetOwnUIAssociativity(); }
    tag_t GetPlane() const { return Master() ? Master()->GetReference() : GetOwnPlane(); }
    tag_t GetYdir() const { return Master() ? Master()->GetReference() : GetOwnYdir(); }
    tag_t GetTranslateCsys() const { return Master() ? Master()->GetTranslateCsys() : GetOwnTranslateCsys(); }
    Vector3 GetTranslateValues() const;
    tag_list GetXforms() const; // a mirrored or translated one has its own
    std::vector<SC_collector*> GetCachedCollectors() const;

    // ---- questions
    std::optional<Matrix3> AskUserAxes() const; // fixed ones, which hold whatever the faces say
    Matrix3 AskInputAxes() const;
    void PutInputCsys(const Point3&, const Matrix3&); // a new one, if it has none
    MarkSymbol AskSymbol() const;                     // its definition
    double AskWayAlong(double guide_length) const {
        return GetPercentArcLength() < 0 ? -GetPercentArcLength() : GetPercentArcLength() * guide_length;
    }
    std::vector<tag_list> GetCachedFaces() const; // of every face set, or none when one of them has lost a face
    void LoadConnectedParts() const;
    std::vector<JointmarkElementParms*> AskDerivedMarks() const; // whose reference it is

    const WeldTraits& Traits() const override;
    OwnFaces AskOwnFaces(bool check_run) const override;
    bool IsSpot() const override { return false; }
    int SetKind() const override { return Kind::jointmark; }
    WeldInputs Inputs() const override;
    ConnectedParts AskConnectedParts() const override;
    SpecificChecksums AskSpecificChecksums() override;
    void AddNotes(Surroundings&, std::vector<FREC_diagnostic>&) override; // of its row, if it is the first
    std::string ask_icon() override;
    tag_t AskOwningBody() override { return GetSymbol(); }
    Exps appl_ask_exps(FEATURE_RECORD&) override;
    tag_list AskBodyIds() const override;
    tag_list AskShownObjects() const override;
    tag_list AskProxyObjects(const Filter& = {}) const override; // its point
    tag_t AskPoint() const override { return GetPoint(); }
    FEATURE_RECORD* AskMaster() const override { return GetMasterFrec(); }
    bool IsMirrored() const override { return HasSourceMark(GetConstructionMethod()); } // or translated
    bool IsBroken() override; // it has no reference sheet that follows the panels
    bool IsXformPilo() override;
    bool IsMissingParts() override;
    bool IsRetained() override;
    bool LinksBroken() override { return IsRetained(); }
    PartOccurrences AskPartOccurrences() override { return PartsOfXforms(); }

    // ---- the update
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override { return {}; }
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override;
    void UpdateSuppressed(FEATURE_RECORD& f) override { ReportConnections(f); }
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override {}
    void AssignConnectedPartAttributes(FEATURE_RECORD&);
    Point3 ComputeAdjustedLocation(const Point3&) const; // on the reference sheet, when it is to be projected
    Matrix3 OverrideWithUserCsys(const Matrix3&) const;

    // ---- the finder of connected parts
    int GetConnectionFinderFeatureType(FEATURE_RECORD*) override { return Kind::jointmark; }
    int GetConnectionFinderSaveMethodOperation() override { return 0; }
    Point3 GetConnectionFinderCenterLocation() override;
    Direction GetConnectionFinderWeldDirection() override;
    WeldFrame GetConnectionFinderWeldMatrix() override;
    tag_list UpdateFromConnectedFaceFinder(const FaceSets&, bool reorient) override;
    void AcceptConnectedParts(const FaceSets&); // they are known now, and count as approved

    // ---- copying, moving, deleting
    bool CanBeCopied() override;
    bool CanBeCut() override { return CanBeCopied(); }
    bool CanBeMoved() override;
    int CopyFrecs(FEATURE_RECORD& source, FEATURE_RECORD& target) override;
    void fixup_on_import() override;
    void fixup_xfered_object(FEATURE_PARMS&) override;
    int TransformGeometry(FEATURE_RECORD&, const Matrix4&) override;
    int DeleteLinks(FEATURE_RECORD&, bool unlink, OM::Set& deleting) override;
    int DeleteFeatParmsFMIUniqueData(FEATURE_RECORD&) override;
    int Checker(FEATURE_RECORD& f) override { return CheckXforms(f, m_xforms); }
    std::vector<ParentSelect> GetUIParents(FEATURE_RECORD&) override;

  protected:
    virtual bool HasSymbolCurve() const { return true; }
    virtual std::string WeldTypeText() const { return AskKind(Kind::jointmark).typeText; }
    using AxisTitles = std::array<std::array<const char*, 3>, 3>; // of the attributes for X, Y and Z; null: none
    virtual AxisTitles TitlesOfAxes() const;
    // While parts are missing the object has the retained colour. Answers the colour to give it back afterwards.
    int ShowRetained(tag_t object, int own_colour) const;

  private:
    template <class T> tag_t Output(int i) const { // an altered part may have something else there
        const tag_t t = GetSingleDieDesItems<ItemKind::OutputTag>(4, i);
        return OM::find_as<T>(t) ? t : 0;
    }
    struct Placement;
    bool SharesFacesOfMaster() const;
    PartOccurrences PartsOfXforms() const;
    std::optional<Point3> FixedLocation() const;
    std::optional<Point3> LocationOfReference() const;
    std::optional<Placement> AtExistingPoint(FEATURE_RECORD&, BuildMode) const;
    std::optional<Placement> OnGuide() const;
    std::optional<Placement> AtPointOnSheet() const;
    std::optional<Placement> FromSource(FEATURE_RECORD&);
    std::optional<PointAndFrame> ImageOf(const SourceMark&) const;
    std::optional<Matrix3> AxesFromCachedFaces(FEATURE_RECORD&) const;
    void UpdateLatentFaceBodies();
    void MakeOutputs(const Placement&);
    struct Footing {
        int doubt = 0; // why it does not lie well on its faces; 0: it does
        int holes = 0;
        bool is_on_metal = false; // its hole has moved away below it
    };
    Footing AskFooting() const;
    void ReportConnections(FEATURE_RECORD&);
    void Reorient(const FaceSets&);
    int LinkToSource(const JointmarkElementParms& original);
};

// The element that a reference leads to, also through linked points and curves of other parts.
struct SourceMark {
    JointmarkElementParms* element = nullptr;
    Matrix4 way; // from its part to that of the reference
    explicit operator bool() const { return element; }
};
SourceMark SourceMarkOf(tag_t reference, const JointmarkElementParms* not_this = nullptr);
MarkSymbol GetSymbolFromReference(tag_t reference); // through mirrored marks, that of the first one that is none

int SheetsWelded(tag_t); // as written on the object; 0: it does not say
} // namespace KYR::Weld
