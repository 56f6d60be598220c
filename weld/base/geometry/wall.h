// On which wall of its plate a place lies. Both walls of a tube have a side that looks the same way: one outside, the
// other one within the tube.
#pragma once
#include "host/kernel/entity.h"

namespace KYR::Weld {
enum class Wall {
    only,  // the plate has no other one there, or as many in front as behind
    outer, // it looks away from the others,
    inner, // or at them
};
Wall WallAt(BV_ENTITY_t plate, const Point3& on_face, const Vector3& outwards); // in the space of the plate, in metres
} // namespace KYR::Weld
