// Faces that share their edges from the start need neither be sewn nor cut.
#include "host/kernel/outlined_solid.h"
#include "host/kernel/occ.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRep_Builder.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Standard_ConstructionError.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>
#include <gp_Pln.hxx>
#include <map>
#include <numbers>

namespace {
constexpr double exact = 1e-7;

// As a part file gives it back, which makes the directions of length 1 anew: else the body would count as changed.
gp_Ax3 as_stored(gp_Ax3 frame) {
    for (int i = 0; i < 4; ++i)
        frame = gp_Ax3(frame.Location(), gp_Dir(frame.Direction().XYZ()), gp_Dir(frame.XDirection().XYZ()));
    return frame;
}

struct Arc { // runs round its axis from the spoke on
    Point3 over, centre;
    Vector3 axis, spoke;
    double sweep;

    Arc(const Point3& from, const Point3& middle, const Point3& to) : over(middle) {
        const Vector3 a = over - from, b = to - from, n = cross(a, b);
        centre = from + (cross(b, n) * dot(a, a) + cross(n, a) * dot(b, b)) * (1 / (2 * dot(n, n)));
        axis = n * (1 / length(n)), spoke = from - centre;
        const double turn = std::atan2(dot(axis, cross(spoke, to - centre)), dot(spoke, to - centre));
        sweep = turn > 0 ? turn : turn + 2 * std::numbers::pi;
    }
    double radius() const { return length(spoke); }
};

gp_Ax3 frame_of(const Arc& arc) {
    return as_stored({occ_point(arc.centre), occ_direction(arc.axis), occ_direction(arc.spoke)});
}

class Builder {
  public:
    Builder(const std::vector<Point3>& corners, const std::vector<BV_outline_side>& sides)
        : m_corners(corners), m_sides(sides) {
        std::vector<TopoDS_Vertex> vertices;
        for (const Point3& p : corners) vertices.push_back(BRepBuilderAPI_MakeVertex(occ_point(p)));
        for (const auto& [from, to, over] : sides) {
            m_arcs.push_back(over ? std::optional<Arc>(Arc(corners[from], *over, corners[to])) : std::nullopt);
            if (const auto& arc = m_arcs.back()) {
                m_edges.push_back(BRepBuilderAPI_MakeEdge(new Geom_Circle(frame_of(*arc).Ax2(), arc->radius()),
                                                          vertices[from], vertices[to], 0, arc->sweep));
            } else
                m_edges.push_back(BRepBuilderAPI_MakeEdge(vertices[from], vertices[to]));
        }
    }
    TopoDS_Face face(const BV_outline& loops) const {
        const Vector3 out = area(loops);
        return is_flat(loops, out) ? flat_face(loops, out) : round_face(loops, out);
    }

