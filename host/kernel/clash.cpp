// Which bodies and faces meet, where a line goes through them, and what lies inside.
#include "host/kernel/measure.h"
#include "host/kernel/nearest.h"
#include "host/kernel/shape/imprint.h"
#include "host/kernel/shape/solid_boolean.h"
#include "host/kernel/table.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>

using namespace KYR::Kernel;

// ---- clashes ----------------------------------------------------------------------------------------------------

namespace {
bool is_solid(BV_ENTITY_t e) {
    return BV_ENTITY_ask_class(e) == BV_CLASS::body && BV_BODY_ask_type(e) == BV_BODY_TYPE::solid;
}
BV_list faces_of(BV_ENTITY_t e) { return BV_ENTITY_ask_class(e) == BV_CLASS::body ? BV_BODY_ask_faces(e) : BV_list{e}; }

// A point of the other one decides, since their surfaces do not meet.
bool encloses(BV_ENTITY_t outer, BV_ENTITY_t inner) {
    // Only a solid has an inside, so a sheet or a face encloses nothing.
    if (!is_solid(outer)) return false;
    // The first vertex will do, as one point stands for all. An entity without any vertex is not
    // reported as enclosed.
    const TopExp_Explorer vertex(occ_shape(inner), TopAbs_VERTEX);
    return vertex.More() && BV_BODY_contains_vector(outer, occ_point(BRep_Tool::Pnt(TopoDS::Vertex(vertex.Current()))));
}

// Faces cross where they meet inside both of them, at an angle.
bool faces_cross(BV_ENTITY_t a, BV_ENTITY_t b) {
    const auto is_inside = [](BV_ENTITY_t face, const Point3& p) {
        // The nearest entity must be the face itself. If it is an edge or a vertex, the point lies
        // on the border, and faces that merely meet there do not cross. The tenfold precision
        // allows for the error of a computed midpoint.
        const BV_range_r r = BV_range(face, p);
        return r.a.sub == face && r.distance < 10 * BV_SESSION_ask_precision();
    };
    const auto lines = KYR::Shape::section(occ_face(a), occ_face(b), 0);
    return std::any_of(lines.begin(), lines.end(), [&](const TopoDS_Edge& e) {
        // One point stands for each line of the section. For unit normals the length of the cross
        // product is the sine of the angle between them, so 1e-4 lets through all but faces that
        // are parallel to within about 0.006 degrees.
        const Point3 p = occ_point(KYR::Shape::middle_of(e));
        return is_inside(a, p) && is_inside(b, p) &&
               length(cross(BVP_FACE_evaluate_normal(a, p), BVP_FACE_evaluate_normal(b, p))) > 1e-4;
    });
}

bool share_volume(BV_ENTITY_t a, BV_ENTITY_t b) {
    using namespace KYR::Shape;
    // Only the outcome counts; the combined shape is thrown away and neither body changes.
    return combine(occ_shape(a), {occ_shape(b)}, Operation::intersect, 0).outcome == Cut::done;
}

BV_CLASH kind_of(BV_ENTITY_t target, BV_ENTITY_t tool) {
    // For two solids the common volume decides. Otherwise pairs of faces are tried until one
    // crosses, with the distance asked first to spare the section of faces that are apart.
    if (is_solid(target) && is_solid(tool)) return share_volume(target, tool) ? BV_CLASH::crossing : BV_CLASH::touching;
    for (const BV_ENTITY_t a : faces_of(target))
        for (const BV_ENTITY_t b : faces_of(tool))
            if (BV_range(a, b, {BV_SESSION_ask_precision()}) && faces_cross(a, b)) return BV_CLASH::crossing;
    return BV_CLASH::touching;
}
} // namespace

std::vector<BV_clash> BV_TOPOL_clash(BV_span targets, BV_span tools, bool find_kind) {
    return occ_call("BV_TOPOL_clash", [&] {
        std::vector<BV_clash> out;
        // Being inside is asked only when the two are out of reach of each other, which is what
        // encloses needs to judge by one point. It is tried both ways, and reported even when the
        // kind was not asked for.
        for (const BV_ENTITY_t target : targets)
            for (const BV_ENTITY_t tool : tools)
                if (BV_range(target, tool, {BV_SESSION_ask_precision()}))
                    out.push_back({target, tool, find_kind ? kind_of(target, tool) : BV_CLASH::any});
                else if (encloses(target, tool) || encloses(tool, target))
                    out.push_back({target, tool, BV_CLASH::inside});
        return out;
    });
}

// ---- picks ------------------------------------------------------------------------------------------------------

