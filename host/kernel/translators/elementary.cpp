// Surfaces and curves are taken for what they are by places on them, which have to lie on the simple form within a
// millionth of their extent.
#include "host/kernel/translators/elementary.h"
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomToStep_MakeCircle.hxx>
#include <GeomToStep_MakeCylindricalSurface.hxx>
#include <GeomToStep_MakeLine.hxx>
#include <GeomToStep_MakePlane.hxx>
#include <GeomToStep_MakeToroidalSurface.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Precision.hxx>
#include <StepGeom_BSplineCurve.hxx>
#include <StepGeom_BSplineSurface.hxx>
#include <StepGeom_Circle.hxx>
#include <StepGeom_CylindricalSurface.hxx>
#include <StepGeom_Line.hxx>
#include <StepGeom_Plane.hxx>
#include <StepGeom_SurfaceCurve.hxx>
#include <StepGeom_SweptSurface.hxx>
#include <StepGeom_ToroidalSurface.hxx>
#include <StepGeom_Vector.hxx>
#include <StepShape_EdgeCurve.hxx>
#include <StepShape_FaceSurface.hxx>
#include <StepToGeom.hxx>
#include <algorithm>
#include <gce_MakeCirc.hxx>
#include <gp_Cylinder.hxx>
#include <gp_Pln.hxx>
#include <vector>

namespace {
// So dense that no smooth piece has a bump between two places.
int steps_for(int pieces) { return std::max(8, 4 * pieces); }

// ---- curves -------------------------------------------------------------------------------------------------------

template <class Distance> bool lie_on(const std::vector<gp_Pnt>& points, double size, const Distance& distance) {
    return std::ranges::all_of(points, [&](const gp_Pnt& p) { return distance(p) <= 1e-6 * size; });
}
// It runs the same way.
Handle(StepGeom_Curve) elementary(const Handle(StepGeom_Curve) & told) {
    const auto spline = Handle(StepGeom_BSplineCurve)::DownCast(told);
    const Handle(Geom_BSplineCurve) curve = spline ? StepToGeom::MakeBSplineCurve(spline) : nullptr;
    if (!curve) return nullptr;
    std::vector<gp_Pnt> points;
    const int steps = steps_for(GeomAdaptor_Curve(curve).NbIntervals(GeomAbs_CN));
    const double first = curve->FirstParameter(), range = curve->LastParameter() - first;
    for (int i = 0; i <= steps; ++i) points.push_back(curve->Value(first + range * i / steps));
    double size = 0;
    for (const gp_Pnt& p : points) size = std::max(size, p.Distance(points[0]));
    if (size < gp::Resolution()) return nullptr;
    if (points[0].Distance(points.back()) > size / 2) {
        const gp_Lin line(points[0], gp_Vec(points[0], points.back()));
        if (lie_on(points, size, [&](const gp_Pnt& p) { return line.Distance(p); }))
            return Handle(StepGeom_Curve)(GeomToStep_MakeLine(line).Value());
    }
    const gce_MakeCirc found(points[0], points[static_cast<std::size_t>(steps) / 4],
                             points[static_cast<std::size_t>(steps) / 2]);
    if (!found.IsDone()) return nullptr;
    const gp_Circ circle = found.Value();
    if (!lie_on(points, size, [&](const gp_Pnt& p) { return circle.Distance(p); })) return nullptr;
    return Handle(StepGeom_Curve)(GeomToStep_MakeCircle(circle).Value());
}

// Some systems give the vector of a line the length of the edge, and the library takes a line with a very short one for
// none, though only its way counts.
void lengthen(const Handle(StepGeom_Line) & line) {
    if (line->Dir() && line->Dir()->Magnitude() > 0 && line->Dir()->Magnitude() < 1e-3) line->Dir()->SetMagnitude(1);
}

// ---- surfaces -----------------------------------------------------------------------------------------------------

struct Place {
    gp_Pnt point;
    gp_Dir normal;
};
std::vector<Place> places_on(const Handle(Geom_Surface) & surface) {
    double u0 = 0, u1 = 0, v0 = 0, v1 = 0;
    surface->Bounds(u0, u1, v0, v1);
    if (Precision::IsInfinite(u0) || Precision::IsInfinite(u1)) u0 = 0, u1 = 1;
    if (Precision::IsInfinite(v0) || Precision::IsInfinite(v1)) v0 = 0, v1 = 1;
    const GeomAdaptor_Surface whole(surface, u0, u1, v0, v1);
    const int u_steps = steps_for(whole.NbUIntervals(GeomAbs_CN)), v_steps = steps_for(whole.NbVIntervals(GeomAbs_CN));
    std::vector<Place> places;
    for (int i = 0; i <= u_steps; ++i)
        for (int k = 0; k <= v_steps; ++k) {
            gp_Pnt p;
            gp_Vec along_u, along_v;
            surface->D1(u0 + (u1 - u0) * i / u_steps, v0 + (v1 - v0) * k / v_steps, p, along_u, along_v);
            const gp_Vec normal = along_u.Crossed(along_v);
            if (normal.Magnitude() < gp::Resolution()) return {}; // it ends in a point
            places.push_back({p, normal});
        }
    return places;
}
struct Elementary {
    Handle(StepGeom_Surface) surface{};
    bool is_turned = false; // its normals point the other way
};
// The bend of a pipe, told as a circle that goes round an axis in its own plane.
Elementary bend_of(const Handle(Geom_SurfaceOfRevolution) & told, const std::vector<Place>& places, double size) {
    const GeomAdaptor_Curve outline(told->BasisCurve());
    if (outline.GetType() != GeomAbs_Circle) return {};
    const gp_Circ circle = outline.Circle();
    const gp_Lin axis(told->Axis());
    const gp_Pnt middle = axis.Location().Translated(gp_Vec(axis.Direction()) *
                                                     gp_Vec(axis.Location(), circle.Location()).Dot(axis.Direction()));
    const gp_Vec out(middle, circle.Location());
    if (out.Magnitude() <= circle.Radius()) return {};
    const Handle(Geom_ToroidalSurface) torus =
        new Geom_ToroidalSurface(gp_Ax3(middle, axis.Direction(), out), out.Magnitude(), circle.Radius());
    const auto beside = [&](const Place& p) { // the ring, from its own middle line
        gp_Vec around(middle, p.point);
        around -= gp_Vec(axis.Direction()) * around.Dot(axis.Direction());
        return gp_Vec(middle.Translated(around.Normalized() * out.Magnitude()), p.point);
    };
    if (!std::ranges::all_of(
            places, [&](const Place& p) { return std::abs(beside(p).Magnitude() - circle.Radius()) <= 1e-6 * size; }))
        return {};
    return {Handle(StepGeom_Surface)(GeomToStep_MakeToroidalSurface(torus).Value()),
            beside(places[0]).Dot(places[0].normal) < 0};
}
Elementary elementary(const Handle(Geom_Surface) & told) {
    const std::vector<Place> places = places_on(told);
    if (places.empty()) return {};
    const auto& [start, ahead] = places[0];
    double size = 0, widest = 0;
    gp_Vec axis;
    const Place* turned = nullptr; // most away from the first
    for (const Place& p : places) {
        size = std::max(size, p.point.Distance(start));
        const gp_Vec across = gp_Vec(ahead).Crossed(p.normal);
        if (across.Magnitude() > widest) widest = across.Magnitude(), axis = across, turned = &p;
    }
    const auto all_lie_on = [&](const auto& form) {
        return std::ranges::all_of(places, [&](const Place& p) { return form(p) <= 1e-6 * size; });
    };
    const gp_Pln plane(start, ahead);
    if (all_lie_on([&](const Place& p) { return plane.Distance(p.point); }))
        return {Handle(StepGeom_Surface)(GeomToStep_MakePlane(plane).Value())};
    if (widest < 0.01) return {};
    if (const auto revolved = Handle(Geom_SurfaceOfRevolution)::DownCast(told))
        if (const Elementary bend = bend_of(revolved, places, size); bend.surface) return bend;

    // The normals of two places meet on the axis.
    gp_Vec way(start, turned->point);
    axis.Normalize();
    way -= axis * way.Dot(axis);
    const gp_Vec turn = gp_Vec(turned->normal) - gp_Vec(ahead);
    const double radius = way.Dot(turn) / turn.SquareMagnitude();
    const gp_Ax3 at(start.Translated(gp_Vec(ahead) * -radius), axis, gp_Vec(ahead) * radius); // a seam begins there
    const gp_Lin middle(at.Axis());
    if (!all_lie_on([&](const Place& p) { return std::abs(middle.Distance(p.point) - std::abs(radius)); })) return {};
    const Handle(Geom_CylindricalSurface) cylinder = new Geom_CylindricalSurface(at, std::abs(radius));
    return {Handle(StepGeom_Surface)(GeomToStep_MakeCylindricalSurface(cylinder).Value()), radius < 0};
}
} // namespace