  private:
    const Point3& start(const BV_pass& p) const {
        return m_corners[p.back ? m_sides[p.side].to : m_sides[p.side].from];
    }
    template <class Visit> void each_pass(const BV_outline& loops, const Visit& visit) const {
        for (const auto& loop : loops)
            for (const BV_pass& p : loop) visit(p);
    }
    Vector3 area(const BV_outline& loops) const { // twice as long as that is large, out of the solid
        const Point3& apex = start(loops.at(0).at(0));
        Vector3 sum;
        for (const auto& loop : loops) {
            std::vector<Point3> places;
            for (const BV_pass& p : loop) {
                places.push_back(start(p));
                if (m_sides[p.side].over) places.push_back(*m_sides[p.side].over);
            }
            for (std::size_t i = 0; i < places.size(); ++i)
                sum = sum + cross(places[i] - apex, places[(i + 1) % places.size()] - apex);
        }
        return sum;
    }
    bool is_flat(const BV_outline& loops, const Vector3& out) const {
        const Point3& on = start(loops[0][0]);
        double off = 0;
        each_pass(loops, [&](const BV_pass& p) {
            off = std::max(off, std::abs(dot(start(p) - on, out)));
            if (const auto& over = m_sides[p.side].over) off = std::max(off, std::abs(dot(*over - on, out)));
        });
        return off <= exact * length(out);
    }
    TopoDS_Wire wire(const std::vector<BV_pass>& loop) const {
        BRepBuilderAPI_MakeWire wire;
        for (const BV_pass& p : loop)
            wire.Add(TopoDS::Edge(m_edges[p.side].Oriented(p.back ? TopAbs_REVERSED : TopAbs_FORWARD)));
        return wire;
    }
    TopoDS_Face flat_face(const BV_outline& loops, const Vector3& out) const {
        const BV_outline_side& first = m_sides[loops[0][0].side];
        const Vector3 along = m_corners[first.to] - m_corners[first.from];
        const gp_Ax3 frame(occ_point(start(loops[0][0])), occ_direction(out),
                           occ_direction(loops[0][0].back ? -along : along));
        constexpr bool may_turn_over = false; // the outline runs round the normal
        BRepBuilderAPI_MakeFace face(gp_Pln(as_stored(frame)), wire(loops[0]), may_turn_over);
        for (std::size_t i = 1; i < loops.size(); ++i) face.Add(wire(loops[i]));
        return face.Face();
    }
    // u turns with the first arc, and v runs along the straight sides.
    TopoDS_Face round_face(const BV_outline& loops, const Vector3& out) const {
        std::vector<const Arc*> arcs;
        each_pass(loops, [&](const BV_pass& p) {
            if (m_arcs[p.side]) arcs.push_back(&*m_arcs[p.side]);
        });
        if (loops.size() != 1 || arcs.size() != 2) throw Standard_ConstructionError("no round face");
        const Arc &arc = *arcs[0], &other = *arcs[1];
        const double rise = dot(other.centre - arc.centre, arc.axis), growth = other.radius() - arc.radius();
        const bool is_cone = std::abs(growth) > exact;
        const double lean = is_cone ? std::atan(growth / rise) : 0;
        const gp_Ax3 frame = frame_of(arc);
        const Handle(Geom_Surface) surface =
            is_cone ? Handle(Geom_Surface)(new Geom_ConicalSurface(frame, lean, arc.radius()))
                    : Handle(Geom_Surface)(new Geom_CylindricalSurface(frame, arc.radius()));
        const auto on_surface = [&](const Point3& p) {
            const Vector3 spoke = p - arc.centre;
            const double u = std::atan2(dot(arc.axis, cross(arc.spoke, spoke)), dot(arc.spoke, spoke)),
                         again = u + 2 * std::numbers::pi;
            const auto off = [&](double turn) { return std::min(std::abs(turn), std::abs(turn - arc.sweep)); };
            return gp_Pnt2d(off(again) < off(u) ? again : u, dot(spoke, arc.axis) / std::cos(lean));
        };
        const BRep_Builder build;
        TopoDS_Face face;
        build.MakeFace(face, surface, exact);
        each_pass(loops, [&](const BV_pass& p) {
            const gp_Pnt2d from = on_surface(m_corners[m_sides[p.side].from]),
                           to = on_surface(m_corners[m_sides[p.side].to]);
            const auto& turn = m_arcs[p.side];
            if (!turn && std::abs(to.X() - from.X()) * arc.radius() > exact)
                throw Standard_ConstructionError("a side leads aslant over a round face");
            const gp_Dir2d way = turn ? gp_Dir2d(dot(turn->axis, arc.axis), 0) : gp_Dir2d(0, to.Y() - from.Y());
            build.UpdateEdge(m_edges[p.side], new Geom2d_Line(from, way), face, exact);
        });
        const bool looks_out = dot(out, arc.over - arc.centre) > 0;
        const TopoDS_Wire border = wire(loops[0]);
        build.Add(face, looks_out ? border : TopoDS::Wire(border.Reversed()));
        return looks_out ? face : TopoDS::Face(face.Reversed());
    }
    const std::vector<Point3>& m_corners;
    const std::vector<BV_outline_side>& m_sides;
    std::vector<std::optional<Arc>> m_arcs;
    std::vector<TopoDS_Edge> m_edges;
};
} // namespace

BV_ENTITY_t BV_BODY_create_solid_from_outlines(const std::vector<Point3>& corners,
                                               const std::vector<BV_outline_side>& sides,
                                               const std::vector<BV_outline>& faces) {
    return occ_call("BV_BODY_create_solid_from_outlines", [&] {
        const Builder builder(corners, sides);
        const BRep_Builder build;
        TopoDS_Shell shell;
        build.MakeShell(shell);
        for (const BV_outline& loops : faces) build.Add(shell, builder.face(loops));
        shell.Closed(true);
        return occ_new_body(BRepBuilderAPI_MakeSolid(shell));
    });
}
BV_ENTITY_t BV_BODY_create_solid_polyhedron(const std::vector<Point3>& corners, const std::vector<BV_polygon>& faces) {
    std::map<std::pair<std::size_t, std::size_t>, std::size_t> known;
    std::vector<BV_outline_side> sides;
    std::vector<BV_outline> outlines;
    for (const BV_polygon& loops : faces)
        for (BV_outline& outline = outlines.emplace_back(); const auto& loop : loops) {
            auto& passes = outline.emplace_back();
            for (std::size_t i = 0; i < loop.size(); ++i) {
                const std::size_t from = loop[i], to = loop[(i + 1) % loop.size()];
                const auto [side, is_new] = known.try_emplace(std::minmax(from, to), sides.size());
                if (is_new) sides.push_back({std::min(from, to), std::max(from, to)});
                passes.push_back({side->second, from > to});
            }
        }
    return BV_BODY_create_solid_from_outlines(corners, sides, outlines);
}
