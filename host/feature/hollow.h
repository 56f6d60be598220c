// Hollows that plates close around a place, such as a tube with a plate in either end: no torch gets in there.
#pragma once
#include "host/geometry/objects.h"

struct HollowWall {
    tag_t face;
    double share; // of all directions from the place
};
// Those around a point between two plates, in whose directions `first` and `second` lead away; the widest in view comes
// first. None: there is a way out, or room enough inside for a welder.
std::vector<HollowWall> PLATE_ask_hollow(const Point3&, const Vector3& first, const Vector3& second, tag_span plates);
