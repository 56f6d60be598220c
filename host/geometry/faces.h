// What lies on faces: the nearest point, the normal there, where a ray hits. Boxes, and distances between objects.
#pragma once
#include "host/geometry/objects.h"
#include "host/kernel/curve.h"
#include <memory>

struct FaceHit {
    double distance;
    int index; // place of the face in the list given
    Point3 point;
    Vector3 normal; // of the face, not of its surface
    double u, v;
};

// Prepared once and asked many times. In metres when made from kernel faces, in units of the part when made from tags.
class FaceFinder {
  public:
    explicit FaceFinder(BV_span faces_or_bodies);
    explicit FaceFinder(tag_span faces);

    // The border of a face belongs to it. Of faces equally near the earlier counts.
    std::optional<FaceHit> nearest(const Point3&, double max_distance = 1e300) const;
    // On an edge between them all faces that are no farther than the nearest one, which comes first.
    std::vector<FaceHit> all_nearest(const Point3&, double tol) const;
    std::vector<FaceHit> ray(const Point3&,
                             const Vector3& direction) const; // ahead, nearest first; distance: along the ray
    // Places on the faces from which a straight line at right angles leads to the point, nearest first.
    std::vector<FaceHit> feet(const Point3&) const;

    struct Faces;

  private:
    std::shared_ptr<const Faces> m_faces;
};

// ---- kernel faces and sheets, in metres -------------------------------------------------------------------------

struct PointNormal {
    Point3 point;
    Vector3 normal;
};
// The face as the work part sees it; an occurrence gives a copy in its place, which the caller deletes.
struct KernelCopy {
    BV_ENTITY_t entity{}, temporary{};
};
KernelCopy INT__get_bv_face_from_face(tag_t face);
std::optional<Vector3> GEN_BVTPAD_get_sheet_normal(BV_ENTITY_t sheet, const Point3& near);
std::optional<PointNormal> GEN_BVTPAD_GetPointAndNormalOnFace(BV_ENTITY_t face); // a point well inside
struct OnSheet {
    bool on;
    Point3 point; // of the sheet, the nearest
};
// On it, or above an inner point of it: a point over a hole or beside the border is off. `angle` in DEGREES.
OnSheet DIEDES_bv_range_point_sheet(BV_ENTITY_t sheet, const Point3&, double angle);
BV_list DIEDES_UTILS_ask_outer_laminar_edges(BV_ENTITY_t sheet); // the boundary loop with the largest box
enum EdgeSelection { all_edges = 1, outer_edges = 2, hole_edges = 3 };
BV_list DIEDES_UTILS_ask_edges(BV_ENTITY_t sheet, EdgeSelection);
BV_ENTITY_t GEN_BVTPAD_find_closest_face(BV_ENTITY_t body, const Point3&);

// ---- host faces and bodies, in units of the part ----------------------------------------------------------------

PointNormal PX_face_ask_normal_at_midpoint(tag_t face);
Point3 PX_face_ask_centroid(tag_t face_or_body);
FaceHit MODL_ask_face_parm(tag_t face, const Point3&); // where the surface is nearest, also beyond the border
struct FaceProps {
    Point3 point;
    Vector3 normal, du, dv;      // the normal of the face
    std::array<double, 2> radii; // of the principal curvatures; 0 where it is flat
};
FaceProps MODL_ask_face_props(tag_t face, double u, double v);
struct RayHit {
    double distance;
    Point3 point;
    Vector3 normal;
    tag_t face; // as an occurrence when the body is one
    int body;   // place in the list
};
std::vector<RayHit> INT_ray_body(const Point3&, const Vector3&, tag_span bodies, int max_hits = 0); // 0: all

struct MinDist {
    double distance;
    Point3 on_first, on_second;
};
std::optional<MinDist> s392(tag_t, tag_t); // points, curves, edges, faces, bodies
std::optional<MinDist> MIN_point_object(const Point3&, tag_t);

// ---- boxes, in METRES -------------------------------------------------------------------------------------------

struct AlignedBox {
    Point3 corner;
    Matrix3 axes;
    Vector3 lengths; // along the axes
};
AlignedBox DIEDES_UTILS_ask_bounding_box_aligned(tag_span, const Matrix3& axes = {});
// Of an object, or of all bodies below a part occurrence. The first corner is the highest, the last the lowest.
std::optional<std::array<Point3, 8>> BBOX_ask_corners(tag_t);
