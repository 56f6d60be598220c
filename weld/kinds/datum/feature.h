// A datum: a point and a direction at which a fixture holds a part. A surface rests on faces, a pin stands in a hole or
// slot. A small solid shows it; a datum axis and a datum plane may follow it as its slaves. It stays where it was put.
#pragma once
#include "host/geometry/axis.h"
#include "host/part/xform.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/reconnect/moves_onto_plates.h"
#include "weld/kinds/datum/terms.h"

namespace KYR::Weld {
using DatumBase = WeldFeature<DiedesGenericBCNewParms>;
class DatumParms : public DatumBase, public MovesOntoPlates {
    OM_BEGIN(DatumParms, DatumBase)
    OM_ATTRIBUTE(1002, std::string, CustomTypeName, m_customTypeName)
    OM_MEMBER(1003, std::vector<OM::Ref<XFORM>>, m_xform) // the ways to the further parts that it holds
    OM_ATTRIBUTE(1005, std::string, UserIconName, m_userIconName)
    OM_ATTRIBUTE(1001, DatumType, DatumType, m_datumType)
    OM_ATTRIBUTE(1004, DatumCustomType, CustomType, m_customType)
    OM_PUBLIC
    void InitCreate(); // in the work part

    WELD_ITEM(0, 0, Tag, SC_collector*, RestingFace)
    WELD_ITEM(0, 1, Tag, SC_collector*, BoundaryCurve)
    WELD_ITEM(0, 2, Tag, AXIS*, DirectionAxis)
    WELD_ITEM(0, 3, Tag, tag_t, SectionPlaneNormal)
    WELD_ITEM(1, 0, Integer, bool, Derived)
    WELD_ITEM(1, 1, Integer, bool, ProjectAlongDirection)
    WELD_ITEM(1, 2, Integer, bool, SnapPointToGrid)
    WELD_ITEM(1, 3, Integer, DatumControlMethod, ControlMethod)
    WELD_ITEM(1, 4, Integer, DatumSolidType, SolidType)
    WELD_ITEM(1, 5, Integer, bool, PrincipalAxisX)
    WELD_ITEM(1, 6, Integer, bool, PrincipalAxisY)
    WELD_ITEM(1, 7, Integer, bool, PrincipalAxisZ)
    WELD_ITEM(1, 8, Integer, DatumCreationDirection, CreationDirection)
    WELD_ITEM(1, 9, Integer, bool, CreatePlane)
    WELD_ITEM(1, 10, Integer, bool, CreateDirectionVector)
    WELD_ITEM(1, 11, Integer, bool, CreatePoint)
    WELD_ITEM(2, 0, DoubleLen, double, GridSnapTolerance)
    WELD_ITEM(2, 1, DoubleLen, double, PlaneHeight)
    WELD_ITEM(2, 2, DoubleLen, double, PlaneWidth)
    WELD_ITEM(2, 3, DoubleLen, double, DirectionLength)
    WELD_ITEM(2, 4, DoubleLen, double, CustomRadius)
    WELD_ITEM(2, 5, DoubleLen, double, CustomAboveLength)
    WELD_ITEM(2, 6, DoubleLen, double, CustomTotalLength)
    WELD_ITEM(3, 0, OutputTag, tag_t, OutputPoint)

    static bool IsDatumPin(const FEATURE_RECORD*);
    static bool IsDatumSurface(const FEATURE_RECORD*);
    SC_collector* AskReference() const; // the faces of a surface, the edges of a pin; may be null
    Point3 GetDatumCenter() const;      // the origin when it has no axis

    // ---- its slaves
    static FEATURE_RECORD* AskDatumAxisSlave(const FEATURE_RECORD&); // null: it has none
    static FEATURE_RECORD* AskDatumPlaneSlave(const FEATURE_RECORD&);
    void PlaceSlaves(FEATURE_RECORD&) const; // those that it has
    // Also makes and deletes them as its flags say. Answers the axes and planes that are new.
    tag_list UpdateSlaves(FEATURE_RECORD&) const;

    // ---- the parts that it holds
    tag_list AskXforms() const;
    tag_t AskOwnComponent() const;                     // that its faces or edges lie in; 0: its own part, or it is gone
    tag_list AskAdditionalReferences() const;          // the other components, as far as they are there
    void SetAdditionalReferences(tag_span components); // ways that it has already are used again
    void LoadPartsOfDatum(bool additional_ones) const;
    static bool AskSameComponent(tag_t object, tag_span others); // as the first of them, if that lies in one
    struct Seed {
        Point3 centre{};
        tag_t face = 0; // that a surface rests on, or that surrounds the hole of a pin; as the assembly shows it
    };
    static Seed AskDatumCenterAndSeedFace(const FEATURE_RECORD*);

    // ---- as a weld
    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override;
    ConnectedParts AskConnectedParts() const override;
    bool LinksBroken() override { return AskPartOccurrences().missing; }
    std::vector<bool> GetEdgeConversionMap() const override;
    tag_list GetEdgesFromFaces(tag_span faces) const override; // its own opening, else the one in which it stands
    std::optional<PlaceInOpening> AskPlaceInOpening(tag_t face, const Point3& shown) const override;
    void AddFacts(Facts&) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override;

    // ---- as a feature
    std::string ask_name_prefix() override;
    std::string ask_icon() override;
    BodyResult appl_create_body(ApplData&) override;
    int TransformGeometry(FEATURE_RECORD&, const Matrix4&) override;
    int GetRMChildrenFMIUniqueData(FEATURE_RECORD&, OM::Set&) override;
    int DeleteFeatParmsFMIUniqueData(FEATURE_RECORD&) override;
    void fixup_xfered_object(FEATURE_PARMS& source) override;
    void ApplyFeatureUpdateChecksums(bool) override {} // nobody approves a datum
    void PostUpdateChecksums(bool) override {}
    DesignMetaData Get9KWFeatureSpecificMetaData() override;
    void AskExtractSourcesCascade(tag_list&) override;
    void AskExtractXformsCascade(tag_list&) override;

    // ---- for the finder of connected parts
    bool AreLinksBroken() override { return false; } // it is as good a datum without its parts, and gives no warning
    PartOccurrences AskPartOccurrences() override { return AskComponents(); }
    int GetConnectionFinderFeatureType(FEATURE_RECORD*) override;
    int GetConnectionFinderSaveMethodOperation() override { return 0; }
    Point3 GetConnectionFinderCenterLocation() override { return GetDatumCenter(); }
    Direction GetConnectionFinderWeldDirection() override;
    WeldFrame GetConnectionFinderWeldMatrix() override;
    tag_list UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;
    void MoveOnto(tag_span picked) override;

  private:
    bool IsPin() const { return m_datumType == DatumType::pin; }
    bool IsSurface() const { return m_datumType == DatumType::surface; }
    PartOccurrences AskComponents() const; // its own first
    bool HasLeftItsPart() const;           // or that is missing
    tag_t AskOwnXform() const;
    tag_t ComponentOf(tag_t xform) const;
    void KeepOutputPoint();
};
using DatumParmsFactory = OM::Factory<DatumParms>;

// A section plane whose normal is this near to the datum's direction does not hold its axis.
bool IsNormalAlongAxis(const Vector3& normal, const Vector3& direction);
// The key of the customer default that lists the characteristics of a custom type.
std::string AskCustomKey(DatumType, DatumCustomType, const char* ending);
} // namespace KYR::Weld
