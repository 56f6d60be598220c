// Surfaces, and points and normals on faces.
#include "host/kernel/measure.h"
#include "host/kernel/table.h"
#include <BRepGProp.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <GeomLib.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <fmt/format.h>
#include <gp_Ax3.hxx>

using namespace KYR::Kernel;

// Makes and asks surfaces, and evaluates points, tangents and normals on them and on faces. The
// evaluations go through frame_at, which takes the derivatives and has normal_at make a normal
// even at a pole; point_on turns such a frame into a point with a unit tangent. What is asked of a
// surface keeps the surface's own normal, while what is asked of a face has it turned when the
// face is reversed. A checksum describes a face by its measures.
static Vector3 normal_at(const Handle(Geom_Surface) & surface, double u, double v, const gp_Vec& du, const gp_Vec& dv) {
    const gp_Vec n = du ^ dv;
    if (n.Magnitude() > 1e-9 * du.Magnitude() * dv.Magnitude() && n.Magnitude() > gp::Resolution())
        return occ_vector(n.Normalized());
    gp_Dir at_pole;
    return GeomLib::NormEstim(surface, {u, v}, 1e-9, at_pole) < 2 ? occ_vector(at_pole) : Vector3{};
}
static BV_face_frame frame_at(const Handle(Geom_Surface) & surface, double u, double v) {
    gp_Pnt p;
    gp_Vec du, dv;
    surface->D1(u, v, p, du, dv);
    return {occ_point(p), normal_at(surface, u, v, du, dv), occ_vector(du), occ_vector(dv)};
}
static BV_point_on point_on(const BV_face_frame& f, double u, double v) {
    // At a pole du may vanish; the tangent is then zero instead of a division by zero.
    const double l = length(f.du);
    return {f.point, l > 0 ? f.du / l : Vector3{}, f.normal, u, v};
}

BV_ENTITY_t BV_PLANE_create(const Point3& p, const Vector3& normal, const Vector3& x) {
    return occ_call("BV_PLANE_create", [&] {
        return occ_new_surface(new Geom_Plane(gp_Ax3(occ_point(p), occ_direction(normal), occ_direction(x))));
    });
}
BV_ENTITY_t BV_SPHERE_create(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius) {
    // Written as a negation so that a radius that is not a number is refused too.
    if (!(radius > BV_SESSION_ask_precision()))
        occ_raise("BV_SPHERE_create", BV_ERROR_bad_argument, "the radius is too small");
    return occ_call("BV_SPHERE_create", [&] {
        return occ_new_surface(
            new Geom_SphericalSurface(gp_Ax3(occ_point(centre), occ_direction(axis), occ_direction(ref)), radius));
    });
}

BV_ENTITY_t BV_FACE_ask_surf(BV_ENTITY_t face) {
    const Found f = find_of_class("BV_FACE_ask_surf", face, BV_CLASS::face);
    Table& t = Table::get();
    BV_ENTITY_t& surface = t.on_demand(f.body).surfaces[f.place];
    // The surface gets its entity when first asked for, and the slot of the face remembers it.
    // Asking again gives the same entity.
    if (surface == BV_ENTITY_null)
        surface = t.add_on_demand(f.body, Surface{BRep_Tool::Surface(TopoDS::Face(f.shape()))});
    return surface;
}
bool BV_FACE_is_reversed(BV_ENTITY_t face) { return occ_face(face).Orientation() == TopAbs_REVERSED; }
BV_interval_uv BV_FACE_find_uvbox(BV_ENTITY_t face) {
    const Found f = find_of_class("BV_FACE_find_uvbox", face, BV_CLASS::face);
    return f.pieces().uv_box_of(f.place);
}
bool BVP_FACE_is_planar(BV_ENTITY_t face) {
    // The shape decides, not the class: a B-surface that is flat within the precision counts as
    // planar.
    return GeomLib_IsPlanarSurface(occ_surface(face), BV_SESSION_ask_precision()).IsPlanar();
}

static BV_round round_of(const gp_Ax3& at, double radius) {
    return {occ_point(at.Location()), occ_vector(at.Direction()), occ_vector(at.XDirection()), radius};
}
BV_round BV_CYL_ask(BV_ENTITY_t surf) {
    const auto s = Handle(Geom_CylindricalSurface)::DownCast(occ_surface(surf));
    // The cast gives null for a surface of another class, and this is reported with the entity.
    if (s.IsNull()) occ_raise("BV_CYL_ask", BV_ERROR_wrong_class, {}, surf);
    return round_of(s->Position(), s->Radius());
}
BV_round BV_SPHERE_ask(BV_ENTITY_t surf) {
    const auto s = Handle(Geom_SphericalSurface)::DownCast(occ_surface(surf));
    if (s.IsNull()) occ_raise("BV_SPHERE_ask", BV_ERROR_wrong_class, {}, surf);
    return round_of(s->Position(), s->Radius());
}

