// Measuring along curves and chains, and where points and curves lie on faces. In units of the work part.
#pragma once
#include "host/builder/offset_curves.h"
#include "weld/base/sheet/placing.h"

// ---- along curves -------------------------------------------------------------------------------------------------

// The place in the list of the first object that is nearer than `tol`; -1: none.
int WELDPT_check_point_on_objects(const Point3&, double tol, tag_span objects);
// From the start; nothing for a point that does not lie on it.
std::optional<double> WELDPT_ask_point_dist_on_section(const CurveEvaluator& chain, const Point3&, double tol);
std::optional<double> WELDPT_ask_point_dist_on_sc_section(tag_t section, const Point3&);
WELDPT_section_point WELDPT_ask_sc_section_point(tag_t section, double distance); // the origin for an empty one
// Station i of n, which are evenly spaced from end to end; nothing unless there is such a one.
std::optional<LengthPoint> WELDPT_ask_curve_point_by_index(tag_t curve, int n, int i);

// Where planes square to an axis of the part (1 X, 2 Y, 3 Z) cut the curves. The first goes through `first`, and the
// others follow `pitch` apart as far as `last`.
std::vector<CurvePoint> WELDPT_intersect_curves_by_axis_planes(int axis, tag_span curves, bool first_plane_only,
                                                               double pitch, const Point3& first, const Point3& last);
// A whole number, quarter or tenth within `tol`, else the value itself.
double WELDPT_round_to_nice_value(double value, double tol);

// ---- on faces -----------------------------------------------------------------------------------------------------

bool WELDPT__check_curve_in_face(double tol, tag_t curve, tag_t face); // at two of nine inner stations, at least
// The faces lie behind the point as seen along the direction, and not ahead of it.
bool WELDPT_ask_offset_face_flip_flag(tag_span faces, const Point3&, Vector3 direction);
// Where a ray from the point first meets the body of a face, or a body. Along the normal it goes towards the face, and
// needs one.
std::optional<Point3> WELDPT__project_point(const Point3&, KYR::WeldJA::WeldProjectionMethod, const Vector3& direction,
                                            tag_t target);

// ---- sections -----------------------------------------------------------------------------------------------------

std::optional<CurveEvaluator> WELDPT_ask_section_course(tag_t section); // of its first loop
tag_list WELDPT_ask_sc_tag_entities(tag_t section_or_collector);        // none for anything else
tag_t WELDPT_create_section(tag_span curves);                           // of any components; 0 without curves
tag_t WELDPT_copy_section(tag_t section_or_collector);                  // 0 for an empty one

struct WELDPT_offset_curves {
    tag_list curves; // new ones
    bool closed = false;
};
WELDPT_offset_curves WELDPT__offset_sections_to_curves(const OCF_data&);
tag_t WELDPT_section_of_offset_curves_in_faces(const OCF_data*); // those that lie in its faces; 0: none
