// "QVOpen.Point" and "QVOpen.PointCollection": plain points, and points that follow a face, an edge or a curve.
#include "host/feature/smart.h"
#include "host/geometry/given.h"
#include "host/jam/describe.h"
#include "host/om/update.h"
#include "host/part/part.h"

namespace Given = KYR::Given;

// What a point follows lies in the point's own part, in whose space its place is asked.
static tag_t followed(tag_t part, tag_t object) {
    if (!object) ERROR_raise(Fault::null_object, "There is nothing that the point could follow");
    if (PART_ask_part_of_object(object) != part)
        ERROR_raise(Fault::wrong_argument, "A point follows objects of its own part and of that part's components");
    return object;
}
static tag_t plain(tag_t part, Point3 at) {
    return Given::make_in(part, [&] { return ES_create_point_in_part(part, Given::point(at)); });
}
static tag_t on_face(tag_t part, tag_t face, Point3 near) {
    return Given::make_in(part, [&] {
        return POINT_create_on_surface(part, POINT_normalize_surf_parms(followed(part, face), Given::point(near)));
    });
}
static tag_t on_curve(tag_t part, tag_t curve, double fraction) {
    if (Given::number(fraction) < 0 || fraction > 1)
        ERROR_raise(Fault::wrong_argument, "A place on a curve lies between 0 and 1 of its length");
    return Given::make_in(part, [&] { return POINT_create_on_curve(part, followed(part, curve), fraction); });
}
// A point that is moved stops following what it has followed. What rests on it is built again with the next update.
static void move_point(KYR::POINT& point, Point3 to) {
    const tag_t t = point.ask_tag();
    if (SO_is_so(t))
        POINT_set_three_scalars(t, Given::point(to));
    else
        POINT_set_coordinates(t, Given::point(to));
    UPDATE_log_object_to_update(t);
}

namespace point {
#define JA_PREFIX HOST_POINT
CLASS(KYR::POINT, "QVOpen.DisplayableObject", 0, object)
PROPERTY(Coordinates, ES_ask_coordinates_of_point, move_point)
PROPERTY(IsCondemned, &B::is_condemned, &B::set_condemned) // it goes with the last object that refers to it
#undef JA_PREFIX
} // namespace point

namespace points {
#define JA_PREFIX HOST_POINT_COLLECTION
NAMED_CLASS(void, "QVOpen.PointCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreatePoint, plain, in("coordinates"), result("point", "QVOpen.Point"))
METHOD(CreatePointOnFace, on_face, in("face", "QVOpen.Face"), in("near"), result("point", "QVOpen.Point"))
METHOD(CreatePointOnCurve, on_curve, in("curve", "QVOpen.ICurve"), in("fraction"), result("point", "QVOpen.Point"))
#undef JA_PREFIX
} // namespace points
