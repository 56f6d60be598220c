// Makes and edits datum surfaces and datum pins: what they lie on, where their axis is, and what shows them.
//
// The builder works on an axis and a collector of its own. The datum gets copies at the commit, so an edit that is
// given up leaves it as it was.
#pragma once
#include "weld/base/characteristics/builder.h"
#include "weld/kinds/datum/feature.h"

namespace KYR::WeldJA {
class DatumCustomSizes : public OM::SubObject { // one of the types that the site offers
    OM_BEGIN(DatumCustomSizes, SubObject)
    OM_ATTRIBUTE(0, std::string, Name, m_name)
    OM_ATTRIBUTE(1, Weld::DatumSolidType, SolidType, m_solidType)
    OM_ATTRIBUTE(2, Weld::DatumCreationDirection, CreationDirection, m_creationDirection)
    OM_ATTRIBUTE(3, double, Radius, m_radius)
    OM_ATTRIBUTE(4, double, CylinderAboveHeight, m_cylinderAboveHeight)
    OM_ATTRIBUTE(5, double, CylinderTotalHeight, m_cylinderTotalHeight)
    OM_ATTRIBUTE(6, Weld::DatumCustomType, CustomType, m_customType)
    OM_ATTRIBUTE(7, int, PointMarker, m_pointMarker)
    OM_PUBLIC
    void InitCreate(tag_t part, Weld::DatumType, Weld::DatumCustomType); // from the customer defaults
};

class DatumCommonBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(DatumCommonBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.DatumCommonBuilder")
    OM_MEMBER(0, Weld::DatumType, m_datumType)
    OM_MEMBER(1, std::string, m_customTypeName)
    OM_ATTRIBUTE(2, OM::Owned<SELECT_OBJECT>, DerivedDatum, m_derivedDatum)
    OM_ATTRIBUTE(3, bool, Derived, m_derived)
    OM_ATTRIBUTE(4, OM::Owned<SC_collector>, RestingFace, m_restingFace)     // of a surface
    OM_ATTRIBUTE(5, OM::Owned<SC_collector>, BoundaryCurve, m_boundaryCurve) // of a pin
    OM_MEMBER(6, OM::Ref<AXIS>, m_directionAxis)
    OM_MEMBER(7, bool, m_projectAlongDirection)
    OM_MEMBER(8, bool, m_snapPointToGrid)
    OM_MEMBER(9, Point3, m_coordinates) // of the axis, as last set or found
    OM_ATTRIBUTE(12, OM::Ref<DIRECTION>, SectionPlaneNormal, m_sectionPlaneNormal)
    OM_ATTRIBUTE(13, OM::Owned<SELECT_OBJECT_list>, AdditionalReferences, m_additionalReferences) // components
    OM_ATTRIBUTE(14, Weld::DatumControlMethod, ControlMethod, m_controlMethod)
    OM_ATTRIBUTE(15, bool, PrincipalAxisX, m_principalAxisX) // the directions in which it holds the part
    OM_ATTRIBUTE(16, bool, PrincipalAxisY, m_principalAxisY)
    OM_ATTRIBUTE(17, bool, PrincipalAxisZ, m_principalAxisZ)
    OM_ATTRIBUTE(18, OM::Owned<CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_ATTRIBUTE(19, double, ModelingTolerance, m_modelingTolerance)
    OM_ATTRIBUTE(20, double, GridSnapTolerance, m_gridSnapTolerance) // the spacing of the grid
    OM_ATTRIBUTE(21, double, PlaneHeight, m_planeHeight)
    OM_ATTRIBUTE(22, double, PlaneWidth, m_planeWidth)
    OM_ATTRIBUTE(23, double, DirectionLength, m_directionLength)
    OM_ATTRIBUTE(24, Weld::DatumSolidType, SolidType, m_solidType)
    OM_ATTRIBUTE(25, Weld::DatumCreationDirection, CreationDirection, m_creationDirection)
    OM_ATTRIBUTE(26, double, CustomRadius, m_customRadius)
    OM_ATTRIBUTE(27, double, CustomAboveLength, m_customAboveLength)
    OM_ATTRIBUTE(28, double, CustomTotalLength, m_customTotalLength)
    OM_ATTRIBUTE(29, bool, CreatePlane, m_createPlane)
    OM_ATTRIBUTE(30, bool, CreateDirectionVector, m_createDirectionVector)
    OM_ATTRIBUTE(31, bool, CreatePoint, m_createPoint)
    OM_ATTRIBUTE(32, std::vector<OM::Owned<DatumCustomSizes>>, CustomItems, m_customItems)
    OM_ATTRIBUTE(33, Weld::DatumCustomType, CustomType, m_customType)
    OM_MEMBER(34, bool, m_autoId, true)
    OM_ATTRIBUTE(35, int, PointMarker, m_pointMarker)
    OM_PUBLIC
    void InitCreate(PART_part*, FEATURE_RECORD* datum, Weld::DatumType); // null: a new datum
    int validate_nothrow() override;
    std::string WhatIsWrong(int code) const override;
    int commit_feature(FEATURE_RECORD*&) override;
    void ConvertFrecToBuilderData(FEATURE_RECORD*) override;

    Weld::DatumType GetDatumType() const { return m_datumType; }
    bool GetAutoId() const { return m_autoId; }
    void SetAutoId(bool); // false: the caller names the datum

    // ---- the types that the site offers; choosing one brings its sizes and characteristics
    std::vector<std::string> GetCustomNames() const;
    int GetNumberCustomItems() const;
    DatumCustomSizes* GetCustomItems(int index) const; // beyond the list both raise 201,
    void SetCustomItems(int index, DatumCustomSizes*); // but one may be put at its end
    const std::string& GetCustomTypeName() const { return m_customTypeName; }
    void SetCustomTypeName(std::string);
    void UpdateCustomData(int index);
    void UpdateCustomData(Weld::DatumCustomType);
    void UpdateCustomData(); // by the name, whatever its case

    // ---- the axis; without one nothing happens
    tag_t GetDirectionAxis() const { return OM_ask_object_tag(m_directionAxis); }
    void SetDirectionAxis(tag_t); // ignores what is no axis of a point and a direction
    bool CheckIfAxisIsValid() const;
    void UpdateAxisPoint(const Point3&);
    void UpdateAxisVector(const Vector3&);
    void UpdateControlDirection(const Vector3&);
    // Each of these snaps the point to the grid and lays it on the faces, as far as the flags ask for that.
    bool GetProjectAlongDirection() const { return m_projectAlongDirection; }
    bool GetSnapPointToGrid() const { return m_snapPointToGrid; }
    void SetProjectAlongDirection(bool);
    void SetSnapPointToGrid(bool);
    Point3 ComputeAdjustedLocation(const Point3&, const Vector3& direction) const;
    int AdjustAxisLocation(); // 3630158: a leaning axis cannot snap
    int UpdateAxisData();     // the same, and the directions in which it holds

    // ---- from the datum that is picked as the derived one
    void UpdateWithDerivedDatum() { TakeFromDerivedDatum(0); }
    void MirrorDerivedDatum(tag_t plane) { TakeFromDerivedDatum(plane); }

  protected:
    void TakeFromDerivedDatum(tag_t mirror_plane); // an image has faces and parts of its own, and is not derived

  private:
    void set_up(FEATURE_RECORD*) override;
    bool IsPin() const { return m_datumType == Weld::DatumType::pin; }
    SC_collector& Picked() const { return *(IsPin() ? m_boundaryCurve : m_restingFace); }
    int AskCharxType() const;
    void InitializeCustomSizes();
    const char* AskMissingSize() const; // null: none

    FEATURE_RECORD* AskDerivedFeature() const;
    void TakeSettings(const Weld::DatumParms&, double scale);

    struct Space; // from the builder's part to that of the datum
    void StoreSettings(Weld::DatumParms&, const Space&) const;
    void StoreInputs(Weld::DatumParms&, const Space&) const;
    void Show(FEATURE_RECORD&, bool point_is_new) const;
    void AssignDatumAttributes(FEATURE_RECORD&) const;
    void AssignControlAttributes(tag_t feature) const;
};

// The settings that a datum stores as its builder has them, and those that are lengths: S(name, member).
#define DATUM_SETTINGS(S)                                                                                              \
    S(CustomTypeName, m_customTypeName)                                                                                \
    S(CustomType, m_customType)                                                                                        \
    S(ProjectAlongDirection, m_projectAlongDirection)                                                                  \
    S(SnapPointToGrid, m_snapPointToGrid)                                                                              \
    S(ControlMethod, m_controlMethod)                                                                                  \
    S(SolidType, m_solidType)                                                                                          \
    S(PrincipalAxisX, m_principalAxisX)                                                                                \
    S(PrincipalAxisY, m_principalAxisY)                                                                                \
    S(PrincipalAxisZ, m_principalAxisZ)                                                                                \
    S(CreationDirection, m_creationDirection)                                                                          \
    S(CreatePlane, m_createPlane)                                                                                      \
    S(CreateDirectionVector, m_createDirectionVector)                                                                  \
    S(CreatePoint, m_createPoint)
#define DATUM_LENGTHS(S)                                                                                               \
    S(GridSnapTolerance, m_gridSnapTolerance)                                                                          \
    S(PlaneHeight, m_planeHeight)                                                                                      \
    S(PlaneWidth, m_planeWidth)                                                                                        \
    S(DirectionLength, m_directionLength)                                                                              \
    S(CustomRadius, m_customRadius)                                                                                    \
    S(CustomAboveLength, m_customAboveLength)                                                                          \
    S(CustomTotalLength, m_customTotalLength)

class DatumSurfaceBuilder : public DatumCommonBuilder {
    OM_BEGIN(DatumSurfaceBuilder, DatumCommonBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.DatumSurfaceBuilder")
    OM_ATTRIBUTE(0, Weld::DatumSurfaceType, Type, m_type)
    OM_ATTRIBUTE(1, OM::Ref<OM::Object>, MirrorPlane, m_mirrorPlane)
    OM_PUBLIC
    void InitCreate(PART_part* part, FEATURE_RECORD* datum) {
        DatumCommonBuilder::InitCreate(part, datum, Weld::DatumType::surface);
    }
    void InitializeAxis(const Point3& near); // along the principal direction that leads most nearly into the faces
    void MoveMinimumDistance();              // onto the faces
    bool IsAxisOriginOnFace() const;
    void UpdateWithReferenceDatum();

    double GetXCoordinate() const { return m_coordinates.x; }
    double GetYCoordinate() const { return m_coordinates.y; }
    double GetZCoordinate() const { return m_coordinates.z; }
    void SetXCoordinate(double v) { MoveTo({v, m_coordinates.y, m_coordinates.z}); }
    void SetYCoordinate(double v) { MoveTo({m_coordinates.x, v, m_coordinates.z}); }
    void SetZCoordinate(double v) { MoveTo({m_coordinates.x, m_coordinates.y, v}); }

  private:
    void MoveTo(const Point3&);
};

class DatumPinBuilder : public DatumCommonBuilder {
    OM_BEGIN(DatumPinBuilder, DatumCommonBuilder)
    OM_JOURNAL_CLASS("QVOpen.Weld.DatumPinBuilder")
    OM_PUBLIC
    void InitCreate(PART_part* part, FEATURE_RECORD* datum) {
        DatumCommonBuilder::InitCreate(part, datum, Weld::DatumType::pin);
    }
    // Into the middle of the opening. 3630156: it has no plane, and nothing was moved; 3630155: it was moved, but the
    // opening is neither a hole nor a slot.
    int InitializeCenterPoint(bool turn_axis);
    int MoveToCenter() { return InitializeCenterPoint(false); }
    void LeaveFreeAlongSlot(); // where one is picked, it holds only across that
};
using DatumSurfaceBuilderFactory = OM::Factory<DatumSurfaceBuilder>;
using DatumPinBuilderFactory = OM::Factory<DatumPinBuilder>;
} // namespace KYR::WeldJA
