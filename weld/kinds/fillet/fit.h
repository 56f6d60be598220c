// What counts as touching, and as worth a weld, where fillets of a size are wanted. In metres.
#pragma once

namespace KYR::Weld::Fillet {
struct Fit {    // of fillets that are wanted
    double leg; // of a larger one than 30 mm the builder says that it doesn't fit

    double play() const { return 0.0005 + leg / 10; }     // so near lies what is meant to touch, or to go on from it
    double most_play() const { return 0.0005 + leg / 5; } // in a corner of plates that touch elsewhere
};
// In legs.
inline constexpr double short_weld = 3; // nobody misses one along a rounding
inline constexpr double scrap = 2;      // nor one as short anywhere
inline constexpr double slim = 5.5;     // the end of so thin a plate stays free

// Plates are as thick as a round number of legs, and are measured by triangles and steps: else their place would
// decide.
inline constexpr double as_measured = 1.005;
inline bool is_at_most(double size, double limit) { return size <= as_measured * limit; }
} // namespace KYR::Weld::Fillet
