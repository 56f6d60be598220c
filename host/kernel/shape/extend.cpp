// Sheets that grow at their boundary.
//
// For each face with such edges: a wider face on the same surface is divided by the new outline, and the piece that
// holds the old face is the new one.
#include "host/kernel/shape/extend.h"
#include "host/kernel/shape/bounded_curve.h"
#include "host/kernel/shape/sew.h"
#include "host/kernel/shape/trim.h"
#include "host/kernel/shape/walk.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GCE2d_MakeSegment.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2dConvert.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomConvert.hxx>
#include <GeomLib.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>
#include <cmath>
#include <memory>
#include <numeric>
#include <optional>

namespace KYR::Shape {
namespace {
// A copy of a face whose edges can be looked up by the old ones.
struct Copied {
    TopoDS_Face face; // turned like its surface
    BRepBuilderAPI_Copy copy;
    explicit Copied(const TopoDS_Face& f) : copy(f.Oriented(TopAbs_FORWARD), false, false) {
        face = TopoDS::Face(copy.Shape());
    }
};

// A free-form surface goes on evenly only when its parameters run like lengths. In metres those from 0 to 1 are far
// off.
void scale_parameters(Copied& c, const Handle(Geom_BSplineSurface) & surface) {
    double u0, u1, v0, v1, su = 0, sv = 0;
    surface->Bounds(u0, u1, v0, v1);
    for (int i = 0; i <= 4; ++i)
        for (int j = 0; j <= 4; ++j) {
            gp_Pnt p;
            gp_Vec du, dv;
            surface->D1(u0 + (u1 - u0) * i / 4, v0 + (v1 - v0) * j / 4, p, du, dv);
            su += du.Magnitude() / 25;
            sv += dv.Magnitude() / 25;
        }
    TColStd_Array1OfReal u(1, surface->NbUKnots()), v(1, surface->NbVKnots());
    surface->UKnots(u);
    surface->VKnots(v);
    for (double& k : u) k *= su;
    for (double& k : v) k *= sv;
    surface->SetUKnots(u);
    surface->SetVKnots(v);

    std::vector<std::pair<TopoDS_Edge, Handle(Geom2d_Curve)>> curves;
    for (TopExp_Explorer x(c.face, TopAbs_EDGE); x.More(); x.Next()) {
        const TopoDS_Edge& e = TopoDS::Edge(x.Current());
        double from, to;
        const Handle(Geom2d_Curve) old = BRep_Tool::CurveOnSurface(e, c.face, from, to);
        const Handle(Geom2d_BSplineCurve) now =
            Geom2dConvert::CurveToBSplineCurve(new Geom2d_TrimmedCurve(old, from, to));
        for (int i = 1; i <= now->NbPoles(); ++i) now->SetPole(i, {now->Pole(i).X() * su, now->Pole(i).Y() * sv});
        curves.push_back({e, now});
    }
    BRep_Builder build;
    build.UpdateFace(c.face, surface, {}, BRep_Tool::Tolerance(c.face));
    for (const auto& [e, curve] : curves) build.UpdateEdge(e, curve, c.face, BRep_Tool::Tolerance(e));
}

// What continues a line on a free-form face comes as a spline, and would not become one edge with it.
TopoDS_Edge straightened(const TopoDS_Edge& e) {
    const BoundedCurve c = e;
    std::vector<gp_Pnt> points;
    for (int i = 0; i <= 8; ++i) points.push_back(c.at(i / 8.));
    const auto plain = plain_curve_through(points, 2e-8);
    return plain && plain->curve->IsKind(STANDARD_TYPE(Geom_Line)) ? BRepBuilderAPI_MakeEdge(c.start(), c.end()).Edge()
                                                                   : e;
}

// The surface of the face, going on by at least this length. The face may be changed to parameters that suit it.
Handle(Geom_Surface) grown_surface(Copied& c, double length) {
    Handle(Geom_Surface) s = BRep_Tool::Surface(c.face);
    if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(s); !trimmed.IsNull())
        s = trimmed->BasisSurface();
    if (!s->IsKind(STANDARD_TYPE(Geom_BoundedSurface))) {
        const GeomAdaptor_Surface on(s);
        const bool drawn_by_curve =
            on.GetType() == GeomAbs_SurfaceOfExtrusion || on.GetType() == GeomAbs_SurfaceOfRevolution;
        if (!drawn_by_curve && on.GetType() != GeomAbs_OffsetSurface) return s; // planes, cylinders … have no end
        double u0, u1, v0, v1;
        BRepTools::UVBounds(c.face, u0, u1, v0, v1);
        s = new Geom_RectangularTrimmedSurface(s, u0, u1, v0, v1);
    }
    const Handle(Geom_BSplineSurface) free =
        Handle(Geom_BSplineSurface)::DownCast(GeomConvert::SurfaceToBSplineSurface(s)->Copy());
    scale_parameters(c, free);
    Handle(Geom_BoundedSurface) wide = Handle(Geom_BoundedSurface)::DownCast(free->Copy());
    for (const bool in_u : {true, false})
        if (!(in_u ? free->IsUClosed() : free->IsVClosed()))
            for (const bool after : {false, true}) GeomLib::ExtendSurfByLength(wide, length, 2, in_u, after);
    return wide;
}

// How far an inner edge goes on at a vertex. Both faces beside it propose a length and take the mean, so that they
// meet.
class Reaches {
  public:
    void propose(const TopoDS_Shape& vertex, double length) { m_lengths[index(vertex)].push_back(length); }
    std::optional<double> at(const TopoDS_Shape& vertex) const {
        const int i = m_vertices.FindIndex(vertex);
        if (!i) return std::nullopt;
        const std::vector<double>& l = m_lengths[i - 1];
        return std::accumulate(l.begin(), l.end(), 0.) / l.size();
    }

