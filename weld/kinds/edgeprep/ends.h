// Cutters that reach past the end of their plate, run on at the ends of an open joint, and stop short of other metal.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/joint/profile.h"
#include <functional>

namespace KYR::Weld::Bevels {
// Makes the plate longer at the end on which these points lie, and gives the faces of that end.
BV_list DrawOut(BV_ENTITY_t plate, const std::function<bool(const Point3&)>& is_at_end, double by);
// `end_faces` are those that the plate ends with along the course.
Cutters CuttersThrough(BV_ENTITY_t plate, const BV_list& end_faces, const PlateEdge&, Course, Joints::Profile,
                       tag_t feature);
} // namespace KYR::Weld::Bevels
