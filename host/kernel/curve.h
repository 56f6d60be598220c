// Curves, surfaces, points on them, and transforms.
#pragma once
#include "host/kernel/entity.h"

struct BV_interval {
    double low, high;
    double middle() const { return low + (high - low) / 2; }
    bool operator==(const BV_interval&) const = default;
};
struct BV_interval_uv {
    BV_interval u, v;
};
struct BV_point_on {
    Point3 point;
    Vector3 tangent, normal; // unit vectors; the tangent runs along u, or along the curve
    double u, v;             // on a curve only u
};

// ---- curves -----------------------------------------------------------------------------------------------------
// Wherever a curve is asked for, an edge may stand for its own.

BV_ENTITY_t BV_LINE_create(const Point3&, const Vector3& direction);
BV_ENTITY_t BV_CIRCLE_create(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius);
BV_ENTITY_t BVP_BCURVE_create_line_segment(const Point3& from, const Point3& to); // parameters 0 to 1
BV_ENTITY_t BV_CURVE_make_bcurve(BV_ENTITY_t curve, BV_interval, double tol);
BV_ENTITY_t BV_CURVE_make_curve_reversed(BV_ENTITY_t curve);
BV_ENTITY_t BV_CURVE_trim(BV_ENTITY_t curve, BV_interval);
BV_list BV_FACE_intersect_face(BV_ENTITY_t a, BV_ENTITY_t b); // trimmed curves

BV_interval BV_CURVE_ask_interval(BV_ENTITY_t curve); // a trimmed curve answers its trim
inline double BVP_CURVE_ask_middle_parameter(BV_ENTITY_t curve) { return BV_CURVE_ask_interval(curve).middle(); }
enum class BV_PARAM : int { open = 18020, periodic = 18021 };
struct BV_curve_param {
    BV_interval interval;
    BV_PARAM kind; // periodic: the whole of a closed curve that goes on without end
};
BV_curve_param BV_CURVE_ask_param(BV_ENTITY_t curve);
std::vector<Vector3> BV_CURVE_eval(BV_ENTITY_t curve, double t, int derivatives); // the point first
BV_point_on BV_CURVE_eval_with_tangent(BV_ENTITY_t curve, double t);
double BV_CURVE_find_length(BV_ENTITY_t curve, BV_interval);
Box3 BV_CURVE_find_box(BV_ENTITY_t curve);
struct BV_vectors {
    std::vector<Point3> points;
    std::vector<double> parameters;
};
// A polyline that stays within the chord tolerance; a step of 0 sets no limit to its pieces.
BV_vectors BV_CURVE_output_vectors(BV_ENTITY_t curve, BV_interval, double chord_tol, double max_step = 0);
bool BV_GEOM_is_coincident(BV_ENTITY_t curve, BV_ENTITY_t curve_or_surface,
                           double tol = 1e-7); // all of the first lies on it

struct BV_line {
    Point3 point;
    Vector3 direction;
};
struct BV_round { // cylinder or sphere
    Point3 centre;
    Vector3 axis, ref;
    double radius;
};
BV_line BV_LINE_ask(BV_ENTITY_t line);
BV_round BV_CYL_ask(BV_ENTITY_t cylinder);
BV_round BV_SPHERE_ask(BV_ENTITY_t sphere);

// ---- edges and vertices -----------------------------------------------------------------------------------------

BV_ENTITY_t BVP_EDGE_ask_curve(BV_ENTITY_t edge);                      // trimmed to the edge, new, owned by the caller
bool BV_EDGE_runs_round(BV_ENTITY_t edge, BV_ENTITY_t face);           // the face lies on its left
BV_ENTITY_t BV_EDGE_curve_on_face(BV_ENTITY_t edge, BV_ENTITY_t face); // the same, running as the face uses the edge
double BVP_EDGE_GetLength(BV_ENTITY_t edge);
Point3 BVP_EDGE_get_mid_point(BV_ENTITY_t edge); // at the middle parameter
inline BV_point_on BVP_EDGE_eval_with_tangent(BV_ENTITY_t edge, double t) {
    return BV_CURVE_eval_with_tangent(edge, t);
}
Vector3 BVP_EDGE_EvalTangentAtPoint(BV_ENTITY_t edge, const Point3&); // at the point of the edge that is nearest
Vector3 BVP_EDGE_EvaluateTangentAtMidpoint(BV_ENTITY_t edge);
Vector3 BVP_EDGE_getMidEdgeNormal(BV_ENTITY_t edge, BV_ENTITY_t face); // of the face, at the middle of the edge
Point3 BVP_VERTEX_ask_coords(BV_ENTITY_t vertex);
double BV_EDGE_ask_precision(BV_ENTITY_t edge);
double BV_VERTEX_ask_precision(BV_ENTITY_t vertex);

