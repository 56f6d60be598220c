// The path of a measurement pattern, and where its section planes cross it. In the space and units of the work part.
#pragma once
#include "host/builder/sc_section.h"

namespace KYR::Weld {
class PatternPath {
  public:
    explicit PatternPath(const SC_section&);  // has no curves when the section holds several closed loops
    using Loop = std::vector<CurveEvaluator>; // each curve runs as the loop does
    const std::vector<Loop>& Loops() const { return m_loops; }
    std::optional<Point3> Nearest(const Point3&) const;
    Point3 Along(const Point3& place_on_it, double step) const; // towards the middle of the curve there
    PatternPath Without(const Point3& end, const Point3& start, double tol) const; // the curves through one, not both

  private:
    std::vector<Loop> m_loops;
};

struct PlaneRules {
    std::vector<Vector3> normals;    // principal directions
    std::optional<double> only_at{}; // the coordinate of a single plane; else there is one on each line of the grid
    double grid = 0;
    double steepest = 0; // DEGREES by which the path may lean from a plane's normal
    double tol = 0;
};
struct PatternPlane {
    Point3 base; // on the path
    Vector3 tangent, normal;
    double deviation; // DEGREES
};
// Curve after curve, and on each of them normal after normal. Raises for a grid that is finer than the tolerance.
std::vector<PatternPlane> LayPlanes(const PatternPath&, const PlaneRules&);
} // namespace KYR::Weld
