// What the bevels of a joint leave open between its plates, told as the groove weld that fills it. In metres.
#pragma once
#include "weld/kinds/joint/joint.h"

namespace KYR::Weld::Bevels {
struct Opening {           // on one side of the plates
    Joints::Position at{}; // the upper or the lower bevel; the middle one of plates that are square all through
    std::string misfit{};  // why no groove weld has this shape; empty: one has
    int bevelled = 0;      // how many of the plates; a single bevel is on the second one
    std::array<tag_list, 2> faces{};  // on this side, as the assembly shows them
    std::array<tag_list, 2> behind{}; // on the other one
    std::array<double, 2> depth{};    // of each plate's bevel
    double angle = 0, chamfer = 0;    // in DEGREES, between the walls, and down to the thinner plate
    double root = 0;                  // between the roots of both bevels
    std::array<Joints::Side, 2> plates{Joints::Side::Second, Joints::Side::First}; // one that stands is the second here
    bool is_shared = false;            // both plates have given way for it, also where only one is bevelled
    double land = 0;                   // below them, which this weld fills, too
    std::array<double, 2> along{0, 1}; // the share of the joint that is this weld's, where others lie beside it
    bool is_folded = false;            // at a corner whose outer faces lean: a groove fits from face to face only
};
// The upper ones first; none where the plates touch with their square ends, unless they fold. The part of the joint is
// worked in.
std::vector<Opening> OpeningsOf(const Joint&, tag_t joint_curve);
} // namespace KYR::Weld::Bevels