void make_elementary(const Handle(Interface_InterfaceModel) & model) {
    for (int i = 1; i <= model->NbEntities(); ++i)
        if (const auto line = Handle(StepGeom_Line)::DownCast(model->Value(i))) lengthen(line);
    for (int i = 1; i <= model->NbEntities(); ++i)
        if (const auto edge = Handle(StepShape_EdgeCurve)::DownCast(model->Value(i))) {
            const auto on_faces = Handle(StepGeom_SurfaceCurve)::DownCast(edge->EdgeGeometry());
            if (const auto simple = elementary(on_faces ? on_faces->Curve3d() : edge->EdgeGeometry()))
                edge->SetEdgeGeometry(simple);
        } else if (const auto face = Handle(StepShape_FaceSurface)::DownCast(model->Value(i))) {
            const Handle(StepGeom_Surface) told = face->FaceGeometry();
            if (!told || !(told->IsKind(STANDARD_TYPE(StepGeom_BSplineSurface)) ||
                           told->IsKind(STANDARD_TYPE(StepGeom_SweptSurface))))
                continue;
            const Handle(Geom_Surface) surface = StepToGeom::MakeSurface(told);
            if (!surface) continue;
            const auto [simple, is_turned] = elementary(surface);
            if (!simple) continue;
            face->SetFaceGeometry(simple);
            face->SetSameSense(face->SameSense() != is_turned);
        }
}
