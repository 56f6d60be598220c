// Distances, directions and matching edges around welds, in units of the part.
#pragma once
#include "host/geometry/faces.h"

// The edges of the face that have the ends of one of the given ones, in the face's order. 875031: no edge.
tag_list WELD__ask_corr_edge(tag_span edges, tag_t face);
// The first candidate that runs square to the curve, within the face, where that starts: its place in the list.
std::optional<std::size_t> WELD__get_curve_related_to_face(tag_t face, tag_t curve, tag_span candidates);
// A new direction that follows the curve or edge, where that is nearest to the point. 875033: neither.
tag_t WELD__cre_sm_dir_tangent_to_crv(tag_t curve, const Point3&, bool reverse);
std::optional<Point3> WELD__project_pt_normal_to_face(const Point3&, tag_t face); // none: it lies beside the face

// A place stands for an object that is 0, and is not looked at otherwise. Raises 875287 when a side has neither.
MinDist WELD_modl_ask_minimum_dist(tag_t, tag_t, const std::optional<Point3>& first_place = {},
                                   const std::optional<Point3>& second_place = {});
// Points, or what shows a jointmark's element. None when a list is empty.
std::optional<double> WELD_find_min_dist_with_two_point_set(tag_span, tag_span);

namespace KYR::Weld {
// Like the last one it keeps an earlier distance unless a later one is less by more than the distance tolerance.
std::optional<double> AskMinimumFaceSetDistance(tag_span, tag_span);
// Where the plane through the point cuts the curve, nearest to that point.
std::optional<Point3> AskNearestCurvePlanePoint(tag_t curve, const Point3&, const Vector3& normal);
} // namespace KYR::Weld
