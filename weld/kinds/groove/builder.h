// Makes and edits groove welds: the top faces of two plates, the shape of the groove, and where on its path the weld
// runs.
//
// A commit makes one feature, or one for each segment of an intermittent weld, and groups them in a weld feature set
// with the links that bring their plates into the part.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/jam/types.h"
#include "weld/base/characteristics/builder.h"
#include "weld/kinds/groove/record.h"

namespace KYR::Weld {
class CpdCreation;
namespace Bevels {
struct Opening;
}
}
namespace KYR::WeldJA {
class WeldGrooveBuilder : public JAX_FEAT_BUILDER {
  public:
    enum class Types {
        SquareButt,
        VGroove,
        BevelGroove,
        UGroove,
        JGroove,
        FlaredVGroove,
        FlaredBevelGroove,
        FillinFlaredVGroove,
        FillinFlaredBevelGroove
    };
    enum class Contour { None, Convex, Flush, Concave };
    enum class SkipWeldMethod { NumberLength, NumberSpacing, SpacingLength }; // what is given
    enum class Edge { NotPrepared, Prepared };
    enum class Prepare { None, EntireLength, WeldLimits, Complex };
    enum class Taper { FromEndFace, FromTopFace };
    using Parameters = std::array<double, 2>; // u and v, 0 to 1 over the face
    using Record = GWELD_appl_data_s;
    using Features = std::vector<FEATURE_RECORD*>;

