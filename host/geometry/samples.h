// Rows of points along a curve: thinned out, and made into a curve again. In units of the work part.
#pragma once
#include "host/geometry/make_curve.h"

struct ReductionLimits {
    double straight; // DEGREES between the ways to both neighbours, above which a point tells nothing
    double min_step, max_step;
};
std::vector<Point3> FACETOPS_reduce_curve_sample(std::span<const Point3>, const ReductionLimits&); // the ends stay

namespace KYR::Join {
// Leaves the end of one curve and meets the start of the other, both smoothly. 0 when the two are one point.
tag_t CreateBridgeCurve(tag_t from, tag_t to);
} // namespace KYR::Join
