// Flat faces, tubes and cones are measured along their borders alone: the library would divide them until it finds that
// the outcome hardly changes, which takes thirty times as long.
#include "host/kernel/plain_face.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <cmath>

namespace KYR::Kernel {
namespace {
// What lies between a round edge and its chord. It counts for less than nothing where the edge bends inwards.
void add_segment(PlainFace& f, const BRepAdaptor_Curve& arc, bool forward, const gp_XYZ& normal, const gp_XYZ& apex) {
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

// Without a misfit: the triangles between one corner and all edges, with what lies between a round edge and its chord,
// measure it exactly, and at once where it has a thousand holes.
std::optional<PlainFace> flat_face_of(const TopoDS_Face& face, const gp_XYZ& apex) {
    constexpr double fits = 1e-12;
    const BRepAdaptor_Surface surface(face, false);
    if (surface.GetType() != GeomAbs_Plane) return std::nullopt;
    const gp_Pln plane = surface.Plane();
    gp_XYZ normal = plane.Axis().Direction().XYZ();
    if (plane.Direct() != (face.Orientation() != TopAbs_REVERSED)) normal.Reverse(); // out of the material
    PlainFace p{};
    p.is_exact = true;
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

// What lies between a stretch of the border and one line across the face is reckoned at once, as the face is straight
// along v. It counts for less than nothing where the border leads back.
class StraightFace {
  public:
    StraightFace(const TopoDS_Face& face, const BRepAdaptor_Surface& surface, const gp_XYZ& apex)
        : m_surface(surface), m_apex(apex) {
        for (TopExp_Explorer x(face, TopAbs_EDGE); x.More(); x.Next())
            if (const TopoDS_Edge& e = TopoDS::Edge(x.Current()); bounds_a_side(e)) add(e, face);
        if (face.Orientation() == TopAbs_REVERSED) all.area *= -1, all.moment *= -1;
    }
    PlainFace all{};

  private:
    void add(const TopoDS_Edge& e, const TopoDS_Face& face) {
        if (m_surface.GetType() != GeomAbs_Plane) {
            const BRepAdaptor_Curve2d border(e, face);
            return follow(border, e, [&](double t, gp_Pnt2d& uv, gp_Vec2d& way) { border.D1(t, uv, way); });
        }
        const gp_Ax3 frame = m_surface.Plane().Position();
        const gp_Vec x = frame.XDirection(), y = frame.YDirection();
        const BRepAdaptor_Curve border(e);
        follow(border, e, [&](double t, gp_Pnt2d& uv, gp_Vec2d& way) {
            gp_Pnt p;
            gp_Vec along;
            border.D1(t, p, along);
            const gp_Vec out(frame.Location(), p);
            uv.SetCoord(out * x, out * y);
            way.SetCoord(along * x, along * y);
        });
    }
    template <class Border, class Evaluate>
    void follow(const Border& border, const TopoDS_Edge& e, const Evaluate& evaluate) {
        constexpr std::pair<double, double> gauss[] = {{0.046910077030668, 0.118463442528095},
                                                       {0.230765344947158, 0.239314335249683},
                                                       {0.5, 0.284444444444444},
                                                       {0.769234655052842, 0.239314335249683},
                                                       {0.953089922969332, 0.118463442528095}}; // place and weight
        const double ahead = e.Orientation() == TopAbs_REVERSED ? 1 : -1;
        gp_Pnt2d uv;
        gp_Vec2d way;
        evaluate(border.LastParameter(), uv, way);
        if (!m_across) m_across = uv.Y();
        add_gap(uv, TopExp::LastVertex(e), ahead);
        evaluate(border.FirstParameter(), uv, way);
        add_gap(uv, TopExp::FirstVertex(e), -ahead);
        TColStd_Array1OfReal bends(1, border.NbIntervals(GeomAbs_CN) + 1); // between them it is smooth
        border.Intervals(bends, GeomAbs_CN);
        const int pieces = bends.Upper() - 1;
        const bool is_flat = m_surface.GetType() == GeomAbs_Plane;
        const double span = border.LastParameter() - border.FirstParameter();
        const int steps = border.GetType() == GeomAbs_Line     ? is_flat ? 1 : turns(way.X() * span)
                              : border.GetType() == GeomAbs_Circle ? turns(span)
                                                               : (23 + pieces) / pieces;
        for (int i = 0; i < pieces * steps; ++i) {
            const double from = bends(1 + i / steps), step = (bends(2 + i / steps) - from) / steps;
            for (const auto& [place, weight] : gauss) {
                evaluate(from + step * (i % steps + place), uv, way);
                add_strip(uv, way.X() * ahead * step * weight);
            }
        }
    }
    // Edges end a hair beside their corners, and one corner may stand for all of a rounding as narrow as that.
    void add_gap(const gp_Pnt2d& end, const TopoDS_Vertex& corner, double ahead) {
        constexpr double slight = 1e-12;
        const double most = m_surface.GetType() == GeomAbs_Cone ? 0.01 : HUGE_VAL; // at its tip a corner has any angle
        const gp_Pnt p = BRep_Tool::Pnt(corner);
        double u, v;
        if (m_surface.GetType() == GeomAbs_Plane)
            ElSLib::Parameters(m_surface.Plane(), p, u, v);
        else if (m_surface.GetType() == GeomAbs_Cylinder)
            ElSLib::Parameters(m_surface.Cylinder(), p, u, v);
        else
            ElSLib::Parameters(m_surface.Cone(), p, u, v);
        const double gap = m_surface.GetType() == GeomAbs_Plane ? u - end.X() : std::remainder(u - end.X(), 2 * M_PI);
        if (std::abs(gap) > slight && std::abs(gap) < most)
            add_strip({end.X() + gap / 2, (end.Y() + v) / 2}, gap * ahead);
    }
    static int turns(double angle) { return static_cast<int>(std::abs(angle) / 0.8) + 1; }
    void add_strip(const gp_Pnt2d& uv, double width) {
        constexpr std::pair<double, double> gauss[] = {
            {0.1127016653792583, 5. / 18}, {0.5, 8. / 18}, {0.8872983346207417, 5. / 18}};
        const double length = uv.Y() - *m_across;
        if (width * length == 0) return;
        gp_Pnt from, to;
        gp_Vec along_from, along_to, up;
        m_surface.D1(uv.X(), *m_across, from, along_from, up);
        m_surface.D1(uv.X(), uv.Y(), to, along_to, up);
        for (const auto& [share, weight] : gauss) {
            const gp_XYZ ray = from.XYZ() * (1 - share) + to.XYZ() * share - m_apex;
            const gp_XYZ out = (along_from.XYZ() * (1 - share) + along_to.XYZ() * share) ^ up.XYZ();
            const double amount = width * length * weight, area = out.Modulus() * amount,
                         cone = ray.Dot(out) * amount / 3;
            all.area += area;
            all.moment += (m_apex + ray) * area;
            all.cone.amount += cone;
            all.cone.moment += (m_apex + ray * 0.75) * cone;
        }
    }

    const BRepAdaptor_Surface& m_surface;
    const gp_XYZ m_apex;
    std::optional<double> m_across{}; // where that line lies
};
} // namespace

std::optional<PlainFace> plain_face_of(const TopoDS_Face& face, const gp_XYZ& apex) {
    const BRepAdaptor_Surface surface(face, false);
    if (surface.GetType() > GeomAbs_Cone) return std::nullopt;
    const auto flat = flat_face_of(face, apex);
    return flat ? flat : StraightFace(face, surface, apex).all;
}
} // namespace KYR::Kernel
