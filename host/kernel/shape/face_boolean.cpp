// Two sheets that cut each other.
//
// All faces are divided by one another. The edges that pieces of both sheets share are the cut; at their middles each
// piece shows on which side of the other sheet it lies, and its neighbours lie there too, as far as no cut parts them.
#include "host/kernel/shape/face_boolean.h"
#include "host/kernel/shape/divide.h"
#include "host/kernel/shape/walk.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <TopExp_Explorer.hxx>
#include <optional>

namespace KYR::Shape {
namespace {
struct Sheet {
    Faces pieces;
    EdgeFaces edges;
    explicit Sheet(Faces f) : pieces(std::move(f)), edges(edge_faces(pieces)) {}
};

// On which side of `other` the piece lies that begins at this edge; the edge runs as the piece uses it.
Side side_at(const TopoDS_Face& piece, const TopoDS_Edge& e, const TopoDS_Face& other) {
    const BRepAdaptor_Curve c(e);
    const double t = c.FirstParameter() + (c.LastParameter() - c.FirstParameter()) * 0.4721; // off any symmetry
    gp_Pnt p;
    gp_Vec along;
    c.D1(t, p, along);
    if (along.Magnitude() < 1e-30) return Side::none;
    along.Normalize();
    if (e.Orientation() == TopAbs_REVERSED) along.Reverse();
    const gp_Pnt2d uv = uv_at(e, piece, t);
    const gp_Vec into = normal_at(piece, uv) ^ along;
    const double slope = into * normal_at(other, uv_at(e, other, t));
    if (std::abs(slope) > 0.02) return slope > 0 ? Side::front : Side::behind;
    // The surfaces touch: walk away from the edge until they are apart.
    const BRepAdaptor_Surface s(piece, false);
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(other);
    for (double away : {1e-4, 3e-4, 1e-3, 3e-3}) {
        gp_Vec w = into * away;
        const gp_Pnt2d there = walk(s, uv, w);
        const gp_Pnt q = s.Value(there.X(), there.Y());
        const GeomAPI_ProjectPointOnSurf foot(q, surface);
        if (!foot.NbPoints() || foot.LowerDistance() < 1e-6) continue;
        double u, v;
        foot.LowerDistanceParameters(u, v);
        return gp_Vec(foot.NearestPoint(), q) * normal_at(other, {u, v}) > 0 ? Side::front : Side::behind;
    }
    return Side::none;
}

// A piece that both sheets have, and whether it faces the same way in both.
std::optional<bool> shared_alike(const TopoDS_Face& piece, const Sheet& other) {
    for (const TopoDS_Face& f : other.pieces)
        if (f.IsSame(piece)) return f.Orientation() == piece.Orientation();
    return std::nullopt;
}

// The pieces of `mine` on the wanted side of `other`; empty optional: a piece lies on both. Pieces in common are left
// out.
std::optional<Faces> pieces_on(Side wanted, const Sheet& mine, const Sheet& other, const TopTools_MapOfShape& cut,
                               const TopTools_MapOfShape& borders) {
    Faces kept;
    if (wanted == Side::none) return kept;
    for (const Faces& region : connected(mine.pieces, borders)) {
        if (shared_alike(region.front(), other)) continue;
        Side side = Side::none;
        for (const TopoDS_Face& piece : region)
            for (TopExp_Explorer x(piece, TopAbs_EDGE); x.More(); x.Next()) {
                if (!cut.Contains(x.Current())) continue;
                if (x.Current().Orientation() == TopAbs_INTERNAL) return std::nullopt;
                for (const TopoDS_Shape& f : other.edges.FindFromKey(x.Current())) {
                    const Side here = side_at(piece, TopoDS::Edge(x.Current()), TopoDS::Face(f));
                    if (here == Side::none) continue;
                    if (side != Side::none && side != here) return std::nullopt;
                    side = here;
                }
            }
        if (side == Side::none) side = side_of_lump(region, other.pieces);
        if (side == wanted || side == Side::none) kept.insert(kept.end(), region.begin(), region.end());
    }
    return kept;
}
} // namespace

Side side_of_lump(const Faces& lump, const Faces& sheet) { return side_of_point(inner_point(lump.front()), sheet); }

Side side_of_point(const gp_Pnt& p, const Faces& sheet) {
    const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(p), sheet_of(sheet));
    if (!gap.IsDone()) return Side::none;
    const gp_Vec away(gap.PointOnShape2(1), gap.PointOnShape1(1));
    gp_Vec normal; // on an edge, the mean of its faces
    for (int i = 1; i <= gap.NbSolution(); ++i) {
        const TopoDS_Shape on = gap.SupportOnShape2(i);
        for (const TopoDS_Face& f : sheet) {
            const bool near = on.IsSame(f) || (on.ShapeType() != TopAbs_FACE && [&] {
                                  for (TopExp_Explorer x(f, on.ShapeType()); x.More(); x.Next())
                                      if (x.Current().IsSame(on)) return true;
                                  return false;
                              }());
            if (!near) continue;
            const GeomAPI_ProjectPointOnSurf foot(gap.PointOnShape2(i), BRep_Tool::Surface(f));
            double u, v;
            if (!foot.NbPoints()) continue;
            foot.LowerDistanceParameters(u, v);
            normal += normal_at(f, {u, v});
        }
    }
    const double height = away * normal;
    return std::abs(height) < 1e-9 ? Side::none : height > 0 ? Side::front : Side::behind;
}

CutSheets cut_sheets(const Faces& target, Side keep_of_target, const Faces& tool, Side keep_of_tool, double tolerance) {
    const Divided d = divided(target, tool, {keep_of_target != Side::none, keep_of_tool != Side::none}, tolerance);
    if (d.cut.IsEmpty()) return {Cut::apart, {}, {}, {}};
    const Sheet mine(d.pieces[0]), other(d.pieces[1]);
    const auto of_target = pieces_on(keep_of_target, mine, other, d.cut, d.borders);
    const auto of_tool = pieces_on(keep_of_tool, other, mine, d.cut, d.borders);
    if (!of_target || !of_tool) return {Cut::undivided, {}, {}, {}};
    CutSheets result{Cut::done, *of_target, *of_tool, d.history};
    // What both sheets have bounds the result only when they face it alike.
    const bool keep_alike = keep_of_tool == Side::none || keep_of_tool == keep_of_target;
    for (const TopoDS_Face& f : mine.pieces)
        if (shared_alike(f, other) == keep_alike) result.target.push_back(f);
    if (result.target.empty()) return {Cut::nothing_left, {}, {}, {}};
    return result;
}
} // namespace KYR::Shape
