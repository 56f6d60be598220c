// The legs of a weld in one plane across the joint. In metres.
#pragma once
#include "weld/kinds/fillet/plate_section.h"

namespace KYR::Weld::Fillet {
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

// The longest legs, up to these, for which the faces of the plates are wide enough at most places.
std::array<double, 2> legs_with_room(const std::array<BV_list, 2>& faces, const Path&,
                                     const std::array<double, 2>& at_most);

// From the root to the toes, as new curves of the work part; 0 when there is no room for them.
std::array<tag_t, 2> leg_curves(const std::array<PlateSection, 2>&, const std::array<double, 2>& lengths);
} // namespace KYR::Weld::Fillet
