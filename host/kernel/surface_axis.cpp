// Cylinders and cones tell their axis alike.
#include "host/kernel/surface_axis.h"
#include "host/kernel/occ.h"
#include <GeomAdaptor_Surface.hxx>

std::optional<BV_line> BV_FACE_ask_axis(BV_ENTITY_t face) {
    const GeomAdaptor_Surface surface(occ_surface(face));
    if (surface.GetType() != GeomAbs_Cylinder && surface.GetType() != GeomAbs_Cone) return {};
    const gp_Ax1 axis = surface.GetType() == GeomAbs_Cone ? surface.Cone().Axis() : surface.Cylinder().Axis();
    return BV_line{occ_point(axis.Location()), occ_vector(axis.Direction())};
}
