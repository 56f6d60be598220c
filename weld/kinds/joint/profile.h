// The bevel of one plate as a line across the joint, and the area of the weld that fills it.
//
// The plate lies at negative x and ends at x = 0; y runs through its thickness, from the upper chamfer to the lower
// one. For butt and corner joints y is 0 at the top of the profile, for all others at its root point.
#pragma once
#include "host/math/math.h"
#include "weld/kinds/joint/values.h"

namespace KYR::Weld::Joints {
// The bevel of such a plate is laid out from its root point on the target.
constexpr bool IsStanding(Type t) { return t == Type::Fillet || t == Type::Socket; }

struct ProfileOptions {
    bool extend = true;  // both ends go on for a fifth of the depth, so that it cuts through
    bool trim = false;   // what only runs along the plate's end is left out
    bool mirror = false; // in y
};
struct Profile {
    std::vector<Point2> points{};  // fewer than two: the plate has no bevel
    std::vector<Position> steps{}; // those that have a length, from the top
    bool trimmed = false;
    double depth = 0;
    double overhang = 0; // of a middle step that leans towards the other plate
    std::size_t arc = 0; // the point in the middle of a rounded line; 0: all are straight
    std::array<double, 2> between{-HUGE_VAL, HUGE_VAL}; // the depths that count, as of one half of a double bevel
};
// `bevel` and `other` are those of this plate and of the one that it is joined to; `tol` is in their units.
// The ends of all five steps, from the top; those that have no thickness begin where they end.
std::array<Point2, 6> EndsOfSteps(Type, const Bevel& bevel, const Bevel& other, double angle_between, double tol);
// A plate that is thicker than the one it butts tapers down to it with chamfers of its own. Nothing is welded there.
Bevel WithoutTapers(Bevel, const Bevel& other, double tol);
Profile ProfileOf(Type, const Bevel& bevel, const Bevel& other, double angle_between, ProfileOptions, double tol);

// Of both bevels and both fillets.
double WeldArea(Type, std::array<Bevel, 2>, const SegmentValues&, double tol);
} // namespace KYR::Weld::Joints
