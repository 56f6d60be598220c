// Lines along which a sheet is cut.
#include "host/kernel/shape/cut_line.h"
#include "host/kernel/face_border.h"
#include "host/kernel/measure.h"
#include "host/kernel/occ.h"
#include "host/kernel/shape/walk.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepLib.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GCE2d_MakeSegment.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <optional>

namespace KYR::Shape {
namespace {
struct Use { // an edge that runs past a point, as one face uses it
    TopoDS_Edge edge;
    int face; // place in the list
    double t; // of the point
};

Bnd_Box box_of(const TopoDS_Edge& e) {
    Bnd_Box box;
    BRepBndLib::Add(e, box);
    return box;
}

class Inside { // of a face: on a bent one a line is to end where the parameters begin anew
  public:
    Inside(const TopoDS_Face& f, const BRepAdaptor_Surface& s) {
        if (s.GetType() == GeomAbs_Plane)
            m_flat.emplace(f);
        else
            m_bent = std::make_unique<BRepTopAdaptor_FClass2d>(f, 1e-9);
    }
    TopAbs_State side(const gp_Pnt2d& p) const { return m_flat ? m_flat->side(p) : m_bent->Perform(p, false); }

  private:
    std::optional<Kernel::FaceBorder> m_flat;
    std::unique_ptr<BRepTopAdaptor_FClass2d> m_bent;
};

struct Front { // where a line has come to
    gp_Pnt at;
    gp_Vec ahead;            // unit length
    std::vector<int> behind; // the faces on which it came
};

class Tracer {
  public:
    Tracer(const Faces& pieces, const TopTools_MapOfShape& line, double tolerance)
        : m_pieces(pieces), m_edges(edge_faces(pieces)), m_line(line), m_near(std::max(2e-7, 2 * tolerance)) {}

    Continuation run() {
        Edges line;
        for (int i = 1; i <= m_edges.Extent(); ++i)
            if (m_line.Contains(m_edges.FindKey(i)))
                line.push_back(TopoDS::Edge(m_edges.FindKey(i).Oriented(TopAbs_FORWARD)));
        TopTools_IndexedDataMapOfShapeListOfShape meeting; // edges of the line at each of its vertices
        TopExp::MapShapesAndAncestors(compound_of(line), TopAbs_VERTEX, TopAbs_EDGE, meeting);
        for (const TopoDS_Edge& e : line)
            for (const bool last : {false, true})
                if (meeting.FindFromKey(last ? TopExp::LastVertex(e) : TopExp::FirstVertex(e)).Extent() == 1)
                    follow(end_of(e, last));
        return std::move(m_found);
    }

  private:
    bool is_border_of(int face, const TopoDS_Edge& e) const {
        return std::ranges::any_of(m_edges.FindFromKey(e),
                                   [&](const TopoDS_Shape& s) { return s.IsSame(m_pieces[face]); });
    }
    Front end_of(const TopoDS_Edge& e, bool last) const {
        const BRepAdaptor_Curve c(e);
        Front f;
        c.D1(last ? c.LastParameter() : c.FirstParameter(), f.at, f.ahead);
        f.ahead = f.ahead.Normalized() * (last ? 1 : -1);
        for (int i = 0; i < int(m_pieces.size()); ++i)
            if (is_border_of(i, e)) f.behind.push_back(i);
        return f;
    }

    // One that runs a little aslant over a tube, or half of one, winds round and round that: it divides nothing.
    void follow(Front f) {
        constexpr int most = 3; // ways over one face: from its middle all round, and some more to a border near by
        const std::size_t before = m_found.added.size();
        std::vector<int> ways(m_pieces.size());
        m_met_line = false;
        for (int leg = 0; leg < 100; ++leg) {
            const std::vector<Use> uses = around(f.at);
            for (const Use& u : uses)
                if (is_open(m_edges, u.edge) || (leg && is_line(u.edge))) return;
            if (!goes_on_along_edge(f, uses) && !goes_on_in_face(f, uses)) return;
            if (m_met_line) return;
            for (const int face : f.behind)
                if (++ways[face] > most) {
                    m_found.added.resize(before);
                    return;
                }
        }
    }
    bool is_line(const TopoDS_Edge& e) const { return m_line.Contains(e) || m_found.existing.Contains(e); }

