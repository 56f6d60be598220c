// Bodies that many tests start from: plates, tubes, folded and doubly curved sheets. Metres.
#pragma once
#include "host/kernel/occ.h"
#include "host/kernel/primitives.h"
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <numbers>

namespace shapes {
// Its top lies at z = 0, round the origin.
inline BV_ENTITY_t slab(double x, double y, double thickness) {
    return BV_BODY_create_solid_block({0, 0, -thickness}, {0, 0, 1}, {1, 0, 0}, x, y, thickness);
}
// The wall alone, standing on the origin.
inline BV_ENTITY_t tube(double radius, double height) {
    const Handle(Geom_Surface) wall = new Geom_CylindricalSurface(gp_Ax3(gp::XOY()), radius);
    return occ_new_body(BRepBuilderAPI_MakeFace(wall, 0, 2 * std::numbers::pi, 0, height, 1e-7).Face());
}
// A polyline swept along a direction: one flat face for each of its lines, with sharp bends between them.
inline BV_ENTITY_t folded_sheet(const std::vector<Point3>& profile, const Vector3& along) {
    BRepBuilderAPI_MakePolygon line;
    for (const Point3& p : profile) line.Add(occ_point(p));
    return occ_new_body(BRepPrimAPI_MakePrism(line.Wire(), occ_vector(along)).Shape());
}
// A flat outline swept along a direction.
inline BV_ENTITY_t prism(const std::vector<Point3>& outline, const Vector3& along) {
    BRepBuilderAPI_MakePolygon line;
    for (const Point3& p : outline) line.Add(occ_point(p));
    line.Close();
    return occ_new_body(BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(line.Wire()).Face(), occ_vector(along)).Shape());
}
// A square panel round the origin, raised in the middle and twisted: curved in both directions, and nowhere a simple
// form.
inline BV_ENTITY_t free_form_panel(double size, double height) {
    constexpr int n = 7;
    TColgp_Array2OfPnt points(1, n, 1, n);
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) {
            const double x = 2.0 * i / (n - 1) - 1, y = 2.0 * j / (n - 1) - 1;
            points(i + 1, j + 1) =
                gp_Pnt(x * size / 2, y * size / 2, height * ((1 - x * x) * (1 - y * y) + 0.2 * x * y));
        }
    const Handle(Geom_BSplineSurface) surface =
        GeomAPI_PointsToBSplineSurface(points, 3, 8, GeomAbs_C2, 1e-6).Surface();
    return occ_new_body(BRepBuilderAPI_MakeFace(surface, 1e-7).Face());
}
}
