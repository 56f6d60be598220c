// Geometry that welds follow: points spaced along a chain, lines midway between two edges, curves offset within faces.
#pragma once
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"

namespace KYR::Join {

// ---- points along a chain ---------------------------------------------------------------------------------------

enum SpaceOption {
    Distance = 0,       // one every `spacing`, as many as fit
    Number = 1,         // `spacing` of them, evenly
    MinimumDistance = 2 // as many as fit, spread evenly, so never closer than `spacing`
};
enum SpacingMethod { // how distances count: along the curve, or between planes square to an axis of the part
    ArcLength = 0,
    ParallelXPlane = 1,
    ParallelYPlane = 2,
    ParallelZPlane = 3,
    MiddleOfCurve = 4,
    NormalToBody = 5
};
struct Spacing {
    double start = 0, end = 0; // kept free at either end
    SpaceOption option = Distance;
    double spacing = 0;
    SpacingMethod method = ArcLength;
};
struct Layout {
    std::vector<Point3> points;
    std::vector<Vector3> directions; // unit tangents
};
Layout CalculateWeldPointCoordinates(tag_span chain, const Spacing&);
Layout CalculateWeldPointCoordinates(const CurveEvaluator& chain, const Spacing&, double tol);

// ---- lines within faces -----------------------------------------------------------------------------------------

// Midway between two chains, on the faces. 0 when there is none.
tag_t CreateCenterLine(tag_span chain_a, tag_span chain_b, tag_span faces);
BV_ENTITY_t CenterLine(BV_span chain_a, BV_span chain_b, BV_span faces, double tol);

// A chain of edges moved within the faces on which it lies, at right angles to itself, towards the side where the faces
// are (both sides: the left); a negative distance takes the other side. Pieces meet at corners. No curve when the faces
// are too narrow. `extend` carries the ends on until the faces end.
struct OffsetCurve {
    BV_ENTITY_t curve;  // owned by the caller
    int source;         // place of the edge in the list that it comes from,
    BV_interval beside; // and the stretch of that edge, by arc length in the sense of the chain
};
std::vector<OffsetCurve> OffsetEdgesInSheet(BV_span faces_or_sheet, BV_span edges, double distance, bool extend,
                                            double tol = fine);
tag_list OffsetCurveInFace(tag_span curves, tag_span faces, double distance, bool extend);

// ---- smaller services -------------------------------------------------------------------------------------------

struct Split {
    enum Where { inside = 0, at_start = 1, at_end = 2 } where;
    tag_t before, after; // new curves; 0 where there is nothing left
};
Split SplitCurveAtPoint(const Point3&, double tol, tag_t curve);

struct RangeHit {
    double distance;
    tag_t entity;
    Vector3 normal; // of a face; of others the direction towards the point
    Point3 point;
};
std::optional<RangeHit> RangeArrayOccurrences(const Point3&, tag_span, double max_distance = 1e300);
struct Nearest {
    double distance;
    int index; // -1: an empty list
};
Nearest CalculateMinDistOfObjects(const Point3&, tag_span);
Nearest CalculateMinDistOfCenterPoints(const Point3&,
                                       tag_span); // to the middle of each curve, the centroid of each face

std::optional<CurveHit> IntersectPlaneWithKyCurves(const Point3&, const Vector3& normal, tag_span curves, double tol);
std::optional<Point3> IntersectCurveBody(BV_ENTITY_t curve, BV_ENTITY_t body, const Point3& near); // in metres
tag_t CopyCsys(tag_t);
} // namespace KYR::Join