    std::vector<Use> around(const gp_Pnt& p) const {
        std::vector<Use> found;
        for (std::size_t i = 0; i < m_pieces.size(); ++i)
            for (TopExp_Explorer x(m_pieces[i], TopAbs_EDGE); x.More(); x.Next()) {
                const TopoDS_Edge& e = TopoDS::Edge(x.Current());
                if (BRep_Tool::Degenerated(e)) continue;
                double from, to;
                const Handle(Geom_Curve) c = BRep_Tool::Curve(e, from, to);
                double t = from, distance = c->Value(from).Distance(p);
                if (const double d = c->Value(to).Distance(p); d < distance) distance = d, t = to;
                if (distance > m_near)
                    if (const GeomAPI_ProjectPointOnCurve foot(p, c, from, to); foot.NbPoints())
                        if (foot.LowerDistance() < distance)
                            distance = foot.LowerDistance(), t = foot.LowerDistanceParameter();
                if (distance <= std::max(m_near, BRep_Tool::Tolerance(e))) found.push_back({e, int(i), t});
            }
        return found;
    }

    bool goes_on_along_edge(Front& f, const std::vector<Use>& uses) {
        for (const Use& u : uses) {
            if (is_line(u.edge)) continue;
            const BRepAdaptor_Curve c(u.edge);
            for (const bool last : {false, true}) { // does it leave from here, towards its last or first end?
                const double start = last ? c.FirstParameter() : c.LastParameter();
                if (c.Value(start).Distance(f.at) > m_near) continue;
                gp_Pnt p;
                gp_Vec d;
                c.D1(start, p, d);
                if ((d.Normalized() * (last ? 1 : -1) - f.ahead).Magnitude() > 0.01) continue;
                m_found.existing.Add(u.edge);
                f = end_of(u.edge, last);
                return true;
            }
        }
        return false;
    }

    // The direction in which the line enters the face of this use. Over an edge it keeps its angle to that edge, as if
    // the two faces were rolled out flat.
    gp_Vec entering(const Front& f, const Use& u) const {
        const TopoDS_Face& face = m_pieces[u.face];
        const gp_Vec n = normal_at(face, uv_at(u.edge, face, u.t));
        const auto came_through = [&](int face) { return face != u.face && is_border_of(face, u.edge); };
        if (u.edge.Orientation() != TopAbs_INTERNAL && std::ranges::any_of(f.behind, came_through)) {
            gp_Pnt p;
            gp_Vec along;
            BRepAdaptor_Curve(u.edge).D1(u.t, p, along);
            along.Normalize();
            const double a = std::clamp(f.ahead * along, -1., 1.);
            const gp_Vec into = u.edge.Orientation() == TopAbs_REVERSED ? along ^ n : n ^ along;
            return along * a + into * std::sqrt(1 - a * a);
        }
        const gp_Vec flat = f.ahead - n * (f.ahead * n);
        return flat.Magnitude() > 0.1 ? flat.Normalized() : gp_Vec();
    }

    bool goes_on_in_face(Front& f, const std::vector<Use>& uses) {
        for (const Use& u : uses) {
            const TopoDS_Face& face = m_pieces[u.face];
            const BRepAdaptor_Surface s(face);
            gp_Vec ahead = entering(f, u);
            if (ahead.Magnitude() < 0.5) continue;
            const gp_Pnt2d start = uv_at(u.edge, face, u.t);
            const Inside inside(with_border_in_uv(face), s);
            const bool leads_in =
                std::ranges::any_of(std::array{20., 4., 1.5}, [&](double far) { // the border may be near
                    gp_Vec probe = ahead * (far * m_near);
                    return inside.side(walk(s, start, probe, 1)) == TopAbs_IN;
                });
            if (!leads_in) continue;
            cross(face, s, inside, start, ahead);
            f.at = m_end;
            f.ahead = ahead.Normalized();
            f.behind = {u.face};
            return true;
        }
        return false;
    }

