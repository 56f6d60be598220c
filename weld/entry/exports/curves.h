// Curves, cuts and shadows under the names by which other libraries know them.
// Kernel entities are in metres; points, lengths and tolerances in units of the work part, in which new curves lie.
#pragma once
#include "weld/base/geometry/curve_queries.h"
#include "weld/base/geometry/face_queries.h"

// ---- making curves ------------------------------------------------------------------------------------------------

// A line or an arc stays one, also when the kernel holds it as a spline.
tag_t FILLWELD_create_curve_from_bv_curve(BV_ENTITY_t curve_or_edge, double tol);
tag_t FILLWELD_create_circle(const Point3& centre, double diameter, const Vector3& normal);
tag_list FILLWELD_section_body_with_plane(BV_ENTITY_t body, const Point3&, const Vector3& normal, double min_length,
                                          double tol);
tag_t FILLWELD_project_curve_to_body(tag_t curve, double tol, BV_ENTITY_t body, const Vector3& direction,
                                     double reach); // 0: it throws none, or several
// The long border of a strip that lies next to the path, running as that does. `start` and `end` lie at the strip's
// short borders. 0 when the sheet is no strip.
tag_t FILLWELD_ask_side_curve_of_sheet(BV_ENTITY_t sheet, tag_t path, const Point3& start, const Point3& end,
                                       double tol);

// ---- where something is met ---------------------------------------------------------------------------------------

std::optional<CurveHit> FILLWELD_intersect_plane_with_ky_curves(const Point3& p, const Vector3& normal,
                                                                tag_span curves); // the cut nearest to p
std::optional<Point3> FILLWELD_ask_closest_curve_body_intersection(BV_ENTITY_t curve, BV_ENTITY_t body,
                                                                   const Point3& near);
// The nearest place, ahead or behind, where the line through the point meets the bodies. When it misses them, what is
// nearer than `max_distance` to the line counts.
std::optional<KYR::Weld::Projection> FILLWELD_project_point_along_direction(const Point3&, const Vector3& direction,
                                                                            BV_span bodies, double max_distance = 0);
struct FILLWELD_ray_pick {
    Point3 point;    // in metres, like the point given
    double distance; // in units of the part
};
// The first of the kernel faces ahead of the point, or at it.
std::optional<FILLWELD_ray_pick> FILLWELD_pick_faces_along_ray(const Point3& metres, const Vector3& direction,
                                                               BV_span faces);
