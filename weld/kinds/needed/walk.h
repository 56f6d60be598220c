// The corners along the edges of two plates that touch, in short stretches. In metres.
#pragma once
#include "weld/kinds/needed/skin.h"

namespace KYR::Weld::Needed {
inline constexpr std::array both{0, 1}; // plates
struct Spot {                           // a short stretch of a corner
    Point3 root, at;                    // at: within the fillet that fits there
    Vector3 along;
    double length;
    bool is_on_round;          // on an edge that goes round a bar or pipe
    bool is_narrow;            // a plate ends within the leg
    bool is_in_slit = false;   // that is narrower than the leg, beside a further plate
    bool is_apart = false;     // above a slit that a fillet closes when it is asked to: they touch elsewhere
    std::array<int, 2> face{}; // of either plate
    std::array<Vector3, 2> way{}, normal{}; // of it: away from the root, and out of the plate
    bool is_welded = false;
    bool is_end = false;         // across the narrow end of a plate
    double to_groove = HUGE_VAL; // from the root to a groove weld between the plates
    int standing = -1;           // the plate that ends there, and has the other below it; -1: both end there
};
using Spots = std::vector<Spot>;
double length_of(const Spots&);
bool lie_beside(const Spot&, const Spot&); // one goes on from the other
std::vector<Spots> pieces_of(const Spots&);

// The border of a side hangs so far over a rounding that a fillet there is no longer due, but a flared groove. A usual
// gap is closed; beyond that the face of the fillet has to meet the rounding from outside.
bool IsOverFlare(const Skin& ground, const Point3& border, const Vector3& up, const Vector3& out, const Fit&);
Spots SpotsBetween(const Skin&, const Skin& other, const Fit&, Skins& beside);
} // namespace KYR::Weld::Needed