    // Draws the line over one face, to its border or to a line that lies in it.
    void cross(const TopoDS_Face& face, const BRepAdaptor_Surface& s, const Inside& inside, const gp_Pnt2d& start,
               gp_Vec& ahead) {
        const double stride = size_of(face) / 60;
        // Some way before the border a place counts as on it already. A line that ended there would not divide the
        // face.
        const auto is_out = [&](const gp_Pnt2d& p) { return inside.side(p) == TopAbs_OUT; };
        std::vector<gp_Pnt2d> path{start};
        for (int i = 0; i < 400; ++i) {
            gp_Vec w = ahead * stride;
            gp_Pnt2d next = walk(s, path.back(), w, 2);
            if (is_out(next)) {
                double in = 0, beyond = 1;
                while ((beyond - in) * stride > 1e-10) {
                    const double half = (in + beyond) / 2;
                    gp_Vec part = ahead * (stride * half);
                    (is_out(walk(s, path.back(), part, 2)) ? beyond : in) = half;
                }
                w = ahead * (stride * beyond);
                next = walk(s, path.back(), w, 2);
                if (beyond * stride < stride / 20 && path.size() > 2) path.pop_back(); // no short last span
                path.push_back(next);
                ahead = w.Normalized();
                break;
            }
            path.push_back(next);
            ahead = w.Normalized();
        }
        add(face, curve_through(path, s));
    }

    static Handle(Geom2d_Curve) curve_through(const std::vector<gp_Pnt2d>& path, const BRepAdaptor_Surface& s) {
        if (path.size() == 2 || runs_straight_in_uv(s))
            return Handle(Geom2d_Curve)(GCE2d_MakeSegment(path.front(), path.back()).Value());
        Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, int(path.size()));
        for (std::size_t i = 0; i < path.size(); ++i) points->SetValue(int(i) + 1, path[i]);
        Geom2dAPI_Interpolate through(points, false, 1e-12);
        through.Perform();
        if (!through.IsDone()) fail("a cut could not be continued");
        return Handle(Geom2d_Curve)(through.Curve());
    }
    void add(const TopoDS_Face& face, const Handle(Geom2d_Curve) & c) {
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
        const double from = c->FirstParameter();
        double to = c->LastParameter();
        auto edge = [&](double a, double b) {
            TopoDS_Edge e = BRepBuilderAPI_MakeEdge(c, surface, a, b);
            BRepLib::BuildCurve3d(e, 1e-8);
            return e;
        };
        // a line that lies in the face already ends this one
        Edges others = m_found.added;
        for (TopExp_Explorer x(face, TopAbs_EDGE); x.More(); x.Next())
            if (x.Current().Orientation() == TopAbs_INTERNAL && is_line(TopoDS::Edge(x.Current())))
                others.push_back(TopoDS::Edge(x.Current()));
        // it begins on one of them, so its first bit does not count
        const double bit = (to - from) * std::min(0.5, 5 * m_near / length_of(edge(from, to))), skip = from + bit;
        for (const TopoDS_Edge& other : others)
            for (double end = to; end > skip; end = to - bit) { // it may meet that before, too
                const TopoDS_Edge mine = edge(skip, end);
                if (box_of(mine).Distance(box_of(other)) > m_near) break; // the exact distance takes longer
                const BV_range_r gap = occ_range(mine, other);
                const bool is_met_already = end < to && gap.a.t >= end;
                if (gap.distance > m_near || gap.a.t <= skip || is_met_already) break;
                to = gap.a.t;
                m_met_line = true;
            }
        m_found.added.push_back(edge(from, to));
        const gp_Pnt2d end = c->Value(to);
        m_end = surface->Value(end.X(), end.Y());
    }

    const Faces& m_pieces;
    const EdgeFaces m_edges;
    const TopTools_MapOfShape& m_line;
    const double m_near;
    Continuation m_found;
    gp_Pnt m_end; // of the last edge
    bool m_met_line = false;
};
} // namespace

Continuation continued(const Faces& pieces, const TopTools_MapOfShape& line, double tolerance) {
    return Tracer(pieces, line, tolerance).run();
}
} // namespace KYR::Shape
