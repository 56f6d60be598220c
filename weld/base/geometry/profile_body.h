// Bodies that profiles draw along a path: beads, and the cutters of prepared edges.
#pragma once
#include "host/geometry/curve.h"
#include "weld/base/geometry/owned.h"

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
    enum Method {
        sweep,             // in one go, by the kernel
        loft,              // smoothly through all stations
        loft_with_tangents // and true to the path where that turns sharply between them
    } method = loft;
    double tol = 0;
    bool flip = false; // mirrors the profiles at their y axis
    // Two and two belong together: between their places the first grows into the second.
    std::vector<PathProfile> profiles;
    tag_t path = 0;
    std::vector<PathStation> stations; // in the order of the path
};
struct PathBody {
    Owned body;
    BV_list end_edges; // of a loft along an open path: those of its first and last profile
};
} // namespace KYR::Weld

// In units of the part of the path. Closed profiles give a solid, open ones a sheet; corners of the path are mitred.
// Raises 3630147 for a profile that is none, 3630033 when the sides do not hang together, and 671385 for everything
// else.
KYR::Weld::PathBody FILLWELD_create_path_body(const KYR::Weld::PathBodyInput&);
// Of those curves that have a length; null when they do not hang together.
KYR::Weld::Owned FILLWELD_make_profile_wire(tag_span curves);
