// The solids that are taken off a plate: the profile, closed on its waste side, drawn along each leg. In metres.
#pragma once
#include "weld/base/geometry/drawn_solid.h"
#include "weld/kinds/edgeprep/course.h"

namespace KYR::Weld::Bevels {
using Outline = std::vector<Point2>; // a polygon
struct CutterEnd {
    double extension = 0;
    std::optional<Boundary> boundary{};
};
struct CutterPlan {
    Outline outline;
    std::size_t arc = 0;             // the corner that is the middle of a rounded line; 0: none
    std::array<CutterEnd, 2> ends{}; // of an open course
    std::optional<Boundary> back{};  // of the plate, where other metal lies behind it
    tag_t feature = 0;               // that the new faces are labelled with
};
struct Cutters {
    OwnedList solids; // one for each leg; they are mitred at the corners
    // Places in rings and free-form ones, and beside them, with which the kernel may cut nothing, or too much, and not
    // tell.
    std::vector<Point3> inside, beside;
};
Cutters CuttersAlong(const Course&, const CutterPlan&);
struct PlateCut { // along a joint; without solids the plate stays as it is
    Cutters cutters{};
    double apart = 0; // how much longer it has to be to reach the other one all along
};
using PlateCuts = std::array<PlateCut, 2>;
// Raises when the body would not be sound afterwards, and when no cutter comes near it.
void Subtract(BV_ENTITY_t plate, const Cutters&);
} // namespace KYR::Weld::Bevels