  private:
    std::size_t index(const TopoDS_Shape& vertex) {
        const std::size_t i = m_vertices.Add(vertex);
        m_lengths.resize(std::max(m_lengths.size(), i));
        return i - 1;
    }
    TopTools_IndexedMapOfShape m_vertices;
    std::vector<std::vector<double>> m_lengths;
};

class Grower {
  public:
    Grower(const TopoDS_Face& face, const TopTools_MapOfShape& at, double distance, const EdgeFaces& sheet,
           Reaches& reaches)
        : m_old(face), m_copied(face), m_distance(distance), m_sheet(sheet), m_reaches(reaches),
          m_surface(grown_surface(m_copied, 2 * distance)), m_on(m_surface) {
        for (const TopAbs_ShapeEnum type : {TopAbs_EDGE, TopAbs_VERTEX})
            for (TopExp_Explorer x(face, type); x.More(); x.Next()) {
                const TopoDS_Shape copy = m_copied.copy.ModifiedShape(x.Current());
                if (at.Contains(x.Current())) m_selected.Add(copy);
                m_origin.Bind(copy, x.Current());
            }
        for_each_selected([&](const TopoDS_Edge& e) {
            if (is_closed(e)) return;
            corner(e, false);
            corner(e, true);
        });
    }

    bool has_patched_sides() const { return m_has_patched_sides; } // edges that should be one with their neighbours
    TopoDS_Face run(BRepTools_History& history) {
        m_settled = true;
        for_each_selected([&](const TopoDS_Edge& e) { replace(e); });
        for (TopExp_Explorer x(m_copied.face, TopAbs_EDGE); x.More(); x.Next()) {
            const TopoDS_Edge& e = TopoDS::Edge(x.Current());
            if (BRep_Tool::Degenerated(e) || m_selected.Contains(e) || is_seam(e)) continue;
            if (const Longer* l = longer(e))
                draw_straight(l->start.value_or(at(e, 0).uv), l->end.value_or(at(e, 1).uv), m_origin.Find(e));
            else
                m_outline.push_back({e, m_origin.Find(e)});
        }
        return divide(history);
    }

