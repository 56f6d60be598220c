// What a pattern builder has found before it makes features: the places where planes cross the path, and their points.
#pragma once
#include "weld/kinds/datum/pattern/section.h"

namespace KYR::WeldJA {
class MeasurementPatternPoint : public OM::SubObject {
    OM_BEGIN(MeasurementPatternPoint, SubObject)
    OM_ATTRIBUTE(0, int, MeasurementType, m_measurementType) // as the automation numbers the kinds of sets
    OM_ATTRIBUTE(1, Point3, ReferencePoint, m_referencePoint)
    OM_ATTRIBUTE(2, Vector3, VectorX, m_vectorX)
    OM_ATTRIBUTE(3, Vector3, VectorZ, m_vectorZ)
    OM_PUBLIC
    void InitCreate(tag_t part, const Weld::MeasuredPoint&);
};

class MeasurementPatternLocation : public OM::SubObject {
    OM_BEGIN(MeasurementPatternLocation, SubObject)
    OM_MEMBER(4, int, m_planeDirection) // the caller's own
    OM_MEMBER(5, Point3, m_planeBasePoint)
    OM_MEMBER(6, Vector3, m_planeNormalVector)
    OM_MEMBER(7, Vector3, m_curveTangentVector)
    OM_MEMBER(8, double, m_angleDeviation)
    OM_MEMBER(9, int, m_returnCode) // why it has no feature set
    OM_MEMBER(10, OM::Ref<OM::Object>, m_featureSetTag)
    OM_MEMBER(11, std::vector<OM::Tag>, m_patternFaces)
    OM_MEMBER(12, std::vector<OM::Owned<MeasurementPatternPoint>>, m_pointItems)
    OM_PUBLIC
    void InitCreate(tag_t part, const Weld::PatternPlane&);
    Weld::PatternPlane AskPlane() const;
    void TakePoints(tag_span faces, std::span<const Weld::MeasuredPoint>); // in place of those that it had

    // For dialogs. An index beyond a list raises 201.
    Point3 GetPlaneBasePoint() const;
    Vector3 GetPlaneNormalVector() const;
    Vector3 GetCurveTangentVector() const;
    double GetAngleDeviation() const;
    int GetPlaneDirection() const;
    void SetPlaneDirection(int);
    int GetReturnCode() const;
    void SetReturnCode(int);
    tag_t GetFeatureSetTag() const;
    void SetFeatureSetTag(tag_t);
    int GetNumberPatternFaces() const;
    tag_t GetPatternFaces(int index) const;
    int GetNumberPointItems() const;
    MeasurementPatternPoint* GetPointItems(int index) const;
    std::optional<Vector3> GetPatternNormal(const Point3&) const; // of the nearest of its faces
};
} // namespace KYR::WeldJA
