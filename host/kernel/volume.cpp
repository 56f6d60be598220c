// A volume is the sum of the cones from one apex to all of its faces.
//
// Faces that were sewn across a misfit leave a slit, and the cone over a slit is as high as the body is wide: for a
// thin ring that is more than the ring holds. So each face is continued to its edges by narrow strips, which count too.
#include "host/kernel/volume.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepGProp_Domain.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepGProp_Vinert.hxx>
#include <BRepGProp_VinertGK.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <optional>

namespace KYR::Kernel {
namespace {
gp_XYZ middle_of_vertices(const TopoDS_Shape& s) {
    gp_XYZ sum;
    int count = 0;
    for (TopExp_Explorer x(s, TopAbs_VERTEX); x.More(); x.Next(), ++count)
        sum += BRep_Tool::Pnt(TopoDS::Vertex(x.Current())).XYZ();
    return sum / std::max(count, 1);
}

// Of a curve that was drawn out to a surface the usual integration takes too few places: it is off by up to 0.3 %. Of a
// ring it finds the volume at once, and so never looks for the centre.
bool is_drawn_curve(const TopoDS_Face& face) {
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    return type == GeomAbs_SurfaceOfExtrusion || type == GeomAbs_SurfaceOfRevolution || type == GeomAbs_Torus;
}
void add_face_by_spans(Volume& v, const gp_XYZ& apex, const TopoDS_Face& face, double accuracy) {
    BRepGProp_Face surface(face, true);
    BRepGProp_Domain edges(face);
    const BRepGProp_VinertGK cone(surface, edges, gp_Pnt(apex), accuracy, true);
    v.amount += cone.Mass();
    v.moment += cone.CentreOfMass().XYZ() * cone.Mass();
}

void add_face(Volume& v, const gp_XYZ& apex, const TopoDS_Face& face, double accuracy) {
    if (is_drawn_curve(face)) return add_face_by_spans(v, apex, face, accuracy);
    BRepGProp_Face surface(face);
    BRepGProp_Vinert cone;
    cone.SetLocation(apex);
    if (BRepGProp_Domain edges(face); !TopoDS_Iterator(face).More())
        cone.Perform(surface, accuracy);
    else
        cone.Perform(surface, edges, accuracy);
    v.amount += cone.Mass();
    v.moment += cone.CentreOfMass().XYZ() * cone.Mass();
}

int steps_along(const BRepAdaptor_Curve& c) {
    return c.GetType() == GeomAbs_Line ? 1 : std::clamp(c.NbIntervals(GeomAbs_CN), 8, 200);
}
// From where the face ends to the edge's own curve, which is the same for both of its faces.
void add_strip(Volume& v, const gp_XYZ& apex, const TopoDS_Face& face, const TopoDS_Edge& edge) {
    constexpr std::pair<double, double> gauss[] = {
        {0.1127016653792583, 5. / 18}, {0.5, 8. / 18}, {0.8872983346207417, 5. / 18}}; // place and weight
    const BRepAdaptor_Surface surface(face, false);
    const bool is_flat = surface.GetType() == GeomAbs_Plane; // measured up to right below the edge
    double first, last;
    if (!BRep_Tool::IsGeometric(edge) || (!is_flat && BRep_Tool::CurveOnSurface(edge, face, first, last).IsNull()))
        return;
    const BRepAdaptor_Curve own(edge);
    std::optional<BRepAdaptor_Curve> on_face;
    if (!is_flat) on_face.emplace(edge, face);
    const int steps = std::max(steps_along(own), on_face ? steps_along(*on_face) : 1);
    const double span = own.LastParameter() - own.FirstParameter();
    const double step = (edge.Orientation() == TopAbs_REVERSED ? -span : span) / steps;
    const auto below = [&](const gp_Pnt& p) {
        const gp_Ax1 up = surface.Plane().Axis();
        return p.Translated(gp_Vec(up.Direction()) * (gp_Vec(p, up.Location()) * gp_Vec(up.Direction())));
    };
    for (int i = 0; i < steps; ++i)
        for (const auto& [place, weight] : gauss) {
            const double share = (i + place) / steps;
            gp_Pnt to;
            gp_Vec tangent;
            own.D1(own.FirstParameter() + span * share, to, tangent);
            const gp_XYZ from = (on_face ? on_face->Value(first + (last - first) * share) : below(to)).XYZ();
            const gp_XYZ ray = (from + to.XYZ()) / 2 - apex;
            const double cone = ray.Dot((to.XYZ() - from).Crossed(tangent.XYZ())) * step * weight / 3;
            v.amount += cone;
            v.moment += (apex + ray * 0.75) * cone;
        }
}
} // namespace

bool is_angular(const TopoDS_Shape& s) {
    for (TopExp_Explorer f(s, TopAbs_FACE); f.More(); f.Next())
        if (BRepAdaptor_Surface(TopoDS::Face(f.Current()), false).GetType() != GeomAbs_Plane) return false;
    for (TopExp_Explorer e(s, TopAbs_EDGE); e.More(); e.Next())
        if (const TopoDS_Edge& edge = TopoDS::Edge(e.Current());
            !BRep_Tool::IsGeometric(edge) || BRepAdaptor_Curve(edge).GetType() != GeomAbs_Line)
            return false;
    return true;
}

static Volume volume_from(const gp_XYZ& apex, const TopoDS_Shape& s, double accuracy) {
    Volume v;
    for (TopExp_Explorer f(s, TopAbs_FACE); f.More(); f.Next()) {
        const TopoDS_Face& face = TopoDS::Face(f.Current());
        if (!bounds_a_side(face)) continue;
        if (const auto plain = plain_face_of(face, apex)) {
            v.amount += plain->cone.amount;
            v.moment += plain->cone.moment;
            if (plain->is_exact) continue;
        } else
            add_face(v, apex, face, accuracy);
        for (TopExp_Explorer e(face, TopAbs_EDGE); e.More(); e.Next())
            if (const TopoDS_Edge& edge = TopoDS::Edge(e.Current());
                bounds_a_side(edge) && !BRep_Tool::Degenerated(edge))
                add_strip(v, apex, face, edge);
    }
    return v;
}
Volume volume_of(const TopoDS_Shape& s, double accuracy) { return volume_from(middle_of_vertices(s), s, accuracy); }

bool is_closed_all_round(const TopoDS_Shape& solid, double volume) {
    const gp_XYZ middle = middle_of_vertices(solid);
    double size = 0;
    for (TopExp_Explorer x(solid, TopAbs_VERTEX); x.More(); x.Next())
        size = std::max(size, (BRep_Tool::Pnt(TopoDS::Vertex(x.Current())).XYZ() - middle).Modulus());
    const gp_XYZ aside = middle + gp_XYZ(0.48, 0.6, 0.64) * size;
    return std::abs(volume_from(aside, solid, 1e-5).amount - volume) < 1e-2 * std::abs(volume);
}
} // namespace KYR::Kernel