  private:
    struct Line { // of the new outline
        TopoDS_Edge edge;
        TopoDS_Shape replaces; // an edge of the old face, or null
    };
    struct End { // of an edge, in the sense in which the wire runs
        gp_Pnt2d uv;
        gp_Vec along, outward; // unit length
    };

    template <class Use> void for_each_selected(Use&& use) {
        for (TopoDS_Iterator w(m_copied.face); w.More(); w.Next()) {
            m_wire.clear();
            for (TopExp_Explorer x(w.Value(), TopAbs_EDGE); x.More(); x.Next())
                m_wire.push_back(TopoDS::Edge(x.Current()));
            for (const TopoDS_Edge& e : m_wire)
                if (m_selected.Contains(e)) use(e);
        }
    }
    static bool is_closed(const TopoDS_Edge& e) { return TopExp::FirstVertex(e).IsSame(TopExp::LastVertex(e)); }
    bool is_seam(const TopoDS_Edge& e) const {
        const TopTools_ListOfShape& uses = m_sheet.FindFromKey(m_origin.Find(e));
        return uses.Extent() == 2 && uses.First().IsSame(uses.Last());
    }
    End at(const TopoDS_Edge& e, double part) const {
        double from, to;
        const Handle(Geom2d_Curve) c = BRep_Tool::CurveOnSurface(e, m_copied.face, from, to);
        const bool back = e.Orientation() == TopAbs_REVERSED;
        End end;
        gp_Vec2d d;
        c->D1(back ? to - (to - from) * part : from + (to - from) * part, end.uv, d);
        gp_Pnt p;
        gp_Vec du, dv;
        m_on.D1(end.uv.X(), end.uv.Y(), p, du, dv);
        end.along = (du * d.X() + dv * d.Y()).Normalized() * (back ? -1 : 1);
        end.outward = (end.along ^ (du ^ dv)).Normalized();
        return end;
    }

    bool longer_than(const TopoDS_Edge& e, double length) const {
        return runs_straight_in_uv(m_on) && BRepAdaptor_Curve(e).GetType() == GeomAbs_Line &&
               BoundedCurve(e).start().Distance(BoundedCurve(e).end()) > length;
    }
    struct Corner {
        gp_Vec by;
        bool joined;              // nothing has to be drawn from the old corner to the new one
        TopoDS_Edge goes_on = {}; // the neighbour whose continuation leads there
    };
    Corner corner(const TopoDS_Edge& e, bool last) {
        const End here = at(e, last);
        const TopoDS_Vertex v = last ? TopExp::LastVertex(e, true) : TopExp::FirstVertex(e, true);
        for (const TopoDS_Edge& g : m_wire) {
            if (g.IsSame(e) || !v.IsSame(last ? TopExp::FirstVertex(g, true) : TopExp::LastVertex(g, true))) continue;
            const End there = at(g, !last);
            if (m_selected.Contains(g)) {
                const double k = 1 + here.outward * there.outward;
                return {k < 0.2 ? here.outward * m_distance : (here.outward + there.outward) * (m_distance / k), true};
            }
            const gp_Vec on = there.along * (last ? -1 : 1);
            const double k = on * here.outward;
            const bool open = is_open(m_sheet, m_origin.Find(g)), narrows = on * here.along * (last ? 1 : -1) < 0;
            const bool is_run_over = open && k < -0.95 && longer_than(g, 2 * m_distance); // as the bottom of a slot is
            if (!is_run_over && (k < 0.17 || (open && narrows && k < 0.95)))
                break; // it runs off too flat, or would make the edge much shorter, as a snipe
            double length = m_distance / k;
            if (!open) {
                if (!m_settled)
                    m_reaches.propose(m_origin.Find(v), length);
                else
                    length = m_reaches.at(m_origin.Find(v)).value_or(length);
            }
            return {on * length, is_seam(g), g};
        }
        return {here.outward * m_distance, false};
    }