namespace {
constexpr double reach = 1e3; // either way along a line

// Compares places among the pieces, so both shapes must belong to the same body.
bool share_a_vertex(const Pieces& p, const TopoDS_Shape& a, const TopoDS_Shape& b) {
    for (TopExp_Explorer x(a, TopAbs_VERTEX); x.More(); x.Next())
        for (TopExp_Explorer y(b, TopAbs_VERTEX); y.More(); y.Next())
            if (p.find(x.Current()) == p.find(y.Current())) return true;
    return false;
}

void pick_faces(std::vector<BV_pick>& out, const Found& body, int index, const gp_Lin& line) {
    // Hits are compared only with those of the same body, which start here. Another body hit at
    // the same distance keeps its own pick.
    const std::size_t first = out.size();
    const double tol = BV_SESSION_ask_precision();
    for (int f = 1; f <= body.pieces().faces().last; ++f) {
        if (body.pieces().box_of(f).IsOut(line)) continue;
        for (const auto& [t, point, uv] : body.pieces().probe(f).met_by(line, -reach, reach)) {
            // A line through the edge of a box meets two faces at the same t, and only the first
            // is kept. The shared vertex is needed as well: the two sides of a very thin plate may
            // be as close, but both count.
            const bool is_known =
                std::any_of(out.begin() + static_cast<std::ptrdiff_t>(first), out.end(), [&](const BV_pick& p) {
                    return std::abs(p.t - t) < 10 * tol &&
                           share_a_vertex(body.pieces(), occ_shape(p.entity), body.pieces().at(f));
                });
            if (!is_known) out.push_back({body.number(f), index, occ_point(point), t});
        }
    }
}
void pick_edges(std::vector<BV_pick>& out, const Found& body, int index, const gp_Lin& line) {
    // The search for the distance works between shapes, so the line is made into an edge of
    // limited length.
    const TopoDS_Edge along = BRepBuilderAPI_MakeEdge(line, -reach, reach);
    for (int e = body.pieces().edges().first; e <= body.pieces().edges().last; ++e) {
        // A copy, made larger because an edge counts as hit when the line passes within the
        // precision, which may be just outside its box.
        Bnd_Box box = body.pieces().box_of(e);
        box.Enlarge(BV_SESSION_ask_precision());
        if (box.IsOut(line) || body.pieces().is_hidden(e)) continue;
        const BRepExtrema_DistShapeShape d(body.pieces().at(e), along);
        if (!d.IsDone() || d.Value() > BV_SESSION_ask_precision()) continue;
        // Only the first of the nearest points is used, so an edge that the line meets twice gives
        // one pick.
        const gp_Pnt p = d.PointOnShape1(1);
        // The signed distance from the start of the line: a hit 3 behind it has t = -3.
        out.push_back({body.number(e), index, occ_point(p), gp_Vec(line.Location(), p).Dot(line.Direction())});
    }
}
void put_in_order(std::vector<BV_pick>& picks, const Point3& from, int limit) {
    // Hits at the start are set to exactly 0 before the sort. Tiny differences then do not decide,
    // and the stable sort leaves them in the order in which they were found.
    for (BV_pick& p : picks)
        if (std::abs(p.t) <= BV_SESSION_ask_precision()) {
            p.t = 0;
            p.point = from;
        }
    std::stable_sort(picks.begin(), picks.end(), [](const BV_pick& a, const BV_pick& b) { return a.t < b.t; });
    // The cut comes after the sort, so the lowest t stay, and hits behind the start come before
    // those ahead. A limit of 0 keeps all.
    if (limit > 0 && picks.size() > static_cast<std::size_t>(limit)) picks.resize(static_cast<std::size_t>(limit));
}
template <class Pick> std::vector<BV_pick> picked(const char* function, BV_span bodies, const Point3& p,
                                                  const Vector3& direction, int limit, const Pick& pick) {
    return occ_call(function, [&] {
        const gp_Lin line(occ_point(p), occ_direction(direction));
        std::vector<BV_pick> picks;
        // Each pick carries the index of its body in the given list, so a caller can tell apart
        // bodies that are listed more than once.
        for (std::size_t i = 0; i < bodies.size(); ++i)
            pick(picks, find_of_class(function, bodies[i], BV_CLASS::body), static_cast<int>(i), line);
        put_in_order(picks, p, limit);
        return picks;
    });
}
} // namespace

std::vector<BV_pick> BV_BODY_pick_faces(BV_span bodies, const Point3& p, const Vector3& direction) {
    return picked("BV_BODY_pick_faces", bodies, p, direction, 0, pick_faces);
}
BV_picks BV_BODY_pick_topols(BV_span bodies, const Point3& p, const Vector3& direction, int limit) {
    const auto those = [&](const auto& pick) {
        return picked("BV_BODY_pick_topols", bodies, p, direction, limit, pick);
    };
    // The limit holds for faces and edges separately: with a limit of 1 there may be one of each.
    return {those(pick_faces), those(pick_edges)};
}

// ---- inside or outside ------------------------------------------------------------------------------------------

bool BV_FACE_contains_vectors(BV_ENTITY_t face, const Point3& p) {
    return occ_call("BV_FACE_contains_vectors", face, [&] {
        const Found f = find_of_class("BV_FACE_contains_vectors", face, BV_CLASS::face);
        const auto feet =
            f.pieces().probe(f.place).feet(occ_point(p)); // computed points lie a little beside the surface
        // With a foot on the surface, what is measured is how far the foot lies from the face, not
        // how far p lies off the surface. Without one, p itself is measured.
        const gp_Pnt on_surface = feet.empty() ? occ_point(p) : feet[0].point;
        return nearest_on(f.pieces(), f.place, on_surface, BV_SESSION_ask_precision()).distance <=
               BV_SESSION_ask_precision();
    });
}
bool BV_BODY_contains_vector(BV_ENTITY_t solid, const Point3& p) {
    return occ_call("BV_BODY_contains_vector", solid, [&] {
        return find_of_class("BV_BODY_contains_vector", solid, BV_CLASS::body)
            .pieces()
            .solid_probe()
            .contains(occ_point(p));
    });
}
