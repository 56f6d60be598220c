// The legs of a weld in one plane across the joint. In metres.
#pragma once
#include "weld/kinds/fillet/plate_section.h"

namespace KYR::Weld::Fillet {
struct Task;
struct Joint;
struct Path;

// The weld's face is a straight line across the joint, one throat away from the root and square to the way there.
struct Throat {
    double size;
    Point3 root;
    bool along_first = false; // the way leads along the first plate, not midway between both
};
struct Legs {
    std::array<double, 2> length; // along the plates
    bool exact; // else the face misses a plate, and they are those between flat plates at a right angle
};
std::optional<Legs> legs_for(const Throat&,
                             const std::array<PlateSection, 2>&); // none: a plate is smaller than the throat

// The longest for which the plates are wide enough at most places. None when they follow from a throat, when those
// asked for fit, or when nothing does.
enum class RoomAlong { longest_edge, any_edge }; // the first one that is too narrow
std::optional<std::array<double, 2>> fitting_legs(const Task&, const Joint&, const Path&, RoomAlong);

// From the root to the toes, as new curves of the work part; 0 when there is no room for them.
std::array<tag_t, 2> leg_curves(const std::array<PlateSection, 2>&, const std::array<double, 2>& lengths);
} // namespace KYR::Weld::Fillet
