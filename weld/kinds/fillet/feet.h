// The feet of plates: faces whose border rests on another plate. Round a foot rise the sides that are welded.
#pragma once
#include "weld/kinds/fillet/plate_sides.h"
#include "weld/kinds/joint/foot.h"

namespace KYR::Weld::Fillet {
struct Foot {
    Sides faces, below;
    double covered = 0;      // the share of its border that rests there
    bool is_upright = false; // its plate is much higher than it is thick
    // The narrow ends of an upright plate stay free. A bar, tube, profile or pad has none.
    Vector3 along{};
    BV_list across{};

    bool has_end(const Side&) const;
};
struct Standing { // a plate on another one
    const Plate *plate, *other;
    std::vector<Foot> feet{}; // none: it doesn't stand there
    double covered = 0;       // of the best one
    bool is_upright = false;  // one of them
};
enum class Rest { whole, part }; // `part`: it laps over the other with a part of a side
// `contacts`: the faces of the first plate, and those of the other one, that lie on each other.
Standing stand(const Plate&, const Plate& other, const Joints::Feet& contacts, Rest, const Fit&);
} // namespace KYR::Weld::Fillet