    // From the old corner to the new one: a straight neighbour simply becomes longer.
    void draw_side(const Corner& c, bool last, const gp_Pnt2d& from, const gp_Pnt2d& to) {
        if (c.joined) return;
        double a, b;
        if (!c.goes_on.IsNull() && runs_straight_in_uv(m_on))
            if (const Handle(Geom2d_Curve) old = BRep_Tool::CurveOnSurface(c.goes_on, m_copied.face, a, b);
                Geom2dAdaptor_Curve(old, a, b).GetType() == GeomAbs_Line) {
                if (!longer(c.goes_on)) m_longer.push_back({c.goes_on, {}, {}});
                (last ? longer(c.goes_on)->start : longer(c.goes_on)->end) = to;
                return;
            }
        draw_straight(from, to);
        if (c.goes_on.IsNull()) return;
        m_has_patched_sides = true;
        if (BRepAdaptor_Curve(c.goes_on).GetType() == GeomAbs_Line)
            m_outline.back().edge = straightened(m_outline.back().edge);
    }
    struct Longer {
        TopoDS_Edge edge;
        std::optional<gp_Pnt2d> start, end; // new ones, in the sense of the wire
    };
    Longer* longer(const TopoDS_Edge& e) {
        const auto i = std::ranges::find_if(m_longer, [&](const Longer& l) { return l.edge.IsSame(e); });
        return i == m_longer.end() ? nullptr : &*i;
    }

    gp_Pnt2d moved(const gp_Pnt2d& uv, gp_Vec by) const { return walk(m_on, uv, by); }
    gp_Pnt on_surface(const gp_Pnt2d& uv) const { return m_on.Value(uv.X(), uv.Y()); }

    void draw(const Handle(Geom2d_Curve) & c, const TopoDS_Shape& replaces = {}) {
        TopoDS_Edge e = BRepBuilderAPI_MakeEdge(c, m_surface, c->FirstParameter(), c->LastParameter());
        BRepLib::BuildCurve3d(e, 1e-8);
        m_outline.push_back({e, replaces});
    }

    void draw_straight(const gp_Pnt2d& a, const gp_Pnt2d& b, const TopoDS_Shape& replaces = {}) {
        draw(GCE2d_MakeSegment(a, b).Value(), replaces);
    }

    // On a plane a circle stays one, when its ends move straight outward.
    Handle(Geom2d_Curve) wider_arc(const Geom2dAdaptor_Curve& old, const End& start, const gp_Pnt2d& to_start,
                                   const End& end, const gp_Pnt2d& to_end) const {
        if (m_on.GetType() != GeomAbs_Plane || old.GetType() != GeomAbs_Circle) return {};
        gp_Circ2d circle = old.Circle();
        const gp_Pnt2d centre = circle.Location();
        for (const auto& [from, to] : {std::pair{start.uv, to_start}, std::pair{end.uv, to_end}})
            if (std::abs(gp_Vec2d(centre, from).Normalized().Crossed(gp_Vec2d(centre, to))) > 1e-9) return {};
        if (gp_Vec2d(centre, start.uv) * gp_Vec2d(centre, to_start) <= 0) return {}; // a hole that closes
        circle.SetRadius(centre.Distance(to_start));
        return new Geom2d_TrimmedCurve(new Geom2d_Circle(circle), old.FirstParameter(), old.LastParameter());
    }

