// Faces taken away, holes closed, edges divided.
#include "host/kernel/shape/trim.h"
#include "host/kernel/shape/sew.h"
#include "host/kernel/shape/sweep.h"
#include <BOPTools_AlgoTools.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Defeaturing.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Tool.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>

namespace KYR::Shape {
// Takes faces out of solids and sheets, fills openings with a patch, and divides or joins edges.
// The operations that alter a body give the new shape together with a history that leads from the
// old parts to the new ones, so where two steps follow each other their histories are merged in
// that order. Removal from a solid ends in with_edges_joined, which shares unified with
// simplified. To fill an opening, the boundary is strung into a wire, spanned makes the face, and
// sewing joins it to the sheet. Most impossible requests end in fail, which does not return;
// unified hands back its input instead.
Faces region(const Faces& sheet, const Edges& borders, const TopoDS_Face& seed) {
    TopTools_MapOfShape lines;
    for (const TopoDS_Edge& e : borders) lines.Add(e);
    for (const Faces& group : connected(sheet, lines)) {
        TopTools_MapOfShape inside;
        for (const TopoDS_Face& f : group) inside.Add(f);
        // The map compares shapes without their orientation, so the seed is found whichever way it
        // is turned.
        if (!inside.Contains(seed)) continue;
        const EdgeFaces edges = edge_faces(group);
        // A border inside the group must be open there. With faces of the group on both its sides,
        // a way leads round its end and it parts nothing. Borders that the group does not touch
        // have index 0 and are passed over.
        for (const TopoDS_Edge& e : borders)
            if (const int i = edges.FindIndex(e); i && !is_open(edges, e)) fail("the edges do not bound a region");
        return group;
    }
    fail("the face does not belong to the sheet");
}

Changed without_faces(const TopoDS_Shape& solid, const Faces& gone) {
    BRepAlgoAPI_Defeaturing heal;
    heal.SetShape(solid);
    for (const TopoDS_Face& f : gone) heal.AddFaceToRemove(f);
    heal.Build();
    // Warnings count as failure too, because the algorithm can leave a face in place with a
    // warning and still be done.
    if (!heal.IsDone() || heal.HasErrors() || heal.HasWarnings()) fail("the gap cannot be closed");
    TopTools_MapOfShape before, corners; // new ones part some edges of the neighbours where these began
    for (TopExp_Explorer x(solid, TopAbs_VERTEX); x.More(); x.Next()) before.Add(x.Current());
    // Corners of the removed faces are struck from the old ones, so one that survives the healing
    // still counts as a place where edges may be joined.
    for (const TopoDS_Face& f : gone)
        for (TopExp_Explorer x(f, TopAbs_VERTEX); x.More(); x.Next()) before.Remove(x.Current());
    for (TopExp_Explorer x(heal.Shape(), TopAbs_VERTEX); x.More(); x.Next())
        if (!before.Contains(x.Current())) corners.Add(x.Current());
    const Changed whole = with_edges_joined(heal.Shape(), corners);
    // The joining started from the healed shape, so its history is appended to that of the
    // healing. Then a face of the first solid leads straight to its final form.
    heal.History()->Merge(whole.history);
    const std::vector<TopoDS_Shape> lumps = lumps_of(whole.shape);
    return {lumps.size() == 1 ? lumps.front() : whole.shape, heal.History()};
}

Changed without_faces(const Faces& sheet, const Faces& gone, const Edges& holes) {
    TopTools_MapOfShape removed, open;
    for (const TopoDS_Face& f : gone) removed.Add(f);
    for (const TopoDS_Edge& e : holes) open.Add(e);
    const EdgeFaces edges = edge_faces(sheet);
    // A hole vanishes when everything along it does.
    auto vanishes = [&](const TopoDS_Shape& wire, const TopoDS_Face& of) {
        // An edge named as a hole never holds the wire back. An edge with fewer than two faces is
        // a boundary nobody named, so the wire stays. Else each other face along it must be going:
        // a hole filled by B and C stays while C does.
        for (TopExp_Explorer x(wire, TopAbs_EDGE); x.More(); x.Next()) {
            if (open.Contains(x.Current())) continue;
            if (edges.FindFromKey(x.Current()).Extent() < 2) return false;
            for (const TopoDS_Shape& f : edges.FindFromKey(x.Current()))
                if (!f.IsSame(of) && !removed.Contains(f)) return false;
        }
        return true;
    };
    Changed c{{}, new BRepTools_History};
    Faces kept;
    BRep_Builder build;
    for (const TopoDS_Face& f : sheet) {
        if (removed.Contains(f)) {
            c.history->Remove(f);
            continue;
        }
        const TopoDS_Shape outline = outer_wire(f);
        // The copy has the surface but no wires. The old wires are put in as they are, so the
        // edges stay shared with the neighbours.
        TopoDS_Face now = TopoDS::Face(f.EmptyCopied());
        // Both the copy and the face that is read are turned forward, so that adding a wire does
        // not flip it. The true orientation comes back after the loop.
        now.Orientation(TopAbs_FORWARD);
        bool fewer = false;
        for (TopoDS_Iterator w(f.Oriented(TopAbs_FORWARD)); w.More(); w.Next())
            if (!w.Value().IsSame(outline) && vanishes(w.Value(), f))
                fewer = true;
            else
                build.Add(now, w.Value());
        now.Orientation(f.Orientation());
        // A face that lost no hole goes on as the same shape, so it needs no entry in the history.
        if (fewer) c.history->AddModified(f, now);
        kept.push_back(fewer ? now : f);
    }
    if (kept.empty()) fail("nothing would be left of the sheet");
    c.shape = sheet_of(kept);
    return c;
}

TopoDS_Face spanned(const TopoDS_Wire& outline, const std::function<void(BRepOffsetAPI_MakeFilling&)>& bound) {
    // With `true` the maker accepts a plane and nothing else. For a flat outline `bound` is
    // therefore not called, and smoothness towards the neighbours plays no part.
    if (const BRepBuilderAPI_MakeFace flat(outline, true); flat.IsDone()) return flat.Face();
    BRepOffsetAPI_MakeFilling fill(3, 15, 2, false, 1e-6, 1e-6, 1e-2, 0.1, 8, 9);
    // The edges must be in before Build, which solves for a surface through them.
    bound(fill);
    fill.Build();
    if (!fill.IsDone()) fail("no face fits into the opening");
    return TopoDS::Face(fill.Shape());
}
Filled filled(const Faces& sheet, const Edges& boundary, double tolerance) {
    const EdgeFaces edges = edge_faces(sheet);
    // An open edge has one face, and that is the one First() gives below as the neighbour to be
    // smooth with.
    for (const TopoDS_Edge& e : boundary)
        if (!is_open(edges, e)) fail("only boundary edges can bound a patch");
    // Both the stringing and the sewing use at least 1e-5: a tolerance of 1e-7 becomes 1e-5, one
    // of 1e-3 stays.
    const TopoDS_Wire outline = wire_through({boundary.begin(), boundary.end()}, std::max(tolerance, 1e-5));
    if (!is_closed(outline)) fail("the edges do not close");
    const TopoDS_Face patch = spanned(outline, [&](BRepOffsetAPI_MakeFilling& fill) {
        for (const TopoDS_Edge& e : boundary) fill.Add(e, TopoDS::Face(edges.FindFromKey(e).First()), GeomAbs_G1);
    });
    // The results come in the order of the input, the sheet at 0 and the patch at 1. The faces
    // returned are the sewn ones, since `patch` itself may have been replaced.
    const Sewn sewn = sew({sheet, {patch}}, std::max(tolerance, 1e-5));
    Faces all = sewn.sheets[0];
    all.insert(all.end(), sewn.sheets[1].begin(), sewn.sheets[1].end());
    return {sewn.sheets[1], {sheet_of(all), sewn.history}};
}

Changed split_edge(const TopoDS_Shape& shape, const TopoDS_Edge& edge, double t) {
    // Turned forward, its first vertex belongs to `from` and its last to `to`. The parameter t has
    // to lie between these two.
    const TopoDS_Edge e = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
    double from, to;
    BRep_Tool::Range(e, from, to);
    const TopoDS_Vertex v = BRepBuilderAPI_MakeVertex(BRepAdaptor_Curve(e).Value(t));
    TopoDS_Edge first, second;
    BOPTools_AlgoTools::MakeSplitEdge(e, TopExp::FirstVertex(e), from, v, t, first);
    BOPTools_AlgoTools::MakeSplitEdge(e, v, t, TopExp::LastVertex(e), to, second);
    // One shape is replaced by one other, so a wire carries both halves. When the parent is
    // rebuilt, the edges take the old one's place in it.
    TopoDS_Wire both;
    BRep_Builder build;
    build.MakeWire(both);
    build.Add(both, first);
    build.Add(both, second);
    const Handle(BRepTools_ReShape) replace = new BRepTools_ReShape;
    replace->Replace(e, both);
    Changed c{replace->Apply(shape), new BRepTools_History};
    c.history->AddModified(edge, first);
    c.history->AddModified(edge, second);
    // The faces along the edge were rebuilt by Apply, and the replacer knows their new forms from
    // then on. This loop must therefore follow it.
    for (const TopoDS_Face& f : faces_of(shape))
        if (const TopoDS_Shape now = replace->Value(f); !now.IsSame(f)) c.history->AddModified(f, now);
    return c;
}

static Changed unified(const TopoDS_Shape& shape, bool also_faces, const TopTools_MapOfShape& keep) {
    ShapeUpgrade_UnifySameDomain unify(shape, true, also_faces, !also_faces);
    // The input must stay untouched, as it is what is returned when the result is not valid.
    unify.SetSafeInputMode(true);
    unify.SetLinearTolerance(1e-6);
    unify.SetAngularTolerance(1e-4);
    unify.KeepShapes(keep);
    unify.Build();
    // An invalid result is dropped: the shape comes back as it was, with an empty history, as if
    // there had been nothing to join.
    if (!BRepCheck_Analyzer(unify.Shape()).IsValid()) return {shape, new BRepTools_History};
    return {unify.Shape(), unify.History()};
}
Changed with_edges_joined(const TopoDS_Shape& shape, const TopTools_MapOfShape& corners) {
    // The joining is told what to keep, not what to remove, so the set is turned round: each
    // vertex that is not among the corners is kept.
    TopTools_MapOfShape keep;
    for (TopExp_Explorer x(shape, TopAbs_VERTEX); x.More(); x.Next())
        if (!corners.Contains(x.Current())) keep.Add(x.Current());
    return unified(shape, false, keep);
}
Changed simplified(const TopoDS_Shape& shape) {
    try {
        return unified(shape, true, {});
    } catch (const Standard_Failure&) { // closed tubes have done that; the body is sound as it is
        return {shape, {}};
    }
}
} // namespace KYR::Shape
