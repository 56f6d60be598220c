// The command that makes and edits jointmarks. A script gives it face sets and has the reference sheet made, gives it
// guides, points or marks to mirror, has the locations laid out, changes single ones, and commits.
//
// It works on copies: the features that it edits stay as they are until the commit, and a sheet that it made itself
// goes when it is given up.
#pragma once
#include "weld/base/characteristics/builder.h"
#include "weld/kinds/mark/points_builder.h"

namespace KYR::WeldJA {
enum class ReuseMethod { same_connecting_parts, any_connecting_parts };
enum class ConnectedPanelTypes { two, three, four };
constexpr ConnectedPanelTypes PanelTypeFor(int sheets) {
    return sheets == 3 || sheets == 4 ? ConnectedPanelTypes(sheets - 2) : ConnectedPanelTypes::two;
}
enum class ReferenceSheetTypes { overlap, top };

class JointmarkStatusCode : public OM::SubObject { // something that the user should know, though the command goes on
    OM_BEGIN(JointmarkStatusCode, SubObject)
    OM_ATTRIBUTE(0, std::string, StatusMessage, m_statusMessage) // empty: the text of the code
    OM_ATTRIBUTE(1, int, StatusCode, m_statusCode)
    OM_PUBLIC
};

class JointmarkFaceSetsBuilder : public JAX_BUILDER { // the faces of one panel
    OM_BEGIN(JointmarkFaceSetsBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.JointmarkFaceSetsBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SC_collector>, FaceSelect, m_faceSelect)
    OM_PUBLIC
    void InitCreate(PART_part*);
    tag_list GetFacesToExclude() const;                       // those picked, and the sources of linked ones
    std::optional<tag_t> GetProtoPartOfSelectedFaces() const; // nothing: they lie in several; 0: none is picked
};

class JointmarkBuilder : public JAX_FEAT_BUILDER {
    using Selection = OM::Owned<SELECT_OBJECT_list>;
    using List = OM::Owned<UICOMPJA_list>;
    using Expression = OM::Owned<EXP_expression>;
    OM_BEGIN(JointmarkBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.JointmarkBuilder")
    OM_ATTRIBUTE(2, OM::Owned<CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_ATTRIBUTE(3, Weld::MarkMethod, ConstructionMethod, m_constructionMethod)
    OM_ATTRIBUTE(4, ReuseMethod, ReuseFeaturesMethod, m_reuseFeaturesMethod)
    OM_ATTRIBUTE(5, bool, Associativity, m_associativity)
    OM_ATTRIBUTE(6, Selection, SelectMirrorObject, m_selectMirrorObject)
    OM_ATTRIBUTE(7, OM::Tag, Plane, m_plane)
    OM_ATTRIBUTE(8, Selection, SelectTranslateObject, m_selectTranslateObject)
    OM_ATTRIBUTE(9, OM::Tag, TranslateCsys, m_translateCsys)
    OM_ATTRIBUTE(10, Expression, TranslateX, m_translateX)
    OM_ATTRIBUTE(11, Expression, TranslateY, m_translateY)
    OM_ATTRIBUTE(12, Expression, TranslateZ, m_translateZ)
    OM_ATTRIBUTE(13, Weld::ConnectPartType, ConnectPartType, m_connectPartType)
    OM_ATTRIBUTE(14, ReferenceSheetTypes, ReferenceSheetType, m_referenceSheetType)
    OM_ATTRIBUTE(15, List, FaceSetsList, m_faceSetsList)
    OM_ATTRIBUTE(16, List, GuideCurvesList, m_guideCurvesList)
    OM_ATTRIBUTE(17, Selection, SelectPointsObject, m_selectPointsObject)
    OM_ATTRIBUTE(18, OM::Tag, Vector, m_vector) // the Y direction of marks at points
    OM_ATTRIBUTE(19, ConnectedPanelTypes, ConnectedPanelType, m_connectedPanelType)
    OM_ATTRIBUTE(20, Weld::MarkProjection, ProjectionDirectionOption, m_projectionDirectionOption)
    OM_ATTRIBUTE(21, std::string, ReuseSymbol, m_reuseSymbol) // the file of an imported symbol
    OM_ATTRIBUTE(22, Selection, SelectPreviewObjects, m_selectPreviewObjects)
    OM_MEMBER(23, Weld::MarkOrientation, m_orientationMethod)
    OM_MEMBER(24, OM::Tag, m_fixedCsys)
    OM_ATTRIBUTE(25, Selection, ReuseFeatures, m_reuseFeatures)
    OM_ATTRIBUTE(26, List, PointList, m_pointList)
    OM_ATTRIBUTE(27, double, DistanceTolerance, m_distanceTolerance)
    OM_ATTRIBUTE(28, bool, ShowWorkCsys, m_showWorkCsys, true)
    OM_ATTRIBUTE(29, int, AlgorithmVersion, m_algorithmVersion, 4)
    OM_ATTRIBUTE(30, OM::Ref<FEATURE_RECORD>, SheetFrec, m_sheetFrec) // its own, or that of the master
    OM_ATTRIBUTE(31, OM::Ref<FEATURE_RECORD>, MasterFrec, m_masterFrec)
    OM_ATTRIBUTE(32, int, RefSheetIndex, m_refSheetIndex) // from here to 37: kept for a dialog
    OM_ATTRIBUTE(33, bool, ItemSelected, m_itemSelected)
    OM_ATTRIBUTE(34, bool, ItemForRotation, m_itemForRotation)
    OM_ATTRIBUTE(35, bool, ItemForFlip, m_itemForFlip)
    OM_ATTRIBUTE(36, bool, ItemForPoint, m_itemForPoint)
    OM_ATTRIBUTE(37, OM::Tag, CurrentFixedCsys, m_currentFixedCsys)
    OM_MEMBER(38, OM::Owned<CURVE>, m_symbol)
    OM_ATTRIBUTE(39, std::string, SymbolName, m_symbolName)
    OM_ATTRIBUTE(40, bool, BypassValidate, m_bypassValidate)
    OM_ATTRIBUTE(41, bool, DisplayCsys, m_displayCsys)
    OM_ATTRIBUTE(42, bool, ShowThruState, m_showThruState)
    OM_ATTRIBUTE(43, bool, AllowExistingPointsMethod, m_allowExistingPointsMethod)
    OM_MEMBER(44, std::vector<OM::Tag>, m_hidden) // objects of the part that are hidden while the command runs,
    OM_MEMBER(45, std::vector<OM::Tag>, m_shown)  // and those that are shown
    OM_ATTRIBUTE(47, bool, CreateSingleFeatures, m_createSingleFeatures)
    OM_ATTRIBUTE(48, bool, NotifyIfParentPointMoved, m_notifyIfParentPointMoved)
    OM_ATTRIBUTE(49, bool, YDirectionOptional, m_yDirectionOptional)
    OM_ATTRIBUTE(50, bool, EditingGuideMode, m_editingGuideMode) // a mark from a guide that has no master is edited
    OM_MEMBER(51, std::vector<OM::Owned<JointmarkStatusCode>>, m_statusCodes)
    OM_ATTRIBUTE(52, Weld::MarkProjection, PrincipalAxis, m_principalAxis)
    OM_MEMBER(54, OM::Tag, m_refSet) // the reference set that holds the sheet while the command runs
    OM_ATTRIBUTE(55, bool, InitializedFromReuseFeatures, m_initializedFromReuseFeatures)
    OM_PUBLIC
    using Features = std::vector<FEATURE_RECORD*>;

    Weld::MarkOrientation GetOrientationMethod() const { return m_orientationMethod; }
    void SetOrientationMethod(Weld::MarkOrientation); // the locations get the axes of the normal, or of the fixed csys
    const OM::Tag& GetFixedCsys() const { return m_fixedCsys; }
    void SetFixedCsys(OM::Tag);
    tag_t GetSymbol() const { return OM_ask_object_tag(m_symbol); }
    void SetSymbol(tag_t curve); // takes a hidden copy
    std::array<EXP_expression*, 3> Translation() const { return {m_translateX, m_translateY, m_translateZ}; }
    tag_list GetSelectedReferences() const; // the points and features among what is selected

    // ---- sub-builders; a new one counts once it is in its list
    JointmarkFaceSetsBuilder* NewFaceSets();
    JointmarkGuideBuilder* NewGuide();
    JointmarkPointsBuilder* NewPoints();
    std::vector<JointmarkFaceSetsBuilder*> FaceSets() const;
    std::vector<JointmarkGuideBuilder*> Guides() const;
    std::vector<JointmarkPointsBuilder*> Locations() const;

    // ---- messages
    void StoreStatusCode(int code, std::string_view message = {}); // each once
    std::vector<std::pair<std::string, int>> GetStatusCodes() const;
    std::vector<std::string> GetCreateReferenceDataMessages() const;
    void DeleteStatusCodes();

    // ---- the reference sheet
    Weld::SheetNewParms* Sheet() const { return parms_of<Weld::SheetNewParms>(m_sheetFrec); }
    int UpdateReferenceSheet(bool faces_modified); // after a code everything is as before
    int RediscoverFaces(bool use_cached_faces);    // of the marks that are edited or reused
    int CreateReferenceData();                     // both, and the guide, for marks that have no sheet
    void DeleteSheetFrec();                        // that of a master stays
    void MoveReferenceSheet();                     // that of the master is shown while the command runs
    void HighlightSheet(bool);
    bool IsReferenceSheetAvailable() const;
    tag_list GetSheetEdges() const { return Sheet() ? Sheet()->GetSheetEdges() : tag_list{}; }
    Weld::Panels AskConnectedFaces() const;
    tag_list GetFacesToExclude() const;
    bool IsEntityOnReferenceSheet(tag_t) const;

    // ---- guides
    void AddMiddleGuides(); // one along each body of the sheet; they begin where the first edge of the first face does
    bool IsEntityInOtherGuide(tag_t, const JointmarkGuideBuilder*) const;
    // A section of new curves, which the caller deletes; 0: there is no such curve on the sheet.
    tag_t CreateTemporaryGuideCurve(Weld::GuideLocation, SC_section* first, SC_section* second, double offset);
    struct PlaceOnGuide {
        tag_t curve = 0;
        std::optional<double> fraction{}; // of the whole guide; nothing: the point does not lie on it
    };
    PlaceOnGuide GetGuideCurveFromJointmarkFeature(const FEATURE_RECORD* master, const Point3&) const;

    // ---- locations
    void AppendPoints(bool without_symbols, tag_t symbol);
    void UpdateFeatures(); // the locations follow their guides, points or sources
    void UpdatePoint();
    bool IsUpdateAllowable() const;
    void FlipSelectedPointDirections(const JointmarkPointsBuilder* except);
    // Where a point of this command comes to lie; nothing when it is to be projected and misses the sheet.
    std::optional<Point3> ComputeAdjustedLocation(const Point3&);
    Weld::MarkProjection ProjectionInForce() const;
    std::optional<Location> LocationFrom(tag_t reference) const; // a point, or a mark to mirror or translate
    std::optional<Location> OnSheet(const Point3&, tag_t point) const;

    // ---- symbols
    tag_t CreateSymbolCurve(const std::string& path, const std::string& name); // 0: no symbol, and the old one stays
    std::string GetSymbolNameForMirror(tag_t object) const;
    void HideSymbolPointDisplayDuringEdit(bool points, bool symbols);

    // ---- marks that are laid anew
    Features GetReuseFrecs() const;
    struct ReuseDefaults {
        Weld::MarkMethod method;
        bool associativity, notify_if_parent_point_moved;
        Weld::ConnectPartType connect_part;
        ReferenceSheetTypes sheet_type;
    };
    std::optional<ReuseDefaults> AskReuseMainDefaults() const;
    bool CanInitializeFromReuseFeatures() const;
    struct Reused {
        bool face_sets = false, guides = false, points = false;
    };
    Reused FromReuseFeatures();
    void MapFeaturesToPoints();
    Features Matched(std::span<const Point3> places, const Features& old) const; // for each place; null: none
    bool IsAllowableAsMappingFeature(FEATURE_RECORD*) const;
    int CheckMappingFeatures() const;

    // ---- the commit
    int validate_nothrow() override;
    int CheckSections(bool allow_missing) const;
    int commit_feature(FEATURE_RECORD*&) override;
    std::vector<tag_t> GetCommittedObjects() override; // each master before its first element
    bool CanHaveMultipleCommittedObjects() const override { return true; }

    // ---- what a point mark has in another way
    virtual Weld::JointmarkElementParms* NewElementParms() const;
    virtual void DescribeElement(Weld::JointmarkElementParms&, const JointmarkPointsBuilder&) const {}
    virtual tag_t CharacteristicsSource(const Location&) const; // 0: those of the builder
    virtual int KindOfMarks() const { return Weld::Kind::jointmark; }

  protected:
    void set_up(FEATURE_RECORD* master_or_element) override;
    virtual bool IsOwnKind(const FEATURE_RECORD&) const;
    virtual JointmarkPointsBuilder* CreatePointBuilderWrapper();
    virtual Weld::JointmarkParms* NewMasterParms() const;
    virtual void DescribeMaster(Weld::JointmarkParms&, const JointmarkPointsBuilder& /*first*/) const {}
    virtual bool ShareMaster(const JointmarkPointsBuilder&, const JointmarkPointsBuilder&) const { return true; }
    virtual bool FitsAsMappingFeature(const FEATURE_RECORD& f) const { return IsOwnKind(f); }
    virtual int CharacteristicsTypeOf(const FEATURE_RECORD* element) const;                     // null: of new ones
    virtual std::optional<int> DesignKindOf(const JointmarkPointsBuilder&) const { return {}; } // in a workset
    virtual Weld::MarkLooks UsualLooks(const FEATURE_RECORD& element) const;
    virtual void SortFeaturesByType(tag_list&) const {}
    virtual bool IsGuideCurveReferenceAllowed() const { return true; }
    virtual bool AllowsFixedAxes() const { return false; }
    virtual int CheckMirrorTranslateData() const;
    tag_list Sources() const; // what is selected for mirroring or translating

    std::string WhatIsWrong(int code) const override;
    bool validates_at_commit() const override { return false; } // it does so once the characteristics are in place
    void give_back() override;

  private:
    class Committing;
    Weld::JointmarkParms* Master() const { return parms_of<Weld::JointmarkParms>(m_masterFrec); }
    FEATURE_RECORD* EditedElement() const;
    Features EditedMarks() const;       // that one, or all of the master
    std::string NameLostPlates() const; // "" when they are all there
    SELECT_OBJECT_list& SelectionOfMethod() const;
    int CheckYDirection() const;
    int CheckLocations() const;
    void FindMissingSheet();
    bool HasOtherPlates() const;

    void FromParms(const Weld::JointmarkParms&);
    void FromElementOnly(FEATURE_RECORD&);
    void FromElements(const Features&);
    void TakeTranslation(const DIEDES_GENERIC_exp_len*);

    Weld::SheetRequest AskedSheet() const;
    bool OwnsSheet() const { return m_sheetFrec && !m_sheetFrec->IsAttached(); }
    void MakeSheet();
    void CarryGuidesToSheet();
    void GuideFromElement();
    std::optional<Weld::Panels> PanelsUnder(const Features& marks);
    int SetPanels(const Weld::Panels&);
    void ShowInReferenceSet();
    void RestoreDisplay();

    std::vector<Location> LocationsFromSelection() const;
    std::vector<Location> AtExistingPoints(tag_span points) const;
    std::optional<Location> ImageOf(tag_t source) const;
    void InheritFromOldMarks(std::vector<Location>&, bool take_reused) const;
    void AddLocations(const std::vector<Location>&, tag_t symbol);
    void ComputePrincipalAxis(const Point3&);
    void InheritPanels(const Features&, Reused&);
};
using JointmarkBuilderFactory = OM::Factory<JointmarkBuilder>;
} // namespace KYR::WeldJA
