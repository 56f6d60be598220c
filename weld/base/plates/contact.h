// Whether two faces lie on each other or opposite to each other, and not just near. In metres.
#pragma once
#include "weld/base/plates/candidates.h"

namespace KYR::Weld {
enum class Facing {
    alike,   // both normals point the same way: a plate and what was picked of it
    against, // a weld and the plate that it lies on
    either,  // a weld and a sheet, which has no inside
};
struct ContactTest {
    double reach; // the widest gap
    double angle; // DEGREES; the normals may differ by about half of it
    Facing facing;
    std::span<const Point3>
        course{}; // places along the weld, one of which has to lie above the candidate; may be empty
};
struct Contact {
    double gap;
    bool flush; // they are parallel where they are nearest, and do not only meet at an angle
};
// The gap between them; nothing when they don't face each other, or have no more than a border in common.
std::optional<Contact> ContactBetween(const ShownFace& searched, const ShownFace& candidate, const ContactTest&);
} // namespace KYR::Weld
