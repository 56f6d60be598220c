// Pipes and cones are measured along their borders: across them, from border to border, the amounts are known in closed
// form.
#include "host/kernel/volume.h"
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_Curve.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <cmath>

namespace KYR::Kernel {
namespace {
// Sums f(place) over the curve, times the way along the axis there.
template <class F> void along_border(const Geom2dAdaptor_Curve& border, double sense, const F& f) {
    constexpr std::array<std::pair<double, double>, 5> gauss{{{0.046910077030668, 0.118463442528095},
                                                              {0.230765344947158, 0.239314335249683},
                                                              {0.5, 0.284444444444444},
                                                              {0.769234655052842, 0.239314335249683},
                                                              {0.953089922969332, 0.118463442528095}}};
    constexpr double smooth = 0.4; // radians
    TColStd_Array1OfReal spans(1, border.NbIntervals(GeomAbs_CN) + 1);
    border.Intervals(spans, GeomAbs_CN);
    for (int i = spans.Lower(); i < spans.Upper(); ++i) {
        const double turn = std::abs(border.Value(spans(i + 1)).X() - border.Value(spans(i)).X());
        const int steps = border.GetType() == GeomAbs_Line ? 1 + static_cast<int>(turn / smooth) : 8;
        const double step = (spans(i + 1) - spans(i)) / steps;
        for (int k = 0; k < steps; ++k)
            for (const auto& [share, weight] : gauss) {
                gp_Pnt2d at;
                gp_Vec2d way;
                border.D1(spans(i) + (k + share) * step, at, way);
                f(at.X(), at.Y(), sense * weight * step * way.Y());
            }
    }
}
} // namespace

std::optional<FaceAmounts> round_face_of(const TopoDS_Face& face, const gp_XYZ& apex) {
    const BRepAdaptor_Surface surface(face, false);
    const bool is_cone = surface.GetType() == GeomAbs_Cone;
    if (!is_cone && surface.GetType() != GeomAbs_Cylinder) return std::nullopt;
    const gp_Ax3 frame = is_cone ? surface.Cone().Position() : surface.Cylinder().Position();
    const gp_XYZ x = frame.XDirection().XYZ(), y = frame.YDirection().XYZ(), z = frame.Direction().XYZ(),
                 from = frame.Location().XYZ() - apex;
    const double radius = is_cone ? surface.Cone().RefRadius() : surface.Cylinder().Radius(),
                 lean = is_cone ? surface.Cone().SemiAngle() : 0, rise = std::cos(lean), widen = std::sin(lean);
    // At the angle u the apex lies this much below the surface: level + fx * cos(u) + fy * sin(u)
    const double level = radius * rise - widen * from.Dot(z), fx = rise * from.Dot(x), fy = rise * from.Dot(y);
    struct Arc { // what it sums up to, for a radius of 1
        double angle, height;
        gp_XYZ spokes, rays; // the rays count as often as they are high
    };
    const auto arc_up_to = [&](double u) {
        const double c = std::cos(u), s = std::sin(u);
        return Arc{u, level * u + fx * s - fy * c, x * s - y * c,
                   x * (level * s + fx * (u + s * c) / 2 + fy * s * s / 2) +
                       y * (fx * s * s / 2 + fy * (u - s * c) / 2 - level * c)};
    };
    struct Side {
        Geom2dAdaptor_Curve border;
        double sense;
    };
    std::vector<Side> sides;
    double low = HUGE_VAL, high = -HUGE_VAL;
    const TopoDS_Shape forward = face.Oriented(TopAbs_FORWARD);
    for (TopExp_Explorer i(forward, TopAbs_EDGE); i.More(); i.Next()) {
        const TopoDS_Edge& edge = TopoDS::Edge(i.Current());
        if (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED) continue;
        double first, last;
        const Handle(Geom2d_Curve) border = BRep_Tool::CurveOnSurface(edge, TopoDS::Face(forward), first, last);
        if (border.IsNull()) return std::nullopt;
        sides.push_back({Geom2dAdaptor_Curve(border, first, last), edge.Orientation() == TopAbs_FORWARD ? 1. : -1.});
        low = std::min(low, border->Value(first).X()), high = std::max(high, border->Value(first).X());
    }
    const Arc start = arc_up_to((low + high) / 2); // the sides meet with tiny gaps, which count less near there
    double area = 0, cone = 0;
    gp_XYZ spokes, rays;
    for (const Side& side : sides)
        along_border(side.border, side.sense, [&](double u, double v, double way) {
            const Arc end = arc_up_to(u);
            const double wide = radius + v * widen, strip = std::abs(wide) * way, angle = end.angle - start.angle,
                         height = end.height - start.height;
            area += strip * angle;
            spokes += ((end.spokes - start.spokes) * wide + z * (angle * v * rise)) * strip;
            cone += strip * height;
            rays += ((end.rays - start.rays) * wide + z * (height * v * rise)) * strip;
        });
    if (!(area > 0)) return std::nullopt; // its border lacks the seam
    const double out = frame.Direct() == (face.Orientation() != TopAbs_REVERSED) ? 1 : -1;
    return FaceAmounts{area,
                       (apex + from) * area + spokes,
                       {out * cone / 3, apex * (out * cone / 3) + (from * cone + rays) * (out / 4)}};
}
} // namespace KYR::Kernel
