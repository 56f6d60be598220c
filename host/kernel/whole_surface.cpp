// How far the surface of a face is taken in each of its two directions.
#include "host/kernel/whole_surface.h"
#include "host/kernel/modify.h"
#include "host/kernel/occ.h"
#include <Geom_ConicalSurface.hxx>
#include <Precision.hxx>

static BV_interval widened(BV_interval face, BV_interval surface, double period, double near) {
    const double half = (face.high - face.low) / 2;
    if (!period)
        return {Precision::IsInfinite(surface.low) ? face.low - half : surface.low,
                Precision::IsInfinite(surface.high) ? face.high + half : surface.high};
    near += period * std::round((face.middle() - near) / period);
    const double almost_half_a_turn = 0.49 * period;
    const BV_interval both{std::max(face.low - half, near - almost_half_a_turn),
                           std::min(face.high + half, near + almost_half_a_turn)};
    return both.low < both.high ? both : face;
}

BV_ENTITY_t BV_FACE_make_surface_sheet(BV_ENTITY_t face, const Point3& near) {
    const auto [surf, reversed] = BV_FACE_ask_oriented_surf(face);
    const Handle(Geom_Surface) surface = occ_surface(surf);
    const BV_interval_uv own = BV_FACE_find_uvbox(face);
    const Point2 foot = BV_SURF_parameterise_vector(surf, near);
    BV_interval_uv all;
    surface->Bounds(all.u.low, all.u.high, all.v.low, all.v.high);
    BV_interval_uv box{widened(own.u, all.u, surface->IsUPeriodic() ? surface->UPeriod() : 0, foot.x),
                       widened(own.v, all.v, surface->IsVPeriodic() ? surface->VPeriod() : 0, foot.y)};
    if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface)) { // it ends at its tip
        const double tip = -cone->RefRadius() / std::sin(cone->SemiAngle());
        if (tip < own.v.middle())
            box.v.low = std::max(box.v.low, tip);
        else
            box.v.high = std::min(box.v.high, tip);
    }
    const BV_ENTITY_t sheet = BV_SURF_make_sheet_body(surf, box);
    if (reversed) BV_BODY_reverse_orientation(sheet);
    return sheet;
}
