// Blocks, cylinders, cones, spheres and flat sheets.
#include "host/kernel/primitives.h"
#include "host/kernel/occ.h"
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <gp_Ax2.hxx>
#include <gp_Ax3.hxx>
#include <gp_Pln.hxx>

static gp_Ax2 frame(const Point3& origin, const Vector3& axis, const Vector3& ref) {
    return {occ_point(origin), occ_direction(axis), occ_direction(ref)};
}
static void need_positive(const char* function, std::initializer_list<double> lengths) {
    for (const double l : lengths)
        if (!(l > BV_SESSION_ask_precision())) occ_raise(function, BV_ERROR_bad_argument, "a length is too small");
}

BV_ENTITY_t BV_BODY_create_solid_block(const Point3& base_centre, const Vector3& axis, const Vector3& ref, double x,
                                       double y, double z) {
    need_positive("BV_BODY_create_solid_block", {x, y, z});
    return occ_call("BV_BODY_create_solid_block", [&] {
        gp_Ax2 at = frame(base_centre, axis, ref);
        at.Translate(gp_Vec(at.XDirection()) * (-x / 2) + gp_Vec(at.YDirection()) * (-y / 2));
        return occ_new_body(BRepPrimAPI_MakeBox(at, x, y, z).Solid());
    });
}

BV_ENTITY_t BV_BODY_create_solid_cyl(const Point3& base_centre, const Vector3& axis, const Vector3& ref, double radius,
                                     double height) {
    need_positive("BV_BODY_create_solid_cyl", {radius, height});
    return occ_call("BV_BODY_create_solid_cyl", [&] {
        return occ_new_body(BRepPrimAPI_MakeCylinder(frame(base_centre, axis, ref), radius, height).Solid());
    });
}

BV_ENTITY_t BV_BODY_create_solid_cone(const Point3& base_centre, const Vector3& axis, const Vector3& ref, double radius,
                                      double height, double half_angle) {
    need_positive("BV_BODY_create_solid_cone", {height});
    double top = radius + height * std::tan(half_angle);
    if (std::abs(top) < BV_SESSION_ask_precision()) top = 0; // it ends in its tip
    if (radius < 0 || top < 0 || std::max(radius, top) <= BV_SESSION_ask_precision())
        occ_raise("BV_BODY_create_solid_cone", BV_ERROR_bad_argument, "the cone passes its own tip");
    if (std::abs(top - radius) < BV_SESSION_ask_precision())
        return BV_BODY_create_solid_cyl(base_centre, axis, ref, radius, height);
    return occ_call("BV_BODY_create_solid_cone", [&] {
        return occ_new_body(BRepPrimAPI_MakeCone(frame(base_centre, axis, ref), radius, top, height).Solid());
    });
}

BV_ENTITY_t BV_BODY_create_solid_sphere(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius) {
    need_positive("BV_BODY_create_solid_sphere", {radius});
    return occ_call("BV_BODY_create_solid_sphere",
                    [&] { return occ_new_body(BRepPrimAPI_MakeSphere(frame(centre, axis, ref), radius).Solid()); });
}

BV_ENTITY_t BV_BODY_create_sheet_rectangle(const Point3& centre, const Vector3& normal, const Vector3& ref, double x,
                                           double y) {
    need_positive("BV_BODY_create_sheet_rectangle", {x, y});
    return occ_call("BV_BODY_create_sheet_rectangle", [&] {
        const gp_Pln plane(gp_Ax3(frame(centre, normal, ref)));
        return occ_new_body(BRepBuilderAPI_MakeFace(plane, -x / 2, x / 2, -y / 2, y / 2).Face());
    });
}