  private:
    using Links = std::vector<OM::Ref<FEATURE_RECORD>>;
    using Objects = std::vector<OM::Ref<OM::Object>>;
    using Flags = std::array<bool, 2>;
    OM_BEGIN(WeldGrooveBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldGrooveBuilder")
    OM_ATTRIBUTE(0, Types, Type, m_type)
    OM_ATTRIBUTE(1, Edge, EdgeType, m_edgeType)
    OM_ATTRIBUTE(2, Prepare, PrepareEdges, m_prepareEdges, Prepare::EntireLength)
    OM_ATTRIBUTE(3, bool, SingleFaceSet, m_singleFaceSet) // one plate that is bent into a groove
    OM_ATTRIBUTE(4, OM::Owned<SC_collector>, FaceSet1, m_faceSet1)
    OM_ATTRIBUTE(5, OM::Owned<SC_collector>, FaceSet2, m_faceSet2)
    OM_ATTRIBUTE(6, bool, DirectionVector1, m_directionVector1) // the top is behind the faces; only for sheets
    OM_ATTRIBUTE(7, bool, DirectionVector2, m_directionVector2)
    OM_ATTRIBUTE(8, OM::Owned<SC_section>, EdgeSet1, m_edgeSet1) // empty: those that lie nearest to each other
    OM_ATTRIBUTE(9, OM::Owned<SC_section>, EdgeSet2, m_edgeSet2)
    OM_ATTRIBUTE(10, Contour, ContourType, m_contourType)
    OM_ATTRIBUTE(11, bool, IsRootOpening, m_isRootOpening) // else the gap that there is
    OM_ATTRIBUTE(12, bool, IsRootPenetration, m_isRootPenetration)
    OM_ATTRIBUTE(13, bool, UseFillin, m_useFillin)
    OM_ATTRIBUTE(14, OM::Owned<EXP_expression>, RootOpening, m_rootOpening)
    OM_ATTRIBUTE(15, OM::Owned<EXP_expression>, RootPenetration, m_rootPenetration)
    OM_ATTRIBUTE(16, OM::Owned<EXP_expression>, ContourHeight, m_contourHeight)
    OM_ATTRIBUTE(17, OM::Owned<EXP_expression>, GrooveAngle, m_grooveAngle)
    OM_ATTRIBUTE(18, OM::Owned<EXP_expression>, GrooveRadius, m_grooveRadius)
    OM_ATTRIBUTE(19, OM::Owned<EXP_expression>, PenetrationDepth, m_penetrationDepth)
    OM_ATTRIBUTE(20, bool, WeldSymmetric, m_weldSymmetric, true) // both walls have the first depth
    OM_ATTRIBUTE(21, OM::Owned<EXP_expression>, SecondPenetrationDepth, m_secondPenetrationDepth)
    OM_ATTRIBUTE(22, OM::Owned<OnPathDimBuilder>, StartDistance, m_startDistance)
    OM_ATTRIBUTE(23, OM::Owned<OnPathDimBuilder>, EndDistance, m_endDistance)
    OM_ATTRIBUTE(24, Taper, TaperMethod, m_taperMethod, Taper::FromTopFace)
    OM_ATTRIBUTE(25, OM::Owned<EXP_expression>, StartAngle, m_startAngle)
    OM_ATTRIBUTE(26, OM::Owned<EXP_expression>, EndAngle, m_endAngle)
    OM_ATTRIBUTE(27, bool, CreateSkipWelds, m_createSkipWelds)
    OM_ATTRIBUTE(28, bool, RecreateDeletedWelds, m_recreateDeletedWelds)
    OM_ATTRIBUTE(29, SkipWeldMethod, Method, m_method)
    OM_ATTRIBUTE(30, OM::Owned<EXP_expression>, NumberOfWelds, m_numberOfWelds)
    OM_ATTRIBUTE(31, OM::Owned<EXP_expression>, SegmentLength, m_segmentLength)
    OM_ATTRIBUTE(32, OM::Owned<EXP_expression>, Spacing, m_spacing)
    OM_ATTRIBUTE(33, OM::Owned<CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_ATTRIBUTE(34, bool, AssignWeldPMI, m_assignWeldPMI)
    OM_ATTRIBUTE(35, double, DistanceTolerance, m_distanceTolerance)
    OM_ATTRIBUTE(36, OM::Ref<OM::Object>, SeedFace1, m_seedFace1) // where the plate was picked
    OM_MEMBER(37, Point3, m_seedPoint1)
    OM_MEMBER(38, Parameters, m_seedParameter1, Parameters{0.5, 0.5})
    OM_ATTRIBUTE(39, Vector3, SeedNormal1, m_seedNormal1)
    OM_ATTRIBUTE(40, OM::Ref<OM::Object>, SeedFace2, m_seedFace2)
    OM_MEMBER(41, Point3, m_seedPoint2)
    OM_MEMBER(42, Parameters, m_seedParameter2, Parameters{0.5, 0.5})
    OM_ATTRIBUTE(43, Vector3, SeedNormal2, m_seedNormal2)
    OM_MEMBER(44, Flags, m_pickedByPoint)                  // which was set later than the parameters
    OM_ATTRIBUTE(67, double, ChamferAngle, m_chamferAngle) // of the higher plate, down to the other; 0: none
    OM_ATTRIBUTE(68, bool, ShareOpening, m_shareOpening)   // the square plate of a single bevel gives way for it, too
    OM_MEMBER(69, OM::Tag, m_joint)                        // the curve whose bevels it fills, as the assembly shows it
    // ---- of the last preview
    OM_ATTRIBUTE(45, bool, PeriodicFlag, m_periodicFlag)
    OM_ATTRIBUTE(46, double, IntersectionLength, m_intersectionLength)
    OM_MEMBER(63, OM::Owned<OM::Object>, m_path)
    OM_ATTRIBUTE(48, OM::Owned<OM::Object>, SectionShape, m_sectionShape)
    OM_ATTRIBUTE(49, OM::Owned<OM::Object>, L1PreviewCurve, m_l1PreviewCurve)
    OM_ATTRIBUTE(50, OM::Owned<OM::Object>, L2PreviewCurve, m_l2PreviewCurve)
    OM_ATTRIBUTE(52, Vector3, PlaneVector, m_planeVector)
    OM_ATTRIBUTE(53, Vector3, TanVector, m_refTanVector)
    OM_ATTRIBUTE(54, Vector3, NormalVector, m_normalVector)
    OM_ATTRIBUTE(55, Point3, L1RefPoint, m_l1RefPoint)
    OM_ATTRIBUTE(56, Point3, L2RefPoint, m_l2RefPoint)
    OM_MEMBER(64, double, m_measuredRootOpening)
    // ---- of the edited weld
    OM_ATTRIBUTE(57, Links, LinkFeat1, m_dumbLinkList1) // that bring each plate into the part
    OM_ATTRIBUTE(58, Links, LinkFeat2, m_dumbLinkList2)
    OM_MEMBER(65, int, m_segmentCount) // that it had, or was meant to have
    OM_MEMBER(66, double, m_followingOpening,
              -1) // the root opening of a weld that takes the gap instead, when there is one
    // ---- what a dialog keeps here, so that undo brings it back; no weld depends on it
    OM_ATTRIBUTE(47, Objects, OverlapCurves, m_overlapCurves)
    OM_ATTRIBUTE(51, int, IntersectionErrorCode, m_intersectionErrorCode)
    OM_ATTRIBUTE(59, Objects, FaceEid1, m_faceEid1)
    OM_ATTRIBUTE(60, Objects, FaceEid2, m_faceEid2)
    OM_ATTRIBUTE(61, Objects, FaceRef1, m_faceRef1)
    OM_ATTRIBUTE(62, Objects, FaceRef2, m_faceRef2)
    OM_PUBLIC
    int validate_nothrow() override;
    int commit_feature(FEATURE_RECORD*& set) override;
    void ConvertFrecToBuilderData(FEATURE_RECORD* set) override;
    bool CanHaveMultipleCommittedObjects() const override { return true; }

    // Takes the faces and sizes of the weld that fills what the bevels of a joint leave open, in one of its openings.
    void FillBevels(tag_t joint_curve, int opening);
    // Why no weld fills them all, also before the plates are cut; empty: one does. Makes the welds, and takes them
    // back.
    static std::string AskMisfit(tag_t joint_curve);
    // Once faces and sizes are set: fills bevels that the plates have, and cuts no second ones. Where they were cut
    // along a joint for another weld than this it answers the curve of that joint, else 0. An edited weld stays as set.
    tag_t FitToBevels();

    // ---- where the plates were picked: by a point, or by a face and its parameters
    Point3 GetSeedPoint1() const { return m_seedPoint1; }
    Point3 GetSeedPoint2() const { return m_seedPoint2; }
    void SetSeedPoint1(const Point3& p) { SetSeedPoint(0, p); }
    void SetSeedPoint2(const Point3& p) { SetSeedPoint(1, p); }
    double GetSeedParameter(int side, int i) const { return (side ? m_seedParameter2 : m_seedParameter1).at(i); }
    void SetSeedParameter(int side, int i, double);

    // ---- for dialogs
    Record CreateApplicationData() const; // what a commit would build from, with the faces as they were picked
    int ManagePath();                     // finds the joint, and hangs both limits on its path
    struct Outline {
        int code = 0;
        tag_t curve = 0; // closed; the caller's
    };
    Outline CreateSectionShape(); // where the last path was narrowest
    bool AreFacesPerpendicular(double angle) const;
    bool AskEdgesPrepared() const; // the plates have bevels already, at least as far apart as the opening
    double AskDeepest() const;     // how deep such a groove may be, up to the depth that it has; 0: none fits
    struct ModelledBevels {
        Types type;
        double angle;
        bool onFirst;                        // only the first plate has one: a bevel groove wants that second
        tag_list behind1 = {}, behind2 = {}; // the other sides of both plates, which may have bevels, too
    };
    ModelledBevels GetModelledBevels() const; // for a groove that fills them; a square one: there are none
    bool IsFlaredShape() const;
    bool FaceNormalsSensitive() const; // a plate that is a sheet has no outside
    tag_t FaceRefOfSeedFace(bool first_set) const;
    tag_list GetFaceSet1Faces() const { return m_faceSet1->AskKyEids(); }
    tag_list GetFaceSet2Faces() const { return m_faceSet2->AskKyEids(); }

    // Links the faces of a new weld ahead of its commit, which then uses those links. The seed face among the copies; 0
    // when the builder edits or nothing had to be linked.
    tag_t CreateLinkedFaces(int side);
    static bool ConvertExtractFace(int side, Record&);    // from linked faces back to their sources; false: it has none
    static void ReplaceCollectorRules(int side, Record&); // by a plain list of the faces that they give now
    static bool AliveFaces(const Record&);

  private:
    void set_up(FEATURE_RECORD*) override;
    void SetSeedPoint(int side, const Point3&);
    FEATURE_RECORD* CuttingWeld() const; // the last of the edited set
    void Fill(const Weld::Bevels::Opening&, tag_t joint_curve);
    bool IsMeantFor(const Weld::Bevels::Opening&) const;

    // ---- record
    GWELD_data_set_s CreateFaceSetData(int side) const;
    bool HasRootOpening() const;
    void CreateSectionData(Record&) const;
    void CreateSkipWeldData(Record&) const;
    void FromRecord(const Record&);
    static constexpr auto Settings(); // which the section in the record has, too
    void SettleValues();

    // ---- commit
    struct Order {
        Record record;
        int segments; // 0: the weld is not intermittent
    };
    bool IsSidePicked() const;
    std::optional<double> PickOpenSide(Record&) const; // of a bar that has a weld on its other one already
    Order FinalOrder();
    FEATURE_RECORD& CreateFeature(Order, Weld::CpdCreation&);
    void EditFeature(FEATURE_RECORD& set);
    void Finish(FEATURE_RECORD& set, const Features& welds, const Features& added);
    void Remember(const Record&); // what the next edit starts from
};
using WeldGrooveBuilderFactory = OM::Factory<WeldGrooveBuilder>;
} // namespace KYR::WeldJA

#define GROOVE_ENUM(E, MEMBERS) JA_ENUM(KYR::WeldJA::WeldGrooveBuilder::E, "QVOpen.Weld.WeldGrooveBuilder." #E, MEMBERS)
GROOVE_ENUM(Types, "SquareButt,VGroove,BevelGroove,UGroove,JGroove,FlaredVGroove,FlaredBevelGroove,FillinFlaredVGroove,"
                   "FillinFlaredBevelGroove")
GROOVE_ENUM(Contour, "None,Convex,Flush,Concave")
GROOVE_ENUM(SkipWeldMethod, "NumberLength,NumberSpacing,SpacingLength")
GROOVE_ENUM(Edge, "NotPrepared,Prepared")
GROOVE_ENUM(Prepare, "None,EntireLength,WeldLimits,Complex")
GROOVE_ENUM(Taper, "FromEndFace,FromTopFace")
#undef GROOVE_ENUM
