// Where the profile of a bevel stands on its way along the plate's edge. In metres.
#pragma once
#include "weld/kinds/edgeprep/plate_edge.h"
#include "weld/kinds/joint/plates.h"

namespace KYR::Weld::Bevels {
struct Frame {
    Point3 on_path, origin; // the origin of a standing plate is its root point, on the target
    Vector3 onwards;        // along the path
    Vector3 x, y;           // out of the plate's end, and into the plate from its mold face
    // Beyond that depth its points lie aside, by so much for each metre: see KeepRoundingsOpen.
    double narrow = HUGE_VAL;
    Vector3 aside{};
    Point3 At(const Point2& p) const { return origin + x * p.x + y * p.y + aside * std::max(0., p.y - narrow); }
    Point3 OnMoldFace() const { return origin - y * dot(origin - on_path, y); } // a flange begins there
};
using Leg = std::vector<Frame>; // along one smooth edge; two at least

struct Course {
    std::vector<Leg> legs;
    bool closed = false;
    // ---- of a standing plate
    bool mirror = false;             // its mold face is the upper one of a leaning plate, and has the lower steps
    double depth = 0;                // at which its root lies, from the side that has the first step
    bool touching = true;            // it reaches its target
    double gap = 0;                  // the widest one, with what the leaning adds to it
    std::optional<Vector3> branch{}; // of a tube: along its walls
    double Apart() const { return touching ? 0 : gap + 50 * fine; } // by which the plate reaches it for certain
};
Joints::PlateAngle AngleBetween(const PlateEdge&, const Faces& other);

Course GetGroovePath(const PlateEdge&);
// Where the plates fit badly the path lies on one of them only. The other is bevelled from its own edge all the same.
void MoveOntoPlate(Course&, const PlateEdge&);
// `upper` and `lower` are the depths on both sides of the root point. What misses the target by 5 mm is left out.
Course GetFilletPath(const PlateEdge&, double upper, double lower);
Course GetFilletPath(const Joint&, tag_t curve); // for its first side, as the joint's part sees it
// Inside a tube whose corners are sharp there, or nearly, the lines of a profile that ends so deep would cross. Short
// of the axis of each rounding they go on as in a mitre, and the walls beside it become narrower.
void KeepRoundingsOpen(Course&, double deepest);

// New curves of the work part, one behind the other; a curve without corners above the angle (DEGREES) gives one copy.
tag_list SplitCurveAtCornerPoints(tag_t curve, double angle);
} // namespace KYR::Weld::Bevels
