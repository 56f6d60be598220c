// Counts the walls of a plate along a line through one of them.
#include "weld/base/geometry/wall.h"
#include "host/geometry/tolerance.h"
#include "host/kernel/measure.h"
#include <algorithm>

namespace KYR::Weld {
Wall WallAt(BV_ENTITY_t plate, const Point3& on_face, const Vector3& outwards) {
    int sides_in_front = 0, sides_behind = 0; // the face itself may lie a little on either side of the place
    for (const BV_pick& side : BV_BODY_pick_faces(plate, on_face, outwards))
        ++(side.t > fine ? sides_in_front : sides_behind);
    const int in_front = sides_in_front / 2, behind = std::max(sides_behind - 1, 0) / 2;
    return in_front > behind ? Wall::inner : in_front < behind ? Wall::outer : Wall::only;
}
} // namespace KYR::Weld
