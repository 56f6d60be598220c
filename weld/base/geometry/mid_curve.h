// Curves that lie between two others, at a fraction of the way from the first to the second. In units of the work part,
// whose new curves they are.
#pragma once
#include "host/builder/sc_section.h"
#include "host/geometry/join.h"

// Between points of the same place in both lists; closed when the first list is. 0 for fewer than two.
tag_t WELDPT_create_mid_point_spline(std::span<const Point3> first, std::span<const Point3> second, double fraction,
                                     double tol);
// Between the first loops of two sections; `method` says how points are spread along open ones. Raises 670178 for a
// section without curves.
tag_t WELDPT_create_mid_curve(KYR::Join::SpacingMethod method, const SC_section& first, const SC_section& second,
                              double fraction, double tol);
