// The axes of a mark: Z is the normal of the face that it lies on. All in the space of the work part.
#pragma once
#include "host/geometry/join.h"
#include "weld/kinds/point/openings.h"

namespace KYR::Weld {
Point3 InWorkPart(const Point3&); // of a place in the displayed assembly
Vector3 InWorkPart(const Vector3&);
std::optional<Join::RangeHit> NearestFace(const Point3&, tag_span faces);         // those of components too
Point3 PlaceOnSheet(int kind, tag_span faces, const Point3&);                     // of a nut over its hole beside that
Point3 PlaceOverHole(int kind, tag_span faces, const Point3&, const IsFreeHole&); // of a nut whose hole has moved
struct Seat {
    Point3 place; // where it touches all panels: of a nut beside the widest of its holes
    int holes;    // in so many panels
};
Seat SeatOn(int kind, std::span<const tag_list> panels, const Point3&);
struct PanelHit {
    int index;
    Vector3 normal;
};
// The first face set that the point lies on, else the nearest; of two that are about equally near the earlier.
std::optional<PanelHit> NearestPanel(const Point3&, std::span<const tag_list> face_sets, double tolerance);
// Y as near to the hint as can be. Without one, or with one along the normal, the axes nearest to those of the part.
Matrix3 FrameFromNormal(const Vector3& normal, std::optional<Vector3> y_hint);
std::optional<Vector3> DirectionOf(tag_t direction); // nothing for 0
Matrix3 TurnedAboutZ(const Matrix3&, double angle);  // DEGREES
inline Matrix3 TurnedOver(const Matrix3& m) { return {m.x, -m.y, -m.z}; }

struct AxesOnFace {
    Matrix3 axes;
    tag_t face;
};
// For a smart point on a face or an edge, also a linked one.
std::optional<AxesOnFace> GetWeldPointMatrixForExistingPoint(tag_t point, tag_t y_direction);
// The axes at each point; for one that is not smart the nearest face of the displayed assembly counts.
std::vector<std::optional<AxesOnFace>> GetWeldPointMatrixForExistingPoints(tag_span points, tag_t y_direction);
} // namespace KYR::Weld
