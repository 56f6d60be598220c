// What a curve, an edge, or a chain of them is like: points, tangents, lengths, nearest points, samples.
//
// Made from tags it speaks units of the part, and an occurrence is met where the assembly shows it. Made from kernel
// entities it speaks metres.
#pragma once
#include "host/geometry/objects.h"
#include "host/geometry/tolerance.h"
#include "host/kernel/curve.h"
#include <memory>

struct CurvePoint {
    Point3 point;
    Vector3 d1, d2; // derivatives by the parameter
};
struct CurveHit {
    double parameter, distance;
    Point3 point;
    Vector3 tangent; // unit
    int index;       // place of the curve in the list given
};
struct CurveEnds { // both directions are unit vectors and run ALONG the curve
    Point3 start;
    Vector3 start_direction;
    Point3 end;
    Vector3 end_direction;
};
struct SampleTolerances {
    double distance = fine;  // nearer points are one
    double corner = 2.5;     // DEGREES from which a bend is a corner
    double max_step = 1e300; // between samples, along the curve
    double chord = 1e300;    // how far the curve may rise above the straight line between samples
};
struct CurveSample {
    double parameter;
    Point3 point;
    Vector3 tangent; // after a corner the one that leaves it
    bool corner;
};

struct PlacedCurve { // a curve or edge as another part uses it
    tag_t curve;
    bool reversed = false;
    Matrix4 place{}; // from its own part to that one, each in its units
};

// A value: copies are cheap and share what was prepared. A chain is one curve whose parameter runs on from member to
// member; `tol` is how far their ends may be apart.
class CurveEvaluator {
  public:
    explicit CurveEvaluator(tag_t curve_or_edge);
    explicit CurveEvaluator(BV_ENTITY_t edge_or_curve);
    // In the order in which they hang together, in the sense in which they are listed. Raises when they are not one
    // chain.
    CurveEvaluator(tag_span chain, double tol);
    CurveEvaluator(BV_span chain, double tol);
    // One after the other, as they are listed; in units of the part that uses them.
    CurveEvaluator(std::span<const PlacedCurve> chain, tag_t part);

    double first() const;
    double last() const;
    CurvePoint at(double t) const;
    CurvePoint at_share(double share) const { return at(parameter_at(share * length())); } // of its length
    Vector3 tangent(double t) const { return tangent_after(t); }
    Vector3 tangent_before(double t) const; // these two differ at corners
    Vector3 tangent_after(double t) const;
    CurveEnds ends() const;

    double length() const;
    double length(double from, double to) const;
    double parameter_at(double arc_length) const; // held to the curve

    CurveHit closest(const Point3&) const; // ends and corners count
    // Where the plane cuts, touches, or ends within `tol` of it, in order. A stretch within the plane gives its two
    // ends.
    std::vector<CurveHit> cut(const Point3& on_plane, const Vector3& normal, double tol) const;

    // A stretch of it as new kernel curves, one behind the other; owned by the caller.
    BV_list curves(double from, double to) const;

    std::vector<Point3> equal_points(int n) const; // both ends included; on a closed curve the start is not repeated
    std::vector<CurveSample> sample(const SampleTolerances&) const;

    bool closed(double tol) const;
    std::optional<Vector3> plane_normal(double tol) const; // none for a straight one
    Point3 centroid() const;                               // by length

    struct Course;

  private:
    std::shared_ptr<const Course> m_course;
};

// ---- questions about host curves and edges, in units of the part ------------------------------------------------

double DIE_ADD_ask_arc_length(tag_t);
double DIEDES_UTILS_length(tag_span); // of all together
struct LengthPoint {
    Point3 point;
    Vector3 tangent;
    double parameter;
};
LengthPoint DIE_ADD_eval_at_arc_length(tag_t, double arc_length); // held to the curve
CurveEnds SWEEP_ask_ky_endpoints(tag_t);
std::array<Point3, 2> SWEEP_extract_end_pts(tag_t);
std::array<Point3, 3> DFM_ask_start_mid_end_pts(tag_t);                                  // the middle by parameter
bool DIEDES_UTILS_curves_are_closed(double tol, tag_span chain);                         // as a whole
std::optional<CurveHit> OPTCRV_ask_min_data_pt_to_curve(const Point3&, tag_span curves); // the earlier wins a tie
std::optional<CurveHit> OPTCRV_ask_min_data_pt_to_curve(const Point3&, BV_span curves);  // in metres
int DIE_ADD_ask_parameterized_same(tag_t a, tag_t b); // 1 same sense, 0 opposite, -1 cannot say

// Points at k / (n + 1) of the length; in metres.
std::vector<Point3> DIE_ADD_interior_sample_bv_edge(BV_ENTITY_t edge, int n);

struct Meeting {
    enum Kind { point = 0, stretch = 1 } kind; // a stretch runs from a to b on both curves
    Point3 a, b;
    double ta, tb; // on the first curve
};
std::vector<Meeting> INT_curve_curve(tag_t, tag_t, double tol);
std::vector<Meeting> INT_curve_curve(BV_ENTITY_t, BV_ENTITY_t, double tol);
