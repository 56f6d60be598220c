// Bodies that profiles draw along a path: beads, and the cutters of prepared edges.
#pragma once
#include "host/geometry/curve.h"
#include "weld/geometry/owned.h"

namespace KYR::Weld {
struct PathStation { // a place for a profile
    Point3 point;
    Vector3 tangent, up; // where the z and the y axis of the profile come to lie
};
struct PathProfile { // drawn round the origin, in the plane of x and y
    tag_list curves;
    std::optional<double> arc_length; // from the start of the path
};
struct PathBodyInput {
    enum Method { sweep, loft } method = loft; // one sweep of the kernel, or smoothly through all stations
    double tol = 0;
    bool flip = false; // mirrors the profiles at their y axis
    // Two and two belong together: between their places the first grows into the second.
    std::vector<PathProfile> profiles;
    tag_t path = 0;
    std::vector<PathStation> stations; // in the order of the path
};
// Closed profiles give a solid, open ones a sheet. Raises 3630147 for a profile that is none, 3630033 when the sides do
// not hang together, and 671385 for everything else.
Owned CreatePathBody(const PathBodyInput&);
} // namespace KYR::Weld
