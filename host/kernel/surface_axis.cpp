// Cylinders and cones tell their axis alike. All surfaces tell how they bend.
#include "host/kernel/surface_axis.h"
#include "host/kernel/occ.h"
#include <GeomAdaptor_Surface.hxx>
#include <GeomLProp_SLProps.hxx>

// The type is tested first because Cone() and Cylinder() raise on a surface of another kind; a
// plane or torus gives nothing.
std::optional<BV_line> BV_FACE_ask_axis(BV_ENTITY_t face) {
    const GeomAdaptor_Surface surface(occ_surface(face));
    if (surface.GetType() != GeomAbs_Cylinder && surface.GetType() != GeomAbs_Cone) return {};
    const gp_Ax1 axis = surface.GetType() == GeomAbs_Cone ? surface.Cone().Axis() : surface.Cylinder().Axis();
    return BV_line{occ_point(axis.Location()), occ_vector(axis.Direction())};
}
double BV_FACE_ask_tightest_radius(BV_ENTITY_t face, const Point3& near) {
    const Point2 uv = BV_SURF_parameterise_vector(BV_FACE_ask_surf(face), near);
    GeomLProp_SLProps at(occ_surface(face), uv.x, uv.y, 2, 1e-9);
    const double bend =
        at.IsCurvatureDefined() ? std::max(std::abs(at.MinCurvature()), std::abs(at.MaxCurvature())) : 0;
    // Bends of 1e-9 or less count as flat. A cylinder of radius 5 bends by 0 and 0.2, so the
    // answer is 1 / 0.2 = 5.
    return bend > 1e-9 ? 1 / bend : HUGE_VAL;
}
