// Questions about faces that many kinds of welds ask. Lengths in units of the work part; faces may be occurrences.
#pragma once
#include "host/geometry/faces.h"
#include "host/geometry/join.h"
#include "host/kernel/measure.h"

// ---- the nearest one ----------------------------------------------------------------------------------------------

// Of faces of the work part the point and the answer are in its space, of other occurrences in that of the assembly.
std::optional<KYR::Join::RangeHit> FILLWELD_range_point_and_face_set(const Point3&, tag_span faces,
                                                                     double max_distance = 1e300);
inline Vector3 FILLWELD_ask_face_normal_at_point(tag_t face, const Point3& p) {
    return MODL_ask_face_parm(face, p).normal;
}
PointNormal FILLWELD_ask_sheet_normal_and_point(BV_ENTITY_t sheet, const Point3&); // in metres

struct FILLWELD_projection {
    Point3 point;
    double distance;
    Vector3 normal;
};
// Ahead of the point along the direction. When nothing lies there, what is as near as `max_distance` to the way counts.
std::optional<FILLWELD_projection> FILLWELD_project_point_along_direction(const Point3&, const Vector3& direction,
                                                                          BV_span bodies, double max_distance = 0);

// ---- what a face is like ------------------------------------------------------------------------------------------

bool FILLWELD_is_face_radius_greater(tag_t face, double radius); // nowhere bent more tightly
// Of the plane through p with the directions a and b: on the side of a × b.
bool FILLWELD_is_face_on_positive_side(const Vector3& a, const Point3& p, const Vector3& b, tag_t face);
std::vector<tag_t> FILLWELD_ask_smoothly_connected_faces(tag_span faces, double degrees); // these included
BV_oriented_box FILLWELD_ask_nabox_of_topols(tag_span); // in metres, small but not smallest
