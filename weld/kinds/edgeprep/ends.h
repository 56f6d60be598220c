// Cutters that reach past the end of their plate, run on at the ends of an open joint, and stop short of other metal.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"
#include "weld/kinds/joint/profile.h"

namespace KYR::Weld::Bevels {
// `end_faces` are those that the plate ends with along the course.
Cutters CuttersThrough(BV_ENTITY_t plate, const BV_list& end_faces, const PlateEdge&, const Course&, Joints::Profile,
                       tag_t feature);
} // namespace KYR::Weld::Bevels