    // No exact curve: its slant to the corners fades from one end to the other.
    Handle(Geom2d_BSplineCurve)
        parallel(const TopoDS_Edge& e, double slant_at_start, double slant_at_end, const gp_Pnt2d (&to)[2]) const {
        constexpr int spans = 32;
        Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, spans + 1);
        for (int i = 0; i <= spans; ++i) {
            const double part = double(i) / spans, slant = slant_at_start * (1 - part) + slant_at_end * part;
            const End here = at(e, part);
            points->SetValue(i + 1, moved(here.uv, here.outward * m_distance + here.along * slant));
        }
        const bool closed = is_closed(e);
        if (!closed) {
            points->SetValue(1, to[0]);
            points->SetValue(spans + 1, to[1]);
        }
        Handle(TColStd_HArray1OfReal) ways = new TColStd_HArray1OfReal(1, spans + 1, 0);
        for (int i = 1; i <= spans; ++i)
            ways->SetValue(i + 1,
                           ways->Value(i) + on_surface(points->Value(i)).Distance(on_surface(points->Value(i + 1))));
        Geom2dAPI_Interpolate through(points, ways, false, 1e-12);
        if (closed && points->First().Distance(points->Last()) < 1e-9) { // smooth at the closing point, too
            const double way = ways->Value(2) + ways->Value(spans + 1) - ways->Value(spans);
            const gp_Vec2d slope = gp_Vec2d(points->Value(spans), points->Value(2)) / way;
            through.Load(slope, slope, false);
        }
        through.Perform();
        if (!through.IsDone()) fail("the new outline could not be drawn");
        return through.Curve();
    }

    void replace(const TopoDS_Edge& e) {
        const End start = at(e, 0), end = at(e, 1);
        const bool closed = is_closed(e);
        const Corner first = closed ? Corner{start.outward * m_distance, true} : corner(e, false);
        const Corner last = closed ? Corner{end.outward * m_distance, true} : corner(e, true);
        const gp_Pnt2d to[2]{moved(start.uv, first.by), moved(end.uv, last.by)};
        double a, b;
        const Handle(Geom2d_Curve) on_surface = BRep_Tool::CurveOnSurface(e, m_copied.face, a, b);
        const Geom2dAdaptor_Curve old(on_surface, a, b);
        if (old.GetType() == GeomAbs_Line && runs_straight_in_uv(m_on))
            draw_straight(to[0], to[1], m_origin.Find(e));
        else if (const Handle(Geom2d_Curve) arc = wider_arc(old, start, to[0], end, to[1]); !arc.IsNull())
            draw(arc, m_origin.Find(e));
        else
            draw(parallel(e, first.by * start.along, last.by * end.along, to), m_origin.Find(e));
        draw_side(first, false, start.uv, to[0]);
        draw_side(last, true, end.uv, to[1]);
    }

    TopoDS_Face wide_face() const {
        struct Range {
            double from = 0, to = 0, lowest = 0, highest = 0;
            double period = 0; // 0: the surface doesn't close this way

            void widen(double more) {
                if (period > 0 && to - from + 2 * more >= period - 1e-9)
                    to = from + period;
                else {
                    from -= more;
                    to += more;
                    if (!(period > 0)) from = std::max(from, lowest), to = std::min(to, highest);
                }
            }
        } u, v;
        BRepTools::UVBounds(m_copied.face, u.from, u.to, v.from, v.to);
        gp_Pnt p;
        gp_Vec du, dv;
        m_on.D1((u.from + u.to) / 2, (v.from + v.to) / 2, p, du, dv);
        m_surface->Bounds(u.lowest, u.highest, v.lowest, v.highest);
        if (m_surface->IsUPeriodic()) u.period = m_surface->UPeriod();
        if (m_surface->IsVPeriodic()) v.period = m_surface->VPeriod();
        u.widen(2.5 * m_distance / std::max(du.Magnitude(), 1e-9));
        v.widen(2.5 * m_distance / std::max(dv.Magnitude(), 1e-9));
        const TopoDS_Face wide = BRepBuilderAPI_MakeFace(m_surface, u.from, u.to, v.from, v.to, 1e-7);
        // It makes no seam where a round face does not begin with the surface.
        return u.period > 0 || v.period > 0 ? sew({{wide}}, 1e-7).sheets[0][0] : wide;
    }

