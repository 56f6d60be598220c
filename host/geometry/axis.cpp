// Axes of a point and a direction.
#include "host/geometry/axis.h"
#include "host/geometry/given.h"

// Makes an axis in a part; the direction is checked before the object is created, so a refused
// vector leaves nothing behind.
OM_REGISTER(KYR::AXIS, 0, 0, "geometry", 1)

KYR::AXIS& AXIS_create(tag_t part, const Point3& point, const Vector3& vector) {
    const Vector3 direction = KYR::Given::direction(vector);
    auto& axis = *KYR::OM::create<KYR::AXIS>(part);
    axis.SetOrigin(point);
    axis.SetDirection(direction);
    return axis;
}