// ---- points and normals -----------------------------------------------------------------------------------------

BV_point_on BV_SURF_eval_with_normal(BV_ENTITY_t surf, double u, double v) {
    return occ_call("BV_SURF_eval_with_normal", surf,
                    [&] { return point_on(frame_at(occ_surface(surf), u, v), u, v); });
}
Point2 BV_SURF_parameterise_vector(BV_ENTITY_t surf, const Point3& p) {
    return occ_call("BV_SURF_parameterise_vector", surf, [&] {
        const gp_Pnt2d uv =
            ShapeAnalysis_Surface(occ_surface(surf)).ValueOfUV(occ_point(p), BV_SESSION_ask_precision());
        return Point2{uv.X(), uv.Y()};
    });
}
BV_face_frame BVP_FACE_get_face_normal_and_uv_tangents(BV_ENTITY_t face, double u, double v) {
    return occ_call("BVP_FACE_get_face_normal_and_uv_tangents", face, [&] {
        BV_face_frame f = frame_at(occ_surface(face), u, v);
        // Only the normal is turned. The tangents stay those of the surface, so on a reversed face
        // du ^ dv points against the normal.
        if (BV_FACE_is_reversed(face)) f.normal = -f.normal;
        return f;
    });
}
BV_point_on BVP_FACE_GetMidFaceNormal(BV_ENTITY_t face) {
    const BV_interval_uv b = BV_FACE_find_uvbox(face);
    // This is the middle of the box in u and v, which need not lie on the face itself, for example
    // where there is a hole.
    const double u = b.u.middle(), v = b.v.middle();
    return point_on(BVP_FACE_get_face_normal_and_uv_tangents(face, u, v), u, v);
}
Vector3 BVP_FACE_evaluate_normal(BV_ENTITY_t face, const Point3& p) {
    // A plane has one normal everywhere, so any parameters do and the closest point need not be
    // searched.
    if (occ_surface(face)->IsKind(STANDARD_TYPE(Geom_Plane)))
        return BVP_FACE_get_face_normal_and_uv_tangents(face, 0, 0).normal;
    const auto c = BVP_FACE_closest_point(face, p);
    // Without a closest point the result is the zero vector, so callers can tell it from a real
    // normal.
    return c ? c->normal : Vector3{};
}

std::optional<BV_closest> BVP_FACE_eval_closest_pt_normal_on_faces(BV_span faces, const Point3& p) {
    const BV_range_r r = BV_range(faces, p);
    if (!r) return {};
    // The range gives places but no normals. Its first side holds the faces, so `a` names the face
    // that was nearest, with the parameters to evaluate there.
    const BV_face_frame f = BVP_FACE_get_face_normal_and_uv_tangents(r.a.entity, r.a.u, r.a.v);
    return BV_closest{r.a.entity, r.a.point, f.normal, r.distance, r.a.u, r.a.v};
}
std::optional<BV_closest> BVP_BODY_FindClosestFaceAndParameters(BV_ENTITY_t body, const Point3& p) {
    return BVP_FACE_closest_point(BV_BODY_ask_faces(body), p);
}

std::string BVP_TOPOL_checksum(BV_ENTITY_t face) {
    return occ_call("BVP_TOPOL_checksum", face, [&] {
        GProp_GProps p;
        BRepGProp::SurfaceProperties(occ_face(face), p);
        const gp_Pnt c = p.CentreOfMass();
        std::vector<double> lengths = each(BV_FACE_ask_edges(face), BVP_EDGE_GetLength);
        // Sorted, so that the order in which the edges are listed does not change the text.
        std::sort(lengths.begin(), lengths.end());
        // Rounded to 0.01 mm. Adding 0 makes a plain zero of a negative one.
        const auto rounded = [](double x) { return fmt::format("{:.0f} ", std::round(x * 1e5) + 0.0); };
        std::string text = std::to_string(static_cast<int>(BV_ENTITY_ask_class(BV_FACE_ask_surf(face)))) + " ";
        // The area is rounded to 1e-8 and lengths to 1e-5, in the same unit: an area of 0.0001
        // gives 10000, and an edge of 0.0254 gives 2540. The sign of the area is dropped, so that
        // it cannot tell two otherwise equal faces apart.
        text += fmt::format("{:.0f} ", std::round(std::abs(p.Mass()) * 1e8)) + rounded(c.X()) + rounded(c.Y()) +
                rounded(c.Z());
        for (const double l : lengths) text += rounded(l);
        return text;
    });
}
