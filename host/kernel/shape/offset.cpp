// Faces moved along their normals, turned, and rounded off.
#include "host/kernel/shape/offset.h"
#include "host/kernel/shape/trim.h"
#include "host/math/grain.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <TopExp.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>

namespace KYR::Shape {
// Gives sheets thickness, shifts or tilts faces and rounds edges, and returns the new shape with a
// history from old subshapes to new ones. Offset runs the kernel's offset on a copy and translates
// between that copy and the caller's shape; thickened runs it once or twice and merges the
// histories. with_faces_moved tries drawn_out, a plain sweep, for a solid whose faces all move
// outwards equally far, and falls back on Offset when that gives nothing. Where the kernel gives
// up, the functions call fail, but blended reports it in its outcome.
template <class Algorithm> static Handle(BRepTools_History) history_of(Algorithm& a, const TopoDS_Shape& old) {
    TopTools_ListOfShape all;
    all.Append(old);
    return new BRepTools_History(all, a);
}

namespace {
// The class writes into its argument, so it gets a copy.
struct Offset {
    BRepBuilderAPI_Copy copy;
    BRepOffset_MakeOffset make;
    const TopoDS_Shape old;

    Offset(const TopoDS_Shape& s, double distance, double tolerance, bool thicken) : copy(s, false, false), old(s) {
        make.Initialize(copy.Shape(), distance, tolerance, BRepOffset_Skin, false, false, GeomAbs_Intersection,
                        thicken);
    }
    // Callers name faces of the shape they passed in, while make knows only the copy, so the face
    // is translated first. Faces not named here keep the distance from the constructor. Has to
    // come before run.
    void move(const TopoDS_Face& f, double distance) {
        make.SetOffsetOnFace(TopoDS::Face(copy.ModifiedShape(f)), distance);
    }
    Changed run() {
        make.MakeOffsetShape();
        if (!make.IsDone()) fail("the faces cannot be moved that far");
        // New vertices come with tolerances of a millimetre: back to what the curves need.
        ShapeFix_ShapeTolerance().SetTolerance(make.Shape(), 1e-7);
        // SameParameter raises an edge's tolerance to the gap between its curve in space and those
        // on its faces, which may exceed the flat 1e-7 set above. UpdateTolerances goes last, as
        // it fits the vertices to the edges that have just changed.
        BRepLib::SameParameter(make.Shape(), 1e-7, true);
        BRepLib::UpdateTolerances(make.Shape());
        Changed c{make.Shape(), new BRepTools_History};
        for (const TopoDS_Face& f : faces_of(old)) {
            const TopoDS_Shape copied = copy.ModifiedShape(f);
            // The kernel answers for the copied faces, but the entries are written under the old
            // ones. What was generated from a face stands in where Modified names nothing.
            const TopTools_ListOfShape& now = make.Modified(copied);
            const TopTools_ListOfShape& drawn = make.Generated(copied);
            for (const TopoDS_Shape& s : now.IsEmpty() ? drawn : now)
                if (s.ShapeType() == TopAbs_FACE) c.history->AddModified(f, s);
        }
        return c;
    }
};
} // namespace

// With front 2 and behind 1 the sheet is first shifted to -1 and then thickened by 3, so that the
// solid reaches from -1 to 2. With nothing behind, the sheet itself is thickened.
Changed thickened(const TopoDS_Shape& sheet, double front, double behind, double tolerance) {
    Changed c{sheet, new BRepTools_History};
    if (behind > 0) c = Offset(sheet, -behind, tolerance, false).run();
    const Changed solid = Offset(c.shape, front + behind, tolerance, true).run();
    // The second history starts at the shifted sheet. Merging chains it to the first, so that
    // entries lead from the caller's faces to the solid.
    c.history->Merge(solid.history);
    c.shape = body_of(faces_of(solid.shape));
    if (c.shape.ShapeType() != TopAbs_SOLID) fail("the thick sheet does not close");
    return c;
}

// Along which all neighbours of these faces are straight where they meet, as at the end of a plate or a pipe.
static std::optional<gp_Vec> way_out_of(const Faces& all, const Faces& faces) {
    TopTools_MapOfShape own;
    for (const TopoDS_Face& f : faces) own.Add(f);
    const EdgeFaces around = edge_faces(all);
    std::vector<Vector3> normals;
    gp_Vec outwards(0, 0, 0);
    for (const TopoDS_Face& f : faces)
        for (const TopoDS_Edge& e : edges_of(f))
            for (const TopoDS_Shape& next : around.FindFromKey(e)) {
                double from, to;
                BRep_Tool::Range(e, from, to);
                // One place would not do: the normals of a curved neighbour change along the edge,
                // and all of them have a say in the grain.
                for (const double share : {0.1, 0.35, 0.6, 0.85}) {
                    const TopoDS_Face side = TopoDS::Face(next);
                    const gp_Vec n = normal_at(side, uv_at(e, side, std::lerp(from, to, share)));
                    if (own.Contains(next))
                        outwards += n;
                    else
                        normals.push_back({n.X(), n.Y(), n.Z()});
                }
            }
    const auto grain = GrainOf(normals, 1e-5);
    if (!grain) return {};
    const gp_Vec way(grain->x, grain->y, grain->z);
    // A grain points either way, so it is turned to agree with the summed normals of the faces:
    // (0, 0, -1) against a sum of (0, 0, 16) gives -16 and becomes (0, 0, 1).
    return way * outwards < 0 ? -way : way;
}
// The end goes on as far as it has to everywhere. That of a branch lies aslant on both sides of its pipe.
static std::optional<Changed> drawn_out(const TopoDS_Shape& s, const Faces& faces, double distance) {
    constexpr double steepest = 0.2;
    const Faces all = faces_of(s);
    const auto way = way_out_of(all, faces);
    if (!way) return {};
    double slope = 1;
    for (const TopoDS_Face& f : faces)
        for (const TopoDS_Edge& e : edges_of(f)) {
            double from, to;
            BRep_Tool::Range(e, from, to);
            for (const double share : {0., 0.25, 0.5, 0.75})
                slope = std::min(slope, normal_at(f, uv_at(e, f, std::lerp(from, to, share))) * *way);
        }
    // A face aslant to the way gains only slope times the swept length, so a distance of 3 at
    // slope 0.6 takes 5. The floor of 0.2 keeps the sweep within five times the distance.
    BRepPrimAPI_MakePrism sweep(sheet_of(faces), *way * (distance / std::max(slope, steepest)));
    if (!sweep.IsDone()) return {};
    Changed c{{}, new BRepTools_History};
    TopTools_MapOfShape own;
    for (const TopoDS_Face& f : faces) own.Add(f);
    Faces now;
    for (const TopoDS_Face& f : all)
        if (own.Contains(f)) {
            now.push_back(TopoDS::Face(sweep.LastShape(f)));
            c.history->AddModified(f, now.back());
        } else
            now.push_back(f);
    // Side walls are wanted only at edges that are open among the moved faces. An edge between two
    // of them would put a wall inside the body.
    const EdgeFaces inner = edge_faces(faces);
    for (const TopoDS_Face& f : faces)
        for (const TopoDS_Edge& e : edges_of(f))
            if (is_open(inner, e))
                for (const TopoDS_Shape& side : sweep.Generated(e)) now.push_back(TopoDS::Face(side));
    const Changed whole = simplified(body_of(now));
    // Giving nothing back is no failure here: with_faces_moved then goes on to the kernel's
    // offset.
    if (whole.shape.ShapeType() != TopAbs_SOLID || !BRepCheck_Analyzer(whole.shape).IsValid()) return {};
    if (!whole.history.IsNull()) c.history->Merge(whole.history);
    c.shape = whole.shape;
    return c;
}

Changed with_faces_moved(const TopoDS_Shape& s, const Faces& faces, const std::vector<double>& distances,
                         double tolerance) {
    // The kernel's offset builds all faces anew, and fails beside holes and on elbows.
    if (s.ShapeType() == TopAbs_SOLID && distances[0] > 0 &&
        std::ranges::all_of(distances, [&](double d) { return d == distances[0]; }))
        if (const auto longer = drawn_out(s, faces, distances[0])) return *longer;
    // The general distance is 0, so only faces in the list are moved. Faces and distances are read
    // in pairs and need the same order and length.
    Offset offset(s, 0, tolerance, false);
    for (std::size_t i = 0; i < faces.size(); ++i) offset.move(faces[i], distances[i]);
    Changed c = offset.run();
    const bool solid = lumps_of(s).front().ShapeType() == TopAbs_SOLID;
    c.shape = solid ? body_of(faces_of(c.shape)) : sheet_of(faces_of(c.shape));
    return c;
}

// The plane in which a face keeps its place while it turns: through the edge, and as square to the draw as that allows.
static gp_Pln neutral_plane(const TopoDS_Edge& e, const gp_Dir& draw) {
    const BRepAdaptor_Curve c(e);
    if (c.GetType() == GeomAbs_Circle) return gp_Pln(c.Circle().Location(), c.Circle().Axis().Direction());
    const gp_Pnt start = c.Value(c.FirstParameter()), end = c.Value(c.LastParameter());
    gp_Vec normal(draw);
    // Takes the part along the chord out of the draw: (0, 0, 1) with a chord along (1, 0, 1)
    // leaves (-0.5, 0, 0.5). A closed edge has no chord, and its plane stays square to the draw.
    if (const gp_Vec chord(start, end); chord.Magnitude() > 1e-7) {
        const gp_Vec along = chord.Normalized();
        normal -= along * (normal * along);
        if (normal.Magnitude() < 1e-6) fail("a face cannot turn about an edge that runs along the draw");
    }
    return gp_Pln(start, gp_Dir(normal));
}

Changed tapered(const TopoDS_Shape& s, const std::vector<Turned>& faces, const gp_Dir& draw, double angle) {
    BRepOffsetAPI_DraftAngle taper(s);
    for (const Turned& t : faces) {
        taper.Add(t.face, draw, angle, neutral_plane(t.about, draw));
        if (!taper.AddDone()) fail("a face cannot be tapered");
    }
    taper.Build();
    if (!taper.IsDone() || !BRepCheck_Analyzer(taper.Shape()).IsValid()) fail("the faces cannot be tapered that far");
    Changed c{taper.Shape(), new BRepTools_History};
    for (const TopAbs_ShapeEnum type : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX}) {
        TopTools_IndexedMapOfShape old;
        TopExp::MapShapes(s, type, old);
        for (int i = 1; i <= old.Extent(); ++i)
            if (const TopoDS_Shape now = taper.ModifiedShape(old(i)); !now.IsSame(old(i)))
                c.history->AddModified(old(i), now);
    }
    return c;
}

