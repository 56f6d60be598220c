// Makes and edits fillet welds: two plates, a size, and where on its path the weld runs.
//
// A commit makes one feature, or one for each segment of an intermittent weld, and groups them in a weld feature set.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/jam/types.h"
#include "host/part/context.h"
#include "weld/base/characteristics/builder.h"
#include "weld/base/feature/identifiers.h"
#include "weld/kinds/fillet/feature.h"

namespace KYR::WeldJA {
class FilletBuilder : public JAX_FEAT_BUILDER {
  public:
    enum class EnumExtendEdges { Manual, Automatic };
    enum class EnumContour { None, Convex, Flush, Concave };
    enum class EnumSkipWeldMethod { NumberLength, NumberSpacing, SpacingLength }; // what is given
    using Parameters = std::array<double, 2>;                                     // u and v

  private:
    OM_BEGIN(FilletBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.FilletBuilder")
    OM_MEMBER(0, EnumExtendEdges, m_extendEdges)
    OM_MEMBER(1, FILLWELD_construction, m_constructionMethod)
    OM_ATTRIBUTE(2, OM::Owned<SC_collector>, FaceSet1, m_faceSet1)
    OM_ATTRIBUTE(3, OM::Owned<SC_collector>, FaceSet2, m_faceSet2)
    OM_MEMBER(4, bool, m_directionVector1) // the weld lies behind the faces; only for plates that are sheets
    OM_MEMBER(5, bool, m_directionVector2)
    OM_MEMBER(6, OM::Owned<SC_section>, m_edgeSet1) // edges that are extended to meet the other plate
    OM_MEMBER(7, OM::Owned<SC_section>, m_edgeSet2)
    OM_MEMBER(8, FILLWELD_extension, m_extensionMethod)
    OM_ATTRIBUTE(9, OM::Owned<EXP_expression>, ExtensionDistance, m_extensionDistance)
    OM_ATTRIBUTE(10, EnumContour, ContourType, m_contourType)
    OM_ATTRIBUTE(11, bool, ThroatThickToggle, m_throatThickToggle) // the first leg holds the throat
    OM_ATTRIBUTE(12, OM::Owned<EXP_expression>, FirstLeg, m_firstLeg)
    OM_ATTRIBUTE(13, OM::Owned<EXP_expression>, SecondLeg, m_secondLeg)
    OM_ATTRIBUTE(14, OM::Owned<EXP_expression>, ContourHeight, m_contourHeight)
    OM_MEMBER(15, OM::Owned<OnPathDimBuilder>, m_startDist)
    OM_MEMBER(16, bool, m_startVector)
    OM_MEMBER(17, OM::Owned<OnPathDimBuilder>, m_endDist)
    OM_ATTRIBUTE(18, bool, EndVector, m_endVector)
    OM_ATTRIBUTE(19, bool, DirectToggle, m_directToggle) // on a closed path the weld runs across the closing point
    OM_ATTRIBUTE(20, bool, ToggleCreateSkipWelds, m_toggleCreateSkipWelds)
    OM_ATTRIBUTE(21, bool, ToggleRecreateDeletedWelds, m_toggleRecreateDeletedWelds)
    OM_ATTRIBUTE(22, EnumSkipWeldMethod, EnumMethod, m_enumMethod)
    OM_ATTRIBUTE(23, OM::Owned<EXP_expression>, NumberOfWelds, m_numberOfWelds)
    OM_ATTRIBUTE(24, OM::Owned<EXP_expression>, SegmentLength, m_segmentLength)
    OM_ATTRIBUTE(25, OM::Owned<EXP_expression>, Spacing, m_spacing)
    OM_ATTRIBUTE(26, FILLWELD_joint, FilletType, m_filletType)
    OM_ATTRIBUTE(27, bool, FieldWeld, m_fieldWeld)
    OM_ATTRIBUTE(28, OM::Owned<CharacteristicsBuilder>, WeldingCharacteristics, m_weldingCharacteristics)
    OM_ATTRIBUTE(29, bool, Associative, m_associative)
    OM_ATTRIBUTE(30, bool, AllowBroken, m_allowBroken)
    OM_ATTRIBUTE(31, bool, AssignWeldPMI, m_assignWeldPMI)
    OM_ATTRIBUTE(32, bool, AddCosmeticEnd, m_addCosmeticEnd)
    OM_MEMBER(33, FILLWELD_FillFaceHoles_e, m_fillFaceHoles)
    OM_MEMBER(34, double, m_faceFillGapDistance)
    OM_MEMBER(35, double, m_distTolerance)
    OM_MEMBER(36, OM::Ref<OM::Object>, m_seedFace1) // where the plate was picked
    OM_MEMBER(37, Point3, m_seedPoint1)
    OM_MEMBER(38, Parameters, m_seedParameter1)
    OM_MEMBER(39, OM::Ref<OM::Object>, m_seedFace2)
    OM_MEMBER(40, Point3, m_seedPoint2)
    OM_MEMBER(41, Parameters, m_seedParameter2)
    OM_MEMBER(42, OM::Ref<FEATURE_RECORD>, m_editingFrec) // the one weld of the set that was picked
    OM_MEMBER(43, bool, m_periodicFlag)                   // the path is closed
    OM_MEMBER(44, double, m_intersectionLength)           // of the path
    OM_MEMBER(45, OM::Owned<OM::Object>, m_sectionTagForPreview)
    OM_MEMBER(46, std::vector<OM::Ref<FEATURE_RECORD>>, m_dumbLinkList) // linked faces that the weld used before
    OM_MEMBER(48, int, m_intersectionErrorCode)                         // why there is no path
    OM_ATTRIBUTE(50, OM::Ref<OM::Object>, Pmi, m_pmi)
    OM_MEMBER(51, FILLWELD_standard, m_weldStandard) // of the edited weld
    OM_MEMBER(52, int, m_segmentCount)               // that the edited weld had, or was meant to have
    OM_MEMBER(58, bool, m_pathIsOld)
    OM_MEMBER(59, bool, m_edgesAreOld) // those that the builder finds itself
    OM_MEMBER(61, OM::Owned<OM::Object>, m_startPathCurve)
    OM_ATTRIBUTE(62, bool, OnlyWhereOpen, m_onlyWhereOpen) // what other fillets fill of the joint stays as it is
    OM_PUBLIC
    int validate_nothrow() override;
    std::string WhatIsWrong(int code) const override;
    int commit_feature(FEATURE_RECORD*& set) override;
    void ConvertFrecToBuilderData(FEATURE_RECORD* set) override;
    void Notify(OM::TaggedObject* changed) override;
    void SetInitializing(bool) override;

    // ---- what decides about the path
    EnumExtendEdges GetExtendEdges() const { return m_extendEdges; }
    FILLWELD_construction GetConstructionMethod() const { return m_constructionMethod; }
    FILLWELD_FillFaceHoles_e GetFillFaceHoles() const { return m_fillFaceHoles; }
    FILLWELD_extension GetExtensionMethod() const { return m_extensionMethod; }
    double GetFaceFillGapDistance() const { return m_faceFillGapDistance; }
    double GetDistTolerance() const { return m_distTolerance; }
    bool GetDirectionVector1() const { return m_directionVector1; }
    bool GetDirectionVector2() const { return m_directionVector2; }
    bool GetStartVector() const { return m_startVector; }
    SC_section* GetEdgeSet1() { return &FreshEdges(0); }
    SC_section* GetEdgeSet2() { return &FreshEdges(1); }
    void SetExtendEdges(EnumExtendEdges v) { ChangeJoint(m_extendEdges, v); }
    void SetConstructionMethod(FILLWELD_construction v) { ChangeJoint(m_constructionMethod, v); }
    void SetFillFaceHoles(FILLWELD_FillFaceHoles_e v) { ChangeJoint(m_fillFaceHoles, v); }
    void SetDirectionVector1(bool v) { ChangeJoint(m_directionVector1, v); }
    void SetDirectionVector2(bool v) { ChangeJoint(m_directionVector2, v); }
    void SetExtensionMethod(FILLWELD_extension v) { ChangePath(m_extensionMethod, v); }
    void SetFaceFillGapDistance(double v) { ChangePath(m_faceFillGapDistance, v); }
    void SetDistTolerance(double v) { ChangePath(m_distTolerance, v); }
    void SetStartVector(bool v) { ChangePath(m_startVector, v); }

    // Distances from either end of the path, which is found when somebody asks for them.
    OnPathDimBuilder* GetStartDist();
    OnPathDimBuilder* GetEndDist();

    // For dialogs: the outline of the weld where the first plate was picked, as a closed curve that goes with the
    // builder. The code tells why there is none; where the legs have no room, the status line does.
    int CreateSectionForPreview();
    tag_t GetSectionTagForPreview() const { return OM_ask_object_tag(m_sectionTagForPreview); }

    // Both plates count as picked there, whichever of their faces was picked before.
    void PickPlace(const Point3&);
    void CommitWhereOpen();
    // What it means that a commit has raised this. No reason: other welds have left nothing of the joint.
    struct Refusal {
        std::string reason{};
        bool is_for_room = false; // also along one side alone
        bool lacks_legs = false;  // that would fit
    };
    static Refusal AskMeaning(int code, const std::string& text);
    std::string AskRefusal(); // after that: the reason with the longest legs that fit. Empty: none do
    // After a commit: the stretches where the picked faces meet and another weld of these legs has room.
    std::vector<Weld::Fillet::Place> AskOtherPlaces();
    // After a refused one: the longest legs that fit. None when the cause is not their size.
    std::vector<double> AskFittingLegs();

    // ---- where the plates were picked
    tag_t GetSeedFace1() const { return ShownSeedFace(0); }
    tag_t GetSeedFace2() const { return ShownSeedFace(1); }
    Point3 GetSeedPoint1() const { return m_seedPoint1; }
    Point3 GetSeedPoint2() const { return m_seedPoint2; }
    const Parameters& GetSeedParameter1() const { return m_seedParameter1; }
    const Parameters& GetSeedParameter2() const { return m_seedParameter2; }
    void CalculateSeedInformationFromPoint1(const Point3& p) { Pick(0, p); }
    void CalculateSeedInformationFromPoint2(const Point3& p) { Pick(1, p); }

  private:
    void set_up(FEATURE_RECORD*) override;
    struct Plate; // the members that there are for each of the two
    static const Plate plates[2];
    SC_collector& Faces(int side) const;
    SC_section& Edges(int side) const;
    SC_section& FreshEdges(int side);

    // ---- record
    using Record = FILLWELD_appl_data_s;
    FILLWELD_standard Standard() const;
    double UsableTolerance() const;   // the site's, where the builder was given none that could be used
    static constexpr auto Settings(); // which the record has, too
    Record ToRecord() const;
    Record FreshRecord(); // with the edges that the builder finds
    void FromRecord(const Record&);
    bool AreFaceNormalsFree() const; // a plate that is a sheet has no outside

    // ---- joint
    void Pick(int side, const Point3&);
    void SetPick(int side, const Weld::Seed&);
    void KeepPick(int side);
    tag_t ShownSeedFace(int side) const; // as the assembly shows it; 0: it is no face of the plate
    void DropForeignEdges(int side);
    void ExtendEdges();
    void TakeCaps(); // of the groove welds beside the picked faces
    template <class T> void ChangePath(T& member, T value) {
        set(member, value);
        set(m_pathIsOld, true);
    }
    template <class T> void ChangeJoint(T& member, T value) {
        ChangePath(member, value);
        set(m_edgesAreOld, true);
    }
    int FindPath();
    bool HasNegativeLimit() const;

    // ---- commit
    using Features = std::vector<FEATURE_RECORD*>;
    struct Order {
        Record record;
        int segments; // 0: the weld is not intermittent
    };
    Order FinalOrder();
    FEATURE_RECORD& Create();
    void TryAhead(); // no more of it than the commit will take over
    void Edit(FEATURE_RECORD& set);
    void Finish(FEATURE_RECORD& set, const Features& welds, const Features& added);
    void WriteOn(FEATURE_RECORD& weld, Weld::Identifiers&) const;
    void Remember(const Record&); // what the next edit starts from
    void TellUnusedLeg() const;
    void TellLeftOut(Record, const std::vector<int>& segments) const;
    double m_secondLegAtFirst = 0; // before the user could change it
};
using FilletBuilderFactory = OM::Factory<FilletBuilder>;
} // namespace KYR::WeldJA

JA_ENUM(KYR::WeldJA::FilletBuilder::EnumExtendEdges, "QVOpen.Weld.FilletBuilder.EnumExtendEdges", "Manual,Automatic")
JA_ENUM(KYR::WeldJA::FilletBuilder::EnumContour, "QVOpen.Weld.FilletBuilder.EnumContour", "None,Convex,Flush,Concave")
JA_ENUM(KYR::WeldJA::FilletBuilder::EnumSkipWeldMethod, "QVOpen.Weld.FilletBuilder.EnumSkipWeldMethod",
        "NumberLength,NumberSpacing,SpacingLength")
JA_ENUM(FILLWELD_construction, "QVOpen.Weld.FilletBuilder.EnumConstructionMethod", "Default,RollAround")
JA_ENUM(FILLWELD_extension, "QVOpen.Weld.FilletBuilder.EnumExtensionMethod", "Automatic,ByValue")
JA_ENUM(FILLWELD_joint, "QVOpen.Weld.FilletBuilder.EnumWeldingType", "T,Lap,Corner")
JA_ENUM(FILLWELD_FillFaceHoles_e, "QVOpen.Weld.FilletBuilder.EnumFillFaceHolesType", "None,Set1,Set2,Both")
