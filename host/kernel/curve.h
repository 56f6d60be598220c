// Curves, surfaces, points on them, and transforms.
#pragma once
#include "host/kernel/entity.h"

struct BV_interval {
    double low, high;
    bool operator==(const BV_interval&) const = default;
};
struct BV_interval_uv {
    BV_interval u, v;
};
struct BV_point_on {
    Point3 point;
    Vector3 tangent, normal; // unit vectors; the tangent runs along u, or along the curve
    double u, v;
};

// ---- curves -----------------------------------------------------------------------------------------------------

BV_ENTITY_t BV_LINE_create(const Point3&, const Vector3& direction);
BV_ENTITY_t BV_CIRCLE_create(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius);
BV_ENTITY_t BVP_BCURVE_create_line_segment(const Point3& from, const Point3& to); // its parameter is the length
BV_interval BV_CURVE_ask_interval(BV_ENTITY_t curve);                             // a trimmed curve answers its trim
std::vector<Vector3> BV_CURVE_eval(BV_ENTITY_t curve, double t, int derivatives); // the point first
BV_point_on BV_CURVE_eval_with_tangent(BV_ENTITY_t curve, double t);
double BV_CURVE_find_length(BV_ENTITY_t curve, BV_interval);
BV_ENTITY_t BV_CURVE_trim(BV_ENTITY_t curve, BV_interval); // a new curve

// ---- edges and vertices -----------------------------------------------------------------------------------------

BV_ENTITY_t BVP_EDGE_ask_curve(BV_ENTITY_t edge);                      // trimmed to the edge, new, owned by the caller
BV_ENTITY_t BV_EDGE_curve_on_face(BV_ENTITY_t edge, BV_ENTITY_t face); // the same, running as the face uses the edge
BV_interval BVP_EDGE_find_interval(BV_ENTITY_t edge);
double BVP_EDGE_GetLength(BV_ENTITY_t edge);
Point3 BVP_EDGE_get_mid_point(BV_ENTITY_t edge);
Vector3 BVP_EDGE_EvalTangentAtPoint(BV_ENTITY_t edge, const Point3&); // at the point of the edge that is nearest
BV_point_on BVP_EDGE_eval_with_tangent(BV_ENTITY_t edge, double t);
Point3 BVP_VERTEX_ask_coords(BV_ENTITY_t vertex);

// ---- surfaces and faces -----------------------------------------------------------------------------------------

BV_ENTITY_t BV_PLANE_create(const Point3&, const Vector3& normal, const Vector3& x);
BV_ENTITY_t BV_SPHERE_create(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius);
BV_ENTITY_t BV_FACE_ask_surf(BV_ENTITY_t face); // new, owned by the caller
bool BV_FACE_is_reversed(BV_ENTITY_t face);     // its normal runs against that of the surface
BV_interval_uv BV_FACE_find_uvbox(BV_ENTITY_t face);
BV_point_on BV_SURF_eval_with_normal(BV_ENTITY_t surf, double u, double v); // normal of the surface, not of a face
BV_point_on BVP_FACE_GetMidFaceNormal(BV_ENTITY_t face);                    // middle of the uv box, normal of the face
struct BV_closest {
    BV_ENTITY_t face;
    Point3 point;
    Vector3 normal; // of the face
    double distance, u, v;
};
std::optional<BV_closest> BVP_FACE_eval_closest_pt_normal_on_faces(BV_span faces, const Point3&);
inline std::optional<BV_closest> BVP_FACE_closest_point(BV_span faces, const Point3& p) {
    return BVP_FACE_eval_closest_pt_normal_on_faces(faces, p);
}

// ---- transforms -------------------------------------------------------------------------------------------------

BV_ENTITY_t BV_TRANSF_create(const Matrix4&);
BV_ENTITY_t BV_TRANSF_create_translation(const Vector3&);
BV_ENTITY_t BV_TRANSF_create_reflection(const Point3& on_plane, const Vector3& normal);
Matrix4 BV_TRANSF_ask(BV_ENTITY_t);
BV_ENTITY_t BV_TRANSF_transform(BV_ENTITY_t first, BV_ENTITY_t second); // one after the other, as a new transform
void BV_BODY_transform(BV_ENTITY_t body, BV_ENTITY_t transf, double tol = 1e-7); // in place; all numbers stay
BV_list BV_GEOM_transform_2(BV_span geometry, BV_ENTITY_t transf, bool copy);