Blended blended(const TopoDS_Shape& s, const Edges& edges, double radius) {
    auto round = [&](BRepFilletAPI_MakeFillet& make, double r) {
        try {
            // Left alone, the kernel is content with misfits that suit a model in millimetres.
            make.SetParams(1e-2, 1e-7, 1e-8, 1e-7, 1e-8, 1e-6);
            for (const TopoDS_Edge& e : edges) make.Add(r, e);
            make.Build();
            return make.IsDone() && BRepCheck_Analyzer(make.Shape()).IsValid();
        } catch (const Standard_Failure&) { return false; }
    };
    BRepFilletAPI_MakeFillet make(s);
    if (!round(make, radius)) {
        // If half or a sixteenth of the radius works, only the size was at fault: 8 is tried again
        // as 4 and as 0.5. Each try takes a new maker, as the last one still holds its edges.
        for (const double part : {2, 16}) {
            BRepFilletAPI_MakeFillet smaller(s);
            if (round(smaller, radius / part)) return {Blend::too_large, {}, {}};
        }
        return {Blend::failed, {}, {}};
    }
    Blended b{Blend::done, {make.Shape(), history_of(make, s)}, {}};
    // Keeps a face that several edges or corners generated from being listed twice.
    TopTools_MapOfShape roundings;
    for (const TopAbs_ShapeEnum type : {TopAbs_EDGE, TopAbs_VERTEX}) { // corners are rounded as well
        TopTools_IndexedMapOfShape old;
        TopExp::MapShapes(s, type, old);
        for (int i = 1; i <= old.Extent(); ++i)
            for (const TopoDS_Shape& f : make.Generated(old(i)))
                if (f.ShapeType() == TopAbs_FACE && roundings.Add(f)) b.roundings.push_back(TopoDS::Face(f));
    }
    const std::vector<TopoDS_Shape> lumps = lumps_of(b.result.shape);
    if (lumps.size() == 1) b.result.shape = lumps.front();
    return b;
}
} // namespace KYR::Shape
