// Sheets joined along edges that lie on each other.
#include "host/kernel/shape/sew.h"
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <algorithm>
#include <ranges>

namespace KYR::Shape {
// Sides that are shorter than the tolerance shrink to points, and the library leaves edges without length there.
static Edges points_in_border(const TopoDS_Face& f) {
    // Read twice: in closed_up such edges hint that a face has shrunk to a sliver, and in
    // without_points_if_flat they are taken out.
    Edges points;
    for (TopExp_Explorer x(f, TopAbs_EDGE); x.More(); x.Next())
        if (const TopoDS_Edge& e = TopoDS::Edge(x.Current()); BRep_Tool::Degenerated(e)) points.push_back(e);
    return points;
}
// Flat faces have no tips of their own. Booleans and meshes break down at them as soon as the shape is moved.
static TopoDS_Face without_points_if_flat(const TopoDS_Face& f) {
    const Edges points = points_in_border(f);
    // Only planes are treated, since a cone or a sphere needs its edge without length at the tip
    // or pole.
    if (points.empty() || BRepAdaptor_Surface(f, false).GetType() != GeomAbs_Plane) return f;
    const Handle(BRepTools_ReShape) border = new BRepTools_ReShape;
    for (const TopoDS_Edge& e : points) border->Remove(e);
    return TopoDS::Face(border->Apply(f));
}
// Those of which two long sides are left, that lie on each other.
static Faces closed_up(const std::vector<Faces>& sheets, BRepBuilderAPI_Sewing& sewing, double tolerance) {
    Faces closed;
    for (const TopoDS_Face& f : sheets | std::views::join) {
        const TopoDS_Shape sewn = sewing.Modified(f);
        if (sewn.IsNull() || points_in_border(TopoDS::Face(sewn)).empty()) continue;
        const Edges sides = edges_of(TopoDS::Face(sewn));
        // The area is held against a strip two tolerances wide: with a tolerance of 0.01 and a
        // side of 5 it must stay below 0.1. The face handed on is the old one, which the caller
        // can find in its sheets.
        if (sides.size() == 2 && area_of(TopoDS::Face(sewn)) < 2 * tolerance * length_of(sides[0])) closed.push_back(f);
    }
    return closed;
}

Sewn sew(const std::vector<Faces>& sheets, double tolerance) {
    BRepBuilderAPI_Sewing sewing(tolerance);
    for (const Faces& sheet : sheets)
        for (const TopoDS_Face& f : sheet) sewing.Add(f);
    sewing.Perform();
    if (sewing.SewedShape().IsNull()) fail("the sheets could not be sewn");

    if (const Faces closed = closed_up(sheets, sewing, tolerance);
        !closed.empty()) { // their neighbours meet without them
        std::vector<Faces> others = sheets;
        // A sheet may become empty but keeps its place in the list, so results still match the
        // caller's order. Each further call has fewer faces, so the recursion ends.
        for (Faces& sheet : others)
            std::erase_if(sheet, [&](const TopoDS_Face& f) { return std::ranges::count(closed, f); });
        Sewn result = sew(others, tolerance);
        // The inner call never saw these faces, so their removal is noted here.
        for (const TopoDS_Face& f : closed) result.history->Remove(f);
        return result;
    }

    Sewn result{{}, new BRepTools_History};
    for (const Faces& sheet : sheets) {
        Faces& now = result.sheets.emplace_back();
        for (const TopoDS_Face& f : sheet) {
            const TopoDS_Shape sewn = sewing.Modified(f);
            if (sewn.IsNull()) fail("a face is narrower than the tolerance with which it is sewn");
            // Sewing may turn faces over to make them agree; each gets its own orientation back.
            now.push_back(without_points_if_flat(TopoDS::Face(sewn.Oriented(f.Orientation()))));
            if (!now.back().IsSame(f)) result.history->AddModified(f, now.back());
            for (const TopAbs_ShapeEnum type : {TopAbs_EDGE, TopAbs_VERTEX}) {
                TopTools_IndexedMapOfShape old;
                TopExp::MapShapes(f, type, old);
                for (int k = 1; k <= old.Extent(); ++k) {
                    // Neighbouring faces share edges and vertices, which would otherwise be
                    // entered once for each face.
                    if (result.history->IsRemoved(old(k)) || !result.history->Modified(old(k)).IsEmpty()) continue;
                    // The context holds what sewing put in place of each edge and vertex. Null
                    // means that it is gone; a replacement may consist of several pieces, and each
                    // is entered.
                    const TopoDS_Shape made = sewing.GetContext()->Apply(old(k));
                    if (made.IsNull())
                        result.history->Remove(old(k));
                    else if (!made.IsSame(old(k)))
                        for (TopExp_Explorer x(made, type); x.More(); x.Next())
                            result.history->AddModified(old(k), x.Current());
                }
            }
        }
    }
    return result;
}

std::vector<int> hanging_on_first(const std::vector<Faces>& sheets) {
    Faces all;
    TopTools_DataMapOfShapeInteger from;
    for (std::size_t i = 0; i < sheets.size(); ++i)
        for (const TopoDS_Face& f : sheets[i]) {
            all.push_back(f);
            from.Bind(f, int(i));
        }
    std::vector<bool> reached(sheets.size());
    // Empty sheets have no face through which they could be reached, so they count as hanging on
    // from the start.
    for (std::size_t i = 0; i < sheets.size(); ++i) reached[i] = i == 0 || sheets[i].empty();
    const std::vector<Faces> groups = connected(all);
    // One pass may not do, as a sheet with two lumps links two groups. If the first group holds
    // sheets 1 and 2 and the second 0 and 1, the first pass reaches 1, the next 2, and a third
    // finds nothing new.
    for (bool more = true; more;) {
        more = false;
        for (const Faces& group : groups) {
            bool holds = false;
            for (const TopoDS_Face& f : group) holds |= reached[from.Find(f)];
            for (const TopoDS_Face& f : group)
                if (holds && !reached[from.Find(f)]) reached[from.Find(f)] = more = true;
        }
    }
    std::vector<int> places;
    for (std::size_t i = 0; i < sheets.size(); ++i)
        if (reached[i]) places.push_back(int(i));
    return places;
}
} // namespace KYR::Shape