// ---- surfaces and faces -----------------------------------------------------------------------------------------

BV_ENTITY_t BV_PLANE_create(const Point3&, const Vector3& normal, const Vector3& x);
BV_ENTITY_t BV_SPHERE_create(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius);
BV_ENTITY_t BV_FACE_ask_surf(BV_ENTITY_t face); // belongs to the face, and dies when its body changes
bool BV_FACE_is_reversed(BV_ENTITY_t face);     // its normal runs against that of the surface
struct BV_oriented_surf {
    BV_ENTITY_t surf;
    bool reversed;
};
inline BV_oriented_surf BV_FACE_ask_oriented_surf(BV_ENTITY_t face) {
    return {BV_FACE_ask_surf(face), BV_FACE_is_reversed(face)};
}
BV_interval_uv BV_FACE_find_uvbox(BV_ENTITY_t face);
bool BVP_FACE_is_planar(BV_ENTITY_t face);

BV_point_on BV_SURF_eval_with_normal(BV_ENTITY_t surf, double u, double v); // normal of the surface, not of a face
Point2 BV_SURF_parameterise_vector(BV_ENTITY_t surf, const Point3&);        // of the nearest point
// The normals of these are those of the face.
struct BV_face_frame {
    Point3 point;
    Vector3 normal, du, dv; // du and dv as long as they come
};
BV_face_frame BVP_FACE_get_face_normal_and_uv_tangents(BV_ENTITY_t face, double u, double v);
BV_point_on BVP_FACE_GetMidFaceNormal(BV_ENTITY_t face); // middle of the uv box
Vector3 BVP_FACE_evaluate_normal(BV_ENTITY_t face, const Point3&);
struct BV_closest {
    BV_ENTITY_t face;
    Point3 point;
    Vector3 normal;
    double distance, u, v;
};
std::optional<BV_closest> BVP_FACE_eval_closest_pt_normal_on_faces(BV_span faces, const Point3&);
inline std::optional<BV_closest> BVP_FACE_closest_point(BV_span faces, const Point3& p) {
    return BVP_FACE_eval_closest_pt_normal_on_faces(faces, p);
}
std::optional<BV_closest> BVP_BODY_FindClosestFaceAndParameters(BV_ENTITY_t body, const Point3&);
inline BV_ENTITY_t BVP_BODY_FindClosestFace(BV_ENTITY_t body, const Point3& p) {
    const auto c = BVP_BODY_FindClosestFaceAndParameters(body, p);
    return c ? c->face : BV_ENTITY_null;
}
// A text that is equal for faces of the same form in the same place.
std::string BVP_TOPOL_checksum(BV_ENTITY_t face);

// ---- transforms -------------------------------------------------------------------------------------------------

BV_ENTITY_t BV_TRANSF_create(const Matrix4&);
BV_ENTITY_t BV_TRANSF_create_translation(const Vector3&);
BV_ENTITY_t BV_TRANSF_create_reflection(const Point3& on_plane, const Vector3& normal);
Matrix4 BV_TRANSF_ask(BV_ENTITY_t);
BV_ENTITY_t BV_TRANSF_transform(BV_ENTITY_t first, BV_ENTITY_t second); // one after the other, as a new transform
void BV_BODY_transform(BV_ENTITY_t body, BV_ENTITY_t transf, double tol = 1e-7); // in place; all numbers stay
BV_list BV_GEOM_transform_2(BV_span geometry, BV_ENTITY_t transf, bool copy);    // curves and surfaces
inline BV_list BV_GEOM_transform(BV_span geometry, BV_ENTITY_t transf, bool copy) {
    return BV_GEOM_transform_2(geometry, transf, copy);
}
