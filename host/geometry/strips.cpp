// Curves moved straight on, or about an axis.
#include "host/geometry/strips.h"
#include "host/geometry/shapes.h"
#include "host/kernel/shape/sheet.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>

template <class Sweep, class... Motion> static BV_ENTITY_t swept(BV_ENTITY_t curve, const Motion&... motion) try {
    const BoundedCurve c = curve_of(curve);
    Sweep sweep(BRepBuilderAPI_MakeEdge(c.curve, c.first, c.last).Edge(), motion...);
    return sweep.IsDone() ? occ_new_body(KYR::Shape::sheet_of(KYR::Shape::faces_of(sweep.Shape()))) : BV_ENTITY_null;
} catch (const Standard_Failure&) { return BV_ENTITY_null; }

BV_ENTITY_t DrawnSheet(BV_ENTITY_t curve, const Vector3& way) {
    return swept<BRepPrimAPI_MakePrism>(curve, occ_vector(way));
}
BV_ENTITY_t TurnedSheet(BV_ENTITY_t curve, const Point3& centre, const Vector3& axis, double angle) {
    return swept<BRepPrimAPI_MakeRevol>(curve, gp_Ax1(occ_point(centre), occ_direction(axis)), angle);
}
