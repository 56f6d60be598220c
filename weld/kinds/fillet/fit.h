// What counts as touching, and as worth a weld, where fillets of a size are wanted. In metres.
#pragma once

namespace KYR::Weld::Fillet {
struct Fit {    // of fillets that are wanted
    double leg; // of a larger one than 30 mm the builder says that it doesn't fit
    double gap; // a usual one between plates that are meant to touch

    double most() const { return 0.0005 + leg / 5; } // in a corner of plates that touch elsewhere
};
// In legs. Plates are as thick as a round number of them: with that for a limit their place would decide.
inline constexpr double short_weld = 3.03; // nobody misses one along a rounding
inline constexpr double scrap = 2.02;      // nor one as short anywhere
} // namespace KYR::Weld::Fillet
