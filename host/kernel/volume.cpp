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
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>

namespace KYR::Kernel {
namespace {
gp_XYZ middle_of_vertices(const TopoDS_Shape& s) {
    gp_XYZ sum;
    int count = 0;
    for (TopExp_Explorer x(s, TopAbs_VERTEX); x.More(); x.Next(), ++count)
        sum += BRep_Tool::Pnt(TopoDS::Vertex(x.Current())).XYZ();
    return sum / std::max(count, 1);
}
bool bounds_a_side(const TopoDS_Shape& s) {
    return s.Orientation() == TopAbs_FORWARD || s.Orientation() == TopAbs_REVERSED;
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
    else if (is_angular(face))
        cone.Perform(surface, edges);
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
    double first, last;
    if (BRep_Tool::CurveOnSurface(edge, face, first, last).IsNull() || !BRep_Tool::IsGeometric(edge)) return;
    const BRepAdaptor_Curve own(edge), on_face(edge, face);
    const int steps = std::max(steps_along(own), steps_along(on_face));
    const double span = own.LastParameter() - own.FirstParameter();
    const double step = (edge.Orientation() == TopAbs_REVERSED ? -span : span) / steps;
    for (int i = 0; i < steps; ++i)
        for (const auto& [place, weight] : gauss) {
            const double share = (i + place) / steps;
            gp_Pnt to;
            gp_Vec tangent;
            own.D1(own.FirstParameter() + span * share, to, tangent);
            const gp_XYZ from = on_face.Value(first + (last - first) * share).XYZ();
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

// What lies between a round edge and its chord. It counts for less than nothing where the edge bends inwards.
static void add_segment(FlatFace& f, const BRepAdaptor_Curve& arc, bool forward, const gp_XYZ& normal,
                        const gp_XYZ& apex) {
    const double sweep = arc.LastParameter() - arc.FirstParameter(), radius = arc.Circle().Radius();
    const gp_XYZ centre = arc.Circle().Location().XYZ() - apex;
    gp_Pnt middle;
    gp_Vec along;
    arc.D1((arc.FirstParameter() + arc.LastParameter()) / 2, middle, along);
    const gp_XYZ spoke = middle.XYZ() - apex - centre;
    const double sense = (normal.Dot(spoke.Crossed(along.XYZ())) > 0) == forward ? 1 : -1;
    const double area = sense * radius * radius / 2 * (sweep - std::sin(sweep));
    const gp_XYZ moment = centre * area + spoke * (sense * radius * radius * 2 / 3 * std::pow(std::sin(sweep / 2), 3));
    const double height = normal.Dot(centre);
    f.area += area;
    f.moment += apex * area + moment;
    f.cone.amount += area * height / 3;
    f.cone.moment += apex * (area * height / 3) + moment * (height / 4);
}

std::optional<FlatFace> flat_face_of(const TopoDS_Face& face, const gp_XYZ& apex) {
    constexpr double fits = 1e-12;
    const BRepAdaptor_Surface surface(face, false);
    if (surface.GetType() != GeomAbs_Plane) return std::nullopt;
    const gp_Pln plane = surface.Plane();
    gp_XYZ normal = plane.Axis().Direction().XYZ();
    if (plane.Direct() != (face.Orientation() != TopAbs_REVERSED)) normal.Reverse(); // out of the material
    FlatFace p{};
    std::optional<gp_XYZ> corner;
    for (TopExp_Explorer x(face, TopAbs_EDGE); x.More(); x.Next()) {
        const TopoDS_Edge& edge = TopoDS::Edge(x.Current());
        if (!bounds_a_side(edge)) continue;
        if (!BRep_Tool::IsGeometric(edge)) return std::nullopt;
        const BRepAdaptor_Curve side(edge);
        const bool is_round = side.GetType() == GeomAbs_Circle;
        if (!is_round && side.GetType() != GeomAbs_Line) return std::nullopt;
        if (is_round) {
            const gp_Circ circle = side.Circle();
            const double lean = circle.Axis().Direction().XYZ().CrossMagnitude(normal);
            if (lean * circle.Radius() > fits || plane.Distance(circle.Location()) > fits) return std::nullopt;
        }
        gp_Pnt from = side.Value(side.FirstParameter()), to = side.Value(side.LastParameter());
        if (edge.Orientation() == TopAbs_REVERSED) std::swap(from, to);
        for (const auto& [end, vertex] :
             {std::pair(from, TopExp::FirstVertex(edge, true)), std::pair(to, TopExp::LastVertex(edge, true))})
            if (vertex.IsNull() || end.Distance(BRep_Tool::Pnt(vertex)) > fits || plane.Distance(end) > fits)
                return std::nullopt;
        const gp_XYZ a = from.XYZ() - apex, b = to.XYZ() - apex;
        if (!corner) corner = a;
        const double cone = corner->Dot(a.Crossed(b)) / 6;
        p.cone.amount += cone;
        p.cone.moment += (apex + (*corner + a + b) / 4) * cone;
        const double area = normal.Dot((a - *corner).Crossed(b - *corner)) / 2;
        p.area += area;
        p.moment += (apex + (*corner + a + b) / 3) * area;
        if (is_round) add_segment(p, side, edge.Orientation() != TopAbs_REVERSED, normal, apex);
    }
    return corner ? std::optional(p) : std::nullopt;
}

static Volume volume_from(const gp_XYZ& apex, const TopoDS_Shape& s, double accuracy) {
    Volume v;
    for (TopExp_Explorer f(s, TopAbs_FACE); f.More(); f.Next()) {
        const TopoDS_Face& face = TopoDS::Face(f.Current());
        if (!bounds_a_side(face)) continue;
        if (const auto flat = flat_face_of(face, apex)) {
            v.amount += flat->cone.amount;
            v.moment += flat->cone.moment;
            continue;
        }
        add_face(v, apex, face, accuracy);
        for (TopExp_Explorer e(face, TopAbs_EDGE); e.More(); e.Next())
            if (const TopoDS_Edge& edge = TopoDS::Edge(e.Current());
                bounds_a_side(edge) && !BRep_Tool::Degenerated(edge))
                add_strip(v, apex, face, edge);
    }
    return v;
}
Volume volume_of(const TopoDS_Shape& s, double accuracy) { return volume_from(middle_of_vertices(s), s, accuracy); }

bool is_closed_all_round(const TopoDS_Shape& solid) {
    constexpr double accuracy = 1e-5;
    const gp_XYZ middle = middle_of_vertices(solid);
    double size = 0;
    for (TopExp_Explorer x(solid, TopAbs_VERTEX); x.More(); x.Next())
        size = std::max(size, (BRep_Tool::Pnt(TopoDS::Vertex(x.Current())).XYZ() - middle).Modulus());
    const double amount = volume_from(middle, solid, accuracy).amount;
    const gp_XYZ aside = middle + gp_XYZ(0.48, 0.6, 0.64) * size;
    return std::abs(volume_from(aside, solid, accuracy).amount - amount) < 1e-2 * std::abs(amount);
}
} // namespace KYR::Kernel
