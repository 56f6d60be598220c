// Polygons, given by their corners; the last one is joined to the first.
#pragma once
#include "host/math/math.h"
#include <vector>

// Below 0 inside, 0 on the boundary, above 0 outside; by the number of sides that a ray crosses.
int FACETOPS_pt_is_in_polygon_on_parity_2d(const Point2&, std::span<const Point2> polygon);
// What lies to the left of the endless line from a to b.
std::vector<Point2> FACETOPS_clip_polygon_2d(std::span<const Point2> polygon, const Point2& a, const Point2& b);
double FACETOPS_ask_polygon_area_2d(std::span<const Point2> polygon);

// How often it runs round the line, in either sense.
int turns_round(std::span<const Point3> polygon, const Point3& on_line, const Vector3& direction);
