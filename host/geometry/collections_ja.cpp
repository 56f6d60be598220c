// What a script draws in a part: lines, arcs, splines, directions, planes, axes and coordinate systems.
//
//     var line = QVOpen.CurveCollection(part).CreateLine({X: 0, Y: 0, Z: 0}, {X: 100, Y: 0, Z: 0});
#include "host/geometry/axis.h"
#include "host/geometry/given.h"
#include "host/geometry/make_curve.h"
#include "host/jam/describe.h"

namespace Given = KYR::Given;

// Does not return, so the code behind a failed check can rely on the rule that was checked.
[[noreturn]] static void refuse(const char* why) { ERROR_raise(Fault::wrong_argument, why); }
// The length, in units of the part, up to which two points count as one. Lines and arcs are
// measured against it before they are made.
static double shortest(tag_t part) { return fine * PART_ask_bv_scale_factors(part).to_part; }

static tag_t line(tag_t part, Point3 from, Point3 to) {
    return Given::make_in(part, [&] {
        if (distance(Given::point(from), Given::point(to)) <= shortest(part)) refuse("A line needs two different ends");
        return ES_create_line_in_part(part, from, to);
    });
}
// The angles are in degrees, from x towards y.
static tag_t arc(tag_t part, Point3 centre, Vector3 x, Vector3 y, double radius, double start, double end) {
    return Given::make_in(part, [&] {
        // The radius has to be known as positive before the next check, which reads the sign of
        // the sweep from a product with it.
        if (Given::number(radius) <= shortest(part)) refuse("An arc needs a radius");
        const double sweep = Given::number(end) - Given::number(start);
        // The product is the length of the arc, so this one comparison refuses arcs that are too
        // short and those that run backwards. From 350 to 10 the sweep is -340 and is refused; the
        // same arc is written as 350 to 370. The small allowance above 360 lets a full circle
        // through in spite of rounding.
        if (radius * sweep * degrees <= shortest(part) || sweep > 360 + 1e-9)
            refuse("An arc ends behind its start, by 360 degrees at most");
        return ES_create_arc({Given::axes(x, y), Given::point(centre), radius, start * degrees, end * degrees});
    });
}
static tag_t arc_through(tag_t part, Point3 start, Point3 on, Point3 end) {
    return Given::make_in(part, [&] {
        const Point3 a = Given::point(start), b = Given::point(on), c = Given::point(end);
        // The distance from end to start counts as well, so a full circle cannot be asked for by
        // giving the same point twice.
        if (std::min({distance(a, b), distance(b, c), distance(c, a)}) <= shortest(part))
            refuse("An arc needs three different points");
        return OPTCRV_create_arc_thru_3points(a, b, c);
    });
}
static tag_t spline(tag_t part, std::vector<Point3> points, bool closed) {
    return Given::make_in(part, [&] {
        // The returned points are not used; the spline is fitted through the points as they were
        // given.
        for (const Point3& p : points) Given::point(p);
        // Too few points give 0 without a call to the fit, and so share the refusal below with a
        // fit that finds no curve. Two points will do for an open spline, but a closed one stops
        // here with them.
        const tag_t made = points.size() < (closed ? 3u : 2u) ? 0 : BCRVFIT_thru_pts_slopes(points, {}, closed);
        if (!made) refuse("A spline needs two different points, and a closed one three");
        return made;
    });
}
// Serves directions, axes, planes and datums alike: T needs SetOrigin and SetDirection, and for a
// plane the direction is its normal. Both inputs are read before the object is created, so an
// error raised for either leaves no half-filled object in the part.
template <class T> static T* directed(tag_t part, Point3 origin, Vector3 vector) {
    const Point3 at = Given::point(origin);
    const Vector3 direction = Given::direction(vector);
    T* o = KYR::OM::create<T>(PART_ask(part).ask_tag());
    o->SetOrigin(at);
    o->SetDirection(direction);
    return o;
}
static tag_t csys(tag_t part, Point3 origin, Vector3 x, Vector3 y) {
    return Given::make_in(part, [&] { return ES_create_csys(Given::point(origin), Given::axes(x, y)); });
}

namespace curves {
// Each block sets its own prefix and takes it away again, since a macro cannot be given a
// different value while the old one stands. The namespaces keep blocks apart that use the same
// method name, as planes and datums do with CreatePlane.
#define JA_PREFIX HOST_CURVE_COLLECTION
// The in() names of a method follow the parameters of its function after part, in the same order.
// Whoever changes the parameters of line or arc has to change the list here with them.
NAMED_CLASS(void, "QVOpen.CurveCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreateLine, line, in("start"), in("end"), result("line", "QVOpen.Curve"))
METHOD(CreateArc, arc, in("centre"), in("xdirection"), in("ydirection"), in("radius"), in("startangle"), in("endangle"),
       result("arc", "QVOpen.Curve"))
METHOD(CreateArcThroughPoints, arc_through, in("start"), in("on"), in("end"), result("arc", "QVOpen.Curve"))
METHOD(CreateSpline, spline, in("points"), in("closed"), result("spline", "QVOpen.Curve"))
#undef JA_PREFIX
} // namespace curves

namespace directions {
#define JA_PREFIX HOST_DIRECTION_COLLECTION
NAMED_CLASS(void, "QVOpen.DirectionCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreateDirection, directed<KYR::DIRECTION>, in("origin"), in("vector"), result("direction"))
#undef JA_PREFIX
} // namespace directions

namespace axes {
#define JA_PREFIX HOST_AXIS_COLLECTION
NAMED_CLASS(void, "QVOpen.AxisCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreateAxis, directed<KYR::AXIS>, in("point"), in("direction"), result("axis"))
#undef JA_PREFIX
} // namespace axes

namespace planes {
#define JA_PREFIX HOST_PLANE_COLLECTION
NAMED_CLASS(void, "QVOpen.PlaneCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreatePlane, directed<KYR::PLANE>, in("origin"), in("normal"), result("plane"))
#undef JA_PREFIX
} // namespace planes

namespace datums {
// The same function as for plain planes and axes; the type handed to the template makes the
// difference.
#define JA_PREFIX HOST_DATUM_COLLECTION
NAMED_CLASS(void, "QVOpen.DatumCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreatePlane, directed<KYR::DATUM_PLANE>, in("origin"), in("normal"), result("plane"))
METHOD(CreateAxis, directed<KYR::DATUM_AXIS>, in("point"), in("direction"), result("axis"))
#undef JA_PREFIX
} // namespace datums

namespace coordinate_systems {
#define JA_PREFIX HOST_COORDINATE_SYSTEM_COLLECTION
NAMED_CLASS(void, "QVOpen.CoordinateSystemCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(CreateCoordinateSystem, csys, in("origin"), in("xdirection"), in("ydirection"),
       result("csys", "QVOpen.CoordinateSystem"))
#undef JA_PREFIX
} // namespace coordinate_systems
