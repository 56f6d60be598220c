// Keeps annotations beside the objects that they point to: their texts and leaders move along with them. When such an
// object has changed its shape, a leader ends on it as near to its old place as it can.
#pragma once
#include "host/annotation/objects.h"

namespace KYR::Annot {
// The middles of the bodies, curves or points that the leaders end on; without leaders, of the first that it tells of.
// Empty: one of them has no geometry now.
std::vector<Point3> AskMiddles(const AnnotationData&, tag_t part);
void Follow(AnnotationData&, tag_t part, std::span<const Point3> middles); // which they had when it was placed
} // namespace KYR::Annot
