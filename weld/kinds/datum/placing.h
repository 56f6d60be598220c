// Where a datum belongs on what was picked for it. All in the space and the units of the collector's part, whatever
// assembly is shown.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/geometry/curve.h"
#include "weld/base/geometry/seeds.h"

namespace KYR::Weld {
// That pick the same objects; with what shows an object of their part, in the same component.
std::vector<SC_rule> RulesSeenFrom(tag_t work_part, const SC_collector&, tag_t shown = 0);

// ---- principal directions
using AxisFlags = std::array<bool, 3>;                  // X, Y, Z
std::optional<AxisFlags> AskAxesAcross(const Vector3&); // nothing unless it runs along X, Y or Z
Vector3 AskClosestPrincipalAxis(const Vector3&);        // against it; of equals the later one
AxisFlags Moved(const AxisFlags&, const Matrix4& way);  // to the axes that lie nearest to where these lead
double SnapToGrid(double coordinate, double grid);      // halves go away from zero; raises for a grid of 0 or less

// ---- on faces
std::optional<Point3> ProjectOntoFaces(const SC_collector& faces, const Point3&, const Vector3&); // ahead or behind

// ---- in holes and slots
struct Opening {
    enum class Shape { other, hole, slot } shape = Shape::other;
    Point3 centre{};                 // of another shape: that of its box
    std::optional<Vector3> inward{}; // square to it, into the sheet
    std::optional<Vector3> along{};  // of one at least twice as long as wide
};
Opening FormOfOpening(std::span<const CurveEvaluator> rim, double tol); // which way is inward it does not know
Opening MeasureOpening(const SC_collector& edges, double tol);
// Of the faces at the first edge, the one that stands most nearly square to the axis.
std::optional<Seed> FindFaceAroundOpening(const SC_collector& edges, const Point3& centre, const Vector3& axis);
} // namespace KYR::Weld
