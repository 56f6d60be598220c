// Directions, planes, axes, coordinate systems and curves: where they lie, and moving them.
#include "host/geometry/given.h"
#include "host/geometry/objects.h"
#include "host/jam/describe.h"
#include "host/om/update.h"

namespace Given = KYR::Given;

// What rests on a moved object is built again with the next update.
static void set_origin(KYR::POINT_AND_DIRECTION& o, Point3 p) {
    o.SetOrigin(Given::point(p));
    UPDATE_log_object_to_update(o.ask_tag());
}
static void set_direction(KYR::POINT_AND_DIRECTION& o, Vector3 v) {
    o.SetDirection(Given::direction(v));
    UPDATE_log_object_to_update(o.ask_tag());
}
static void move_csys(KYR::CSYS& c, Point3 p) {
    c.SetOrigin(Given::point(p));
    UPDATE_log_object_to_update(c.ask_tag());
}
static void turn_csys(KYR::CSYS& c, Matrix3 m) {
    c.SetAxes(Given::axes(m.x, m.y));
    UPDATE_log_object_to_update(c.ask_tag());
}

namespace direction {
#define JA_PREFIX HOST_DIRECTION
CLASS(KYR::DIRECTION, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Origin, DIRR_ask_point, set_origin)
PROPERTY(Vector, DIRR_ask_direction, set_direction)
#undef JA_PREFIX
} // namespace direction

namespace plane {
#define JA_PREFIX HOST_PLANE
CLASS(KYR::PLANE, "QVOpen.DisplayableObject", 0, object)
IMPLEMENTS("QVOpen.IPlane")
PROPERTY(Origin, DIRR_ask_point, set_origin)
PROPERTY(Normal, DIRR_ask_direction, set_direction)
#undef JA_PREFIX
} // namespace plane
namespace datum_plane {
#define JA_PREFIX HOST_DATUM_PLANE
CLASS(KYR::DATUM_PLANE, "QVOpen.DisplayableObject", 0, object)
IMPLEMENTS("QVOpen.IPlane")
PROPERTY(Origin, DIRR_ask_point, set_origin)
PROPERTY(Normal, DIRR_ask_direction, set_direction)
#undef JA_PREFIX
} // namespace datum_plane

namespace axis { // datum axes, and those that commands move about
#define JA_PREFIX HOST_AXIS
NAMED_CLASS(KYR::POINT_AND_DIRECTION, KYR::DATUM_AXIS::journalClass, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Point, DIRR_ask_point, set_origin)
PROPERTY(Direction, DIRR_ask_direction, set_direction)
#undef JA_PREFIX
} // namespace axis

namespace coordinate_system {
#define JA_PREFIX HOST_COORDINATE_SYSTEM
CLASS(KYR::CSYS, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Origin, ES_ask_csys_origin, move_csys)
PROPERTY(Orientation, ES_ask_matrix_values_of_entity, turn_csys)
#undef JA_PREFIX
} // namespace coordinate_system

namespace curve {
#define JA_PREFIX HOST_CURVE
CLASS(KYR::CURVE, "QVOpen.DisplayableObject", 0, object)
IMPLEMENTS("QVOpen.ICurve")
static const Class spline{"QVOpen.Spline", "QVOpen.Curve", 0,
                          __FILE__}; // as commands name a curve that they have fitted
#undef JA_PREFIX
} // namespace curve
