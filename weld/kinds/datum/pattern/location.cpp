// The records of a pattern's locations and points.
#include "weld/kinds/datum/pattern/location.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/terms/kinds.h"

// Holds what the builder has found at each plane, for dialogs and for the commit. InitCreate
// copies a plane into a location and AskPlane puts it together again for the cut. TakePoints then
// fills in the faces and points, and the commit adds a feature set or a return code.
static constexpr char group[] = "KYR::WeldJA::EasyPatternBuilder";
OM_REGISTER(KYR::WeldJA::MeasurementPatternLocation, (1u << 31) + 39, KYR::OM::builder_part, group, 0)
OM_REGISTER(KYR::WeldJA::MeasurementPatternPoint, (1u << 31) + 40, KYR::OM::builder_part, group, 0)

namespace KYR::WeldJA {
using L = MeasurementPatternLocation;

void MeasurementPatternPoint::InitCreate(tag_t part, const Weld::MeasuredPoint& p) {
    set_part(part);
    m_measurementType = WELD_get_ja_feature_set_type_from_qd(p.kind);
    m_referencePoint = p.point;
    m_vectorX = p.x;
    m_vectorZ = p.z;
}

void L::InitCreate(tag_t part, const Weld::PatternPlane& plane) {
    set_part(part);
    m_planeBasePoint = plane.base;
    m_planeNormalVector = plane.normal;
    m_curveTangentVector = plane.tangent;
    m_angleDeviation = plane.deviation;
}
// Base, tangent, normal, deviation is the order PatternPlane expects, not that of the members.
// Tangent and normal have the same type, so a swap would still compile.
Weld::PatternPlane L::AskPlane() const {
    return {m_planeBasePoint, m_curveTangentVector, m_planeNormalVector, m_angleDeviation};
}
void L::TakePoints(tag_span faces, std::span<const Weld::MeasuredPoint> points) {
    // Loops over a copy, so that a destroy that alters the member list cannot upset the loop.
    for (MeasurementPatternPoint* old : std::vector(m_pointItems)) OM::destroy(old);
    decltype(m_pointItems) items;
    for (const Weld::MeasuredPoint& p : points)
        items.emplace_back(OM::Factory<MeasurementPatternPoint>::Create(ask_part(), p));
    set(m_pointItems, std::move(items));
    set(m_patternFaces, std::vector<OM::Tag>(faces.begin(), faces.end()));
}

Point3 L::GetPlaneBasePoint() const { return m_planeBasePoint; }
Vector3 L::GetPlaneNormalVector() const { return m_planeNormalVector; }
Vector3 L::GetCurveTangentVector() const { return m_curveTangentVector; }
double L::GetAngleDeviation() const { return m_angleDeviation; }
int L::GetPlaneDirection() const { return m_planeDirection; }
void L::SetPlaneDirection(int direction) { set(m_planeDirection, direction); }
int L::GetReturnCode() const { return m_returnCode; }
void L::SetReturnCode(int code) { set(m_returnCode, code); }
tag_t L::GetFeatureSetTag() const { return OM_ask_object_tag(m_featureSetTag); }
// Create passes 0 for a location without points.
void L::SetFeatureSetTag(tag_t t) { set(m_featureSetTag, OM::Ref<OM::Object>::of(t)); }
int L::GetNumberPatternFaces() const { return static_cast<int>(m_patternFaces.size()); }
// The cast turns a negative index into a huge one, so -1 fails the range check just as an index
// past the end does.
tag_t L::GetPatternFaces(int i) const { return at(m_patternFaces, static_cast<std::size_t>(i)); }
int L::GetNumberPointItems() const { return static_cast<int>(m_pointItems.size()); }
MeasurementPatternPoint* L::GetPointItems(int i) const { return at(m_pointItems, static_cast<std::size_t>(i)); }
// Works on the faces of the latest TakePoints, and gives nothing if none is hit.
std::optional<Vector3> L::GetPatternNormal(const Point3& p) const {
    const auto hit = FILLWELD_range_point_and_face_set(p, tag_list(m_patternFaces.begin(), m_patternFaces.end()));
    return hit ? std::optional(hit->normal) : std::nullopt;
}
} // namespace KYR::WeldJA
