// Points, directions, planes, axes and coordinate systems: made by their collections in a part, and moved.
#include "host/geometry/objects.h"
#include "host/jam/describe.h"

static Vector3 unit(Vector3 v) {
    if (VEC3_unitize(v) == 0) ERROR_raise(Fault::wrong_argument, "A direction needs a length");
    return v;
}
template <class T> static T* make(tag_t part, const Point3& origin, const Vector3& direction) {
    const Vector3 d = unit(direction);
    T* o = KYR::OM::create<T>(part);
    o->SetOrigin(origin);
    o->SetDirection(d);
    return o;
}
static void set_direction(KYR::POINT_AND_DIRECTION& o, Vector3 v) { o.SetDirection(unit(v)); }

namespace point {
#define JA_PREFIX HOST_POINT
CLASS(KYR::POINT, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Coordinates, ES_ask_coordinates_of_point, POINT_set_coordinates)
#undef JA_PREFIX
} // namespace point
namespace points {
#define JA_PREFIX HOST_POINT_COLLECTION
NAMED_CLASS(void, "QVOpen.PointCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreatePoint, ES_create_point_in_part, in("coordinates"), result("point", "QVOpen.Point"))
#undef JA_PREFIX
} // namespace points

namespace direction {
#define JA_PREFIX HOST_DIRECTION
CLASS(KYR::DIRECTION, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Origin, DIRR_ask_point, &B::SetOrigin)
PROPERTY(Vector, DIRR_ask_direction, set_direction)
#undef JA_PREFIX
} // namespace direction
namespace directions {
#define JA_PREFIX HOST_DIRECTION_COLLECTION
NAMED_CLASS(void, "QVOpen.DirectionCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreateDirection, make<KYR::DIRECTION>, in("origin"), in("vector"), result("direction"))
#undef JA_PREFIX
} // namespace directions

namespace plane {
#define JA_PREFIX HOST_PLANE
CLASS(KYR::PLANE, "QVOpen.DisplayableObject", 0, object)
IMPLEMENTS("QVOpen.IPlane")
PROPERTY(Origin, DIRR_ask_point, &B::SetOrigin)
PROPERTY(Normal, DIRR_ask_direction, set_direction)
#undef JA_PREFIX
} // namespace plane
namespace planes {
#define JA_PREFIX HOST_PLANE_COLLECTION
NAMED_CLASS(void, "QVOpen.PlaneCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreatePlane, make<KYR::PLANE>, in("origin"), in("normal"), result("plane"))
#undef JA_PREFIX
} // namespace planes
namespace datum_plane {
#define JA_PREFIX HOST_DATUM_PLANE
CLASS(KYR::DATUM_PLANE, "QVOpen.DisplayableObject", 0, object)
IMPLEMENTS("QVOpen.IPlane")
PROPERTY(Origin, DIRR_ask_point, &B::SetOrigin)
PROPERTY(Normal, DIRR_ask_direction, set_direction)
#undef JA_PREFIX
} // namespace datum_plane

namespace axis {
#define JA_PREFIX HOST_AXIS
CLASS(KYR::DATUM_AXIS, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Point, DIRR_ask_point, &B::SetOrigin)
PROPERTY(Direction, DIRR_ask_direction, set_direction)
#undef JA_PREFIX
} // namespace axis

namespace csys {
#define JA_PREFIX HOST_COORDINATE_SYSTEM
CLASS(KYR::CSYS, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Origin, ES_ask_csys_origin, es4520)
PROPERTY(Orientation, ES_ask_matrix_values_of_entity, ES_replace_matrix_of_entity)
#undef JA_PREFIX
} // namespace csys

namespace curve {
#define JA_PREFIX HOST_CURVE
CLASS(KYR::CURVE, "QVOpen.DisplayableObject", 0, object)
IMPLEMENTS("QVOpen.ICurve")
#undef JA_PREFIX
} // namespace curve
