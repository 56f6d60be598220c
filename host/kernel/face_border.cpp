// Loops of lines and circles are reckoned here: asking the kernel about each place takes ten times as long.
#include "host/kernel/face_border.h"
#include "host/kernel/shape/sheet.h"
#include "host/system/lists.h"
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <algorithm>

namespace KYR::Kernel {
double FaceBorder::Stretch::area() const {
    return (start ^ end) + radius * radius * (turn - std::sin(turn)); // and what lies between an arc and its chord
}
double FaceBorder::Stretch::distance(const gp_XY& p) const {
    const gp_XY way = end - start, there = p - start;
    if (radius == 0) {
        const double along = way.SquareModulus() > 0 ? std::clamp(there * way / way.SquareModulus(), 0., 1.) : 0;
        return (there - way * along).Modulus();
    }
    const gp_XY out = p - middle;
    const double off = out.Modulus();
    const bool is_beside = off > 0 && (way ^ (middle + out * (radius / off) - start)) * turn <= 0;
    return is_beside ? std::abs(off - radius) : std::min(there.Modulus(), (p - end).Modulus());
}
bool FaceBorder::Stretch::is_crossed(const gp_XY& p) const {
    const gp_XY way = end - start;
    double left =
        way ^ (p - start); // a place right on the chord counts as a little farther along u, and hardly along v
    if (left == 0) left = way.Y() != 0 ? -way.Y() : way.X();
    const bool is_chord_crossed = (start.Y() > p.Y()) != (end.Y() > p.Y()) && (left > 0) == (way.Y() > 0);
    const bool is_beyond_chord = radius > 0 && (p - middle).Modulus() < radius && left * turn <= 0;
    return is_chord_crossed != is_beyond_chord;
}

std::vector<FaceBorder::Stretch> FaceBorder::stretches_of(const TopoDS_Face& face) {
    struct Corner {
        gp_XY at;
        int ends = 0; // how often the border comes here, less how often it leaves
    };
    std::vector<Corner> corners;
    const auto corner_at = [&](const gp_XY& p, int end) {
        auto known = std::ranges::find_if(
            corners, [&](const Corner& c) { return (c.at - p).Modulus() <= Precision::Confusion(); });
        if (known == corners.end()) known = corners.insert(known, {p});
        known->ends += end;
        return known->at;
    };
    std::vector<Stretch> stretches;
    for (TopExp_Explorer i(face, TopAbs_EDGE); i.More(); i.Next()) {
        const TopoDS_Edge& e = TopoDS::Edge(i.Current());
        double from, to;
        const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(e, face, from, to);
        if (curve.IsNull() || (e.Orientation() != TopAbs_FORWARD && e.Orientation() != TopAbs_REVERSED)) return {};
        if (e.Orientation() == TopAbs_REVERSED) std::swap(from, to);
        const Geom2dAdaptor_Curve c(curve);
        const gp_XY start = corner_at(c.Value(from).XY(), -1), end = corner_at(c.Value(to).XY(), 1);
        Stretch& s = stretches.emplace_back(start, end);
        if (c.GetType() == GeomAbs_Circle) {
            const gp_Circ2d circle = c.Circle();
            s.middle = circle.Location().XY(), s.radius = circle.Radius();
            s.turn = circle.IsDirect() ? to - from : from - to;
        } else if (c.GetType() != GeomAbs_Line)
            return {};
    }
    return std::ranges::all_of(corners, [](const Corner& c) { return c.ends == 0; }) ? stretches
                                                                                     : std::vector<Stretch>{};
}

TopAbs_State FaceBorder::Loop::side_of(const gp_Pnt2d& p) const {
    if (p.X() < u0 || p.X() > u1 || p.Y() < v0 || p.Y() > v1) return is_hole ? TopAbs_IN : TopAbs_OUT;
    if (kernel) return kernel->Perform(p);
    bool is_inside = is_hole;
    for (const Stretch& s : stretches) {
        if (s.distance(p.XY()) <= Precision::Confusion()) return TopAbs_ON;
        is_inside ^= s.is_crossed(p.XY());
    }
    return is_inside ? TopAbs_IN : TopAbs_OUT;
}

FaceBorder::FaceBorder(const TopoDS_Face& f) {
    const TopoDS_Face whole = TopoDS::Face(Shape::with_border_in_uv(f).Oriented(TopAbs_FORWARD));
    const auto kernel_for = [](const TopoDS_Face& face) {
        return std::make_unique<const BRepTopAdaptor_FClass2d>(face, Precision::Confusion());
    };
    if (BRepAdaptor_Surface(f, false).GetType() != GeomAbs_Plane) {
        m_loops.push_back({-HUGE_VAL, HUGE_VAL, -HUGE_VAL, HUGE_VAL, {}, kernel_for(whole)});
        return;
    }
    for (TopExp_Explorer wire(whole, TopAbs_WIRE); wire.More(); wire.Next()) {
        TopoDS_Face face = TopoDS::Face(whole.EmptyCopied());
        BRep_Builder().Add(face, wire.Current());
        double u0, u1, v0, v1;
        BRepTools::UVBounds(face, u0, u1, v0, v1);
        constexpr double spare = 1e-6;
        Loop loop{u0 - spare, u1 + spare, v0 - spare, v1 + spare, stretches_of(face)};
        if (loop.stretches.empty()) {
            loop.kernel = kernel_for(face);
            loop.is_hole = loop.kernel->Perform({u1 + (u1 - u0), v1 + (v1 - v0)}) == TopAbs_IN;
        } else { // the face lies on its left
            double area = total(loop.stretches, &Stretch::area);
            loop.is_hole = area < 0;
        }
        m_loops.push_back(std::move(loop));
    }
}
TopAbs_State FaceBorder::side(const gp_Pnt2d& p) const {
    bool is_on = false;
    for (const Loop& l : m_loops) {
        const TopAbs_State side = l.side_of(p);
        if (side == TopAbs_OUT) return side;
        is_on |= side == TopAbs_ON;
    }
    return is_on ? TopAbs_ON : TopAbs_IN;
}
} // namespace KYR::Kernel
