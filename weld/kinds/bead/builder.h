// Makes and edits adhesive beads: two sets of faces, a list of paths and a list of sizes.
//
// A commit makes one feature and puts it into a weld feature set of its own.
#pragma once
#include "weld/base/characteristics/builder.h"
#include "weld/kinds/bead/data.h"

namespace KYR::WeldJA {
namespace Bead = Weld::Bead;
class BeadPathBuilder;
class BeadSizeBuilder;

class BeadBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(BeadBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldBeadBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SC_collector>, SelectTopParts, m_selectTopParts)
    OM_ATTRIBUTE(1, Bead::Location, BeadLocation, m_beadLocation)
    OM_ATTRIBUTE(2, Bead::FaceInference, FaceInferMethod, m_faceInferMethod, Bead::FaceInference::None)
    OM_ATTRIBUTE(3, Bead::Output, OutputType, m_outputType)
    OM_ATTRIBUTE(4, bool, ExtendToBoundary, m_extendToBoundary)
    OM_ATTRIBUTE(5, bool, TransformSketchToBeadCenterline, m_transformSketchToBeadCenterline)
    OM_ATTRIBUTE(6, OM::Owned<SC_collector>, SelectBottomParts, m_selectBottomParts)
    OM_ATTRIBUTE(7, OM::Owned<UICOMPJA_list>, PathList, m_pathList)
    OM_ATTRIBUTE(8, OM::Owned<UICOMPJA_list>, SizeList, m_sizeList)
    OM_ATTRIBUTE(9, OM::Owned<CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_ATTRIBUTE(10, double, DistanceTolerance, m_distanceTolerance)
    OM_ATTRIBUTE(11, Bead::Shape, Type, m_type)
    OM_MEMBER(13, OM::Owned<OM::Object>, m_previewTag)
    OM_ATTRIBUTE(17, int, PathReturnCode, m_pathReturnCode) // 3630197 once a path was left out for its limits
    OM_ATTRIBUTE(18, double, TangentAngle, m_tangentAngle, 45.0)
    OM_MEMBER(19, OM::Tag, m_subsetPartTag)
    OM_MEMBER(21, OM::Tag, m_designFeatureTag) // that waits for the bead
    OM_PUBLIC
    // Null: a new bead. In a collaborative design the work part must have been made for one, else 720261.
    void InitCreate(PART_part*, FEATURE_RECORD* bead);
    int validate_nothrow() override;
    int commit_feature(FEATURE_RECORD*& bead) override;
    void ConvertFrecToBuilderData(FEATURE_RECORD* bead) override;

    BeadPathBuilder* NewPath(); // neither is in its list yet
    BeadSizeBuilder* NewSize();
    tag_t CreatePreviewPath(); // lays every path anew and raises what goes wrong with one; 0: nothing is left of them
    tag_t GetPreviewPath() const { return OM_ask_object_tag(m_previewTag); }

    Bead::Record ToRecord() const;
    std::vector<FEATURE_RECORD*> GetSketchFeatures() const;
    bool IsEntityInSketches(tag_t) const;
    static void LoadPartsFromCollector(SC_collector*);

    // An empty design feature in the subset that is the work part; its part becomes the work part. Answers 720261 when
    // the work part is no subset. Nothing happens outside a collaborative design.
    static int CreateBeadDesignFeature();

  protected:
    void set_up(FEATURE_RECORD*) override;
    std::function<void()> KeepResults() override;

  private:
    friend BeadPathBuilder; // their inputs are made and lent by this one, which knows what a feature has taken
    friend BeadSizeBuilder;
    OnPathDimBuilder* NewPlace(const Bead::Place&, bool from_end);
    static Bead::Place PlaceOf(const OnPathDimBuilder& p) { return {p.GetExpression(), p.AskPoint()}; }

    static constexpr auto Settings(); // which the record has, too
    void FindDesignFeature();
    FEATURE_RECORD& Create();
    void Edit(FEATURE_RECORD& bead);
    void AssignBeadAttributes(FEATURE_RECORD& bead);
};
using BeadBuilderFactory = OM::Factory<BeadBuilder>;

class BeadPathBuilder : public JAX_BUILDER {
    OM_BEGIN(BeadPathBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldBeadPathBuilder")
    OM_ATTRIBUTE(0, OM::Ref<SC_section>, PathSection, m_pathSection)
    OM_ATTRIBUTE(1, OM::Ref<OnPathDimBuilder>, StartPath, m_startPath)
    OM_ATTRIBUTE(2, OM::Ref<OnPathDimBuilder>, EndPath, m_endPath)
    OM_ATTRIBUTE(3, bool, CreateEndToStart, m_createEndToStart)
    OM_ATTRIBUTE(4, Bead::OffsetMethod, OffsetMethod, m_offsetMethod)
    OM_ATTRIBUTE(5, OM::Ref<EXP_expression>, OffsetInFace, m_offsetInFace)
    OM_ATTRIBUTE(6, bool, ReverseOffsetDirection, m_reverseOffsetDirection)
    OM_ATTRIBUTE(7, OM::Ref<EXP_expression>, OffsetAlongNormal, m_offsetAlongNormal)
    OM_MEMBER(11, OM::Owned<OM::Object>, m_sweepPathTag)
    OM_MEMBER(13, OM::Ref<BeadBuilder>, m_parentBuilder)
    OM_PUBLIC
    void InitCreate(BeadBuilder& parent, const Bead::Path& stored = {});
    Bead::Path ToRecord() const;

    // Lays the path on its faces. Where it misses them there is no curve, and the code is 0.
    struct Updated {
        int code = 0;
        Bead::Evaluation evaluation{};
    };
    Updated UpdatePath();
    tag_t GetSweepPath() const { return OM_ask_object_tag(m_sweepPathTag); }
    void SetSweepPath(Weld::ScratchCurve); // the limits count along it
    std::vector<Point3> ComputeCenterline(tag_t curve) const;

  private:
    static constexpr auto Settings();
};

class BeadSizeBuilder : public JAX_BUILDER {
    OM_BEGIN(BeadSizeBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldBeadSizeBuilder")
    OM_ATTRIBUTE(0, Bead::Preset, SizeString, m_sizeString) // only tells; the values below count
    OM_ATTRIBUTE(1, Bead::TriangleMethod, TriangleMethod, m_triangleMethod)
    OM_ATTRIBUTE(2, Bead::TriangleType, TriangleType, m_triangleType)
    OM_ATTRIBUTE(3, OM::Ref<SC_section>, CustomSection, m_customSection)
    OM_ATTRIBUTE(4, OM::Ref<OnPathDimBuilder>, PathLocation, m_pathLocation)
    OM_ATTRIBUTE(5, double, SemiMinor, m_semiMinor)
    OM_ATTRIBUTE(6, double, SemiMajor, m_semiMajor)
    OM_ATTRIBUTE(7, double, TubeDiameter, m_tubeDiameter)
    OM_ATTRIBUTE(8, double, RectangleBase, m_rectangleBase)
    OM_ATTRIBUTE(9, double, RectangleHeight, m_rectangleHeight)
    OM_ATTRIBUTE(10, double, TriangleBase, m_triangleBase)
    OM_ATTRIBUTE(11, double, TriangleHeight, m_triangleHeight)
    OM_ATTRIBUTE(12, double, ThroatThickness, m_throatThickness)
    OM_PUBLIC
    void InitCreate(BeadBuilder& parent, const Bead::Size&);
    Bead::Size ToRecord() const;

  private:
    static constexpr auto Settings();
};
} // namespace KYR::WeldJA