    TopoDS_Face divide(BRepTools_History& history) {
        BRepAlgoAPI_Splitter split;
        TopTools_ListOfShape wide, lines;
        wide.Append(wide_face());
        for (const Line& l : m_outline) lines.Append(l.edge);
        split.SetArguments(wide);
        split.SetTools(lines);
        split.SetNonDestructive(true);
        split.SetFuzzyValue(1e-7);
        split.Build();
        if (split.HasErrors()) fail("a face could not be extended");
        const TopoDS_Shape inside = BRepBuilderAPI_MakeVertex(inner_point(m_old));
        TopoDS_Face grown;
        double nearest = 1e-6;
        for (const TopoDS_Face& f : faces_of(split.Shape()))
            if (const BRepExtrema_DistShapeShape gap(inside, f); gap.IsDone() && gap.Value() < nearest) {
                nearest = gap.Value();
                grown = f;
            }
        if (grown.IsNull()) fail("a face could not be extended");
        grown.Orientation(m_old.Orientation());
        history.AddModified(m_old, grown);
        for (const Line& l : m_outline) {
            if (l.replaces.IsNull()) continue;
            const TopTools_ListOfShape& now = split.Modified(l.edge);
            for (const TopoDS_Shape& s : now) history.AddModified(l.replaces, s);
            if (now.IsEmpty()) history.AddModified(l.replaces, l.edge);
        }
        for (TopTools_DataMapIteratorOfDataMapOfShapeShape i(m_origin); i.More(); i.Next())
            if (i.Key().ShapeType() == TopAbs_VERTEX) {
                const TopTools_ListOfShape& now = split.Modified(i.Key());
                history.AddModified(i.Value(), now.IsEmpty() ? i.Key() : now.First());
            }
        return grown;
    }

    const TopoDS_Face m_old;
    Copied m_copied;
    const double m_distance;
    const EdgeFaces& m_sheet;
    Reaches& m_reaches;
    bool m_settled = false; // all proposals are made
    const Handle(Geom_Surface) m_surface;
    const GeomAdaptor_Surface m_on;
    TopTools_MapOfShape m_selected;
    TopTools_DataMapOfShapeShape m_origin;
    Edges m_wire; // the one at work
    std::vector<Line> m_outline;
    std::vector<Longer> m_longer;
    bool m_has_patched_sides = false;
};
} // namespace

Changed extended(const Faces& sheet, const Edges& at, double distance) {
    TopTools_MapOfShape selected;
    const EdgeFaces edges = edge_faces(sheet);
    TopTools_MapOfShape corners;
    for (const TopoDS_Edge& e : at) {
        if (!is_open(edges, e)) fail("only boundary edges can be extended");
        selected.Add(e);
        corners.Add(TopExp::FirstVertex(e));
        corners.Add(TopExp::LastVertex(e));
    }
    Reaches reaches;
    std::vector<std::unique_ptr<Grower>> growers; // one for each face, null for those that stay
    for (const TopoDS_Face& f : sheet) {
        bool grows = false;
        for (TopExp_Explorer x(f, TopAbs_EDGE); x.More() && !grows; x.Next()) grows = selected.Contains(x.Current());
        growers.push_back(grows ? std::make_unique<Grower>(f, selected, distance, edges, reaches) : nullptr);
    }
    Changed c{{}, new BRepTools_History};
    Faces now;
    for (std::size_t i = 0; i < sheet.size(); ++i) now.push_back(growers[i] ? growers[i]->run(*c.history) : sheet[i]);
    if (now.size() > 1) {
        const Sewn sewn = sew({now}, 1e-6);
        now = sewn.sheets.front();
        c.history->Merge(sewn.history);
    }
    c.shape = sheet_of(now);
    if (std::ranges::none_of(growers, [](const auto& g) { return g && g->has_patched_sides(); })) return c;
    TopTools_MapOfShape moved;
    for (TopTools_MapIteratorOfMapOfShape i(corners); i.More(); i.Next()) add_images(*c.history, i.Key(), moved);
    // A curved neighbour of the grown edge consists of itself and its continuation.
    const Changed whole = with_edges_joined(c.shape, moved);
    c.shape = whole.shape;
    c.history->Merge(whole.history);
    return c;
}
} // namespace KYR::Shape
