// What counts as touching, and as worth a weld, where fillets of a size are wanted. In metres.
#pragma once

namespace KYR::Weld::Fillet {
struct Fit {    // of fillets that are wanted
    double leg; // of a larger one than 30 mm the builder says that it doesn't fit

    double play() const { return 0.0005 + leg / 10; }     // so near lies what is meant to touch, or to go on from it
    double most_play() const { return 0.0005 + leg / 5; } // in a corner of plates that touch elsewhere
};
inline constexpr double slim = 5.5; // legs: the end of so thin a plate stays free

// Plates are as thick as a round number of legs, and are measured by triangles and steps: else their place would
// decide.
inline constexpr double as_measured = 1.005;
inline bool is_at_most(double size, double limit) { return size <= as_measured * limit; }

// A stretch without a weld, by the place where it lies. So many legs of it nobody misses.
enum class Bare {
    between_welds = 1, // of one corner
    at_end = 2,        // or a weld by itself
    across = 3         // the end of a plate, or along a rounding
};
inline double most_bare(double leg, Bare where) { return static_cast<int>(where) * leg; }
inline bool is_missed(double length, double leg, Bare where) { return !is_at_most(length, most_bare(leg, where)); }
} // namespace KYR::Weld::Fillet
