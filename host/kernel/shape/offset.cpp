// Faces moved along their normals, turned, and rounded off.
#include "host/kernel/shape/offset.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <TopExp.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>

namespace KYR::Shape {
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
    void move(const TopoDS_Face& f, double distance) {
        make.SetOffsetOnFace(TopoDS::Face(copy.ModifiedShape(f)), distance);
    }
    Changed run() {
        make.MakeOffsetShape();
        if (!make.IsDone()) fail("the faces cannot be moved that far");
        // New vertices come with tolerances of a millimetre: back to what the curves need.
        ShapeFix_ShapeTolerance().SetTolerance(make.Shape(), 1e-7);
        BRepLib::SameParameter(make.Shape(), 1e-7, true);
        BRepLib::UpdateTolerances(make.Shape());
        Changed c{make.Shape(), new BRepTools_History};
        for (const TopoDS_Face& f : faces_of(old)) {
            const TopoDS_Shape copied = copy.ModifiedShape(f);
            const TopTools_ListOfShape& now = make.Modified(copied);
            const TopTools_ListOfShape& drawn = make.Generated(copied);
            for (const TopoDS_Shape& s : now.IsEmpty() ? drawn : now)
                if (s.ShapeType() == TopAbs_FACE) c.history->AddModified(f, s);
        }
        return c;
    }
};
} // namespace

Changed thickened(const TopoDS_Shape& sheet, double front, double behind, double tolerance) {
    Changed c{sheet, new BRepTools_History};
    if (behind > 0) c = Offset(sheet, -behind, tolerance, false).run();
    const Changed solid = Offset(c.shape, front + behind, tolerance, true).run();
    c.history->Merge(solid.history);
    c.shape = body_of(faces_of(solid.shape));
    if (c.shape.ShapeType() != TopAbs_SOLID) fail("the thick sheet does not close");
    return c;
}

Changed with_faces_moved(const TopoDS_Shape& s, const Faces& faces, const std::vector<double>& distances,
                         double tolerance) {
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
        for (const double part : {2, 16}) {
            BRepFilletAPI_MakeFillet smaller(s);
            if (round(smaller, radius / part)) return {Blend::too_large, {}, {}};
        }
        return {Blend::failed, {}, {}};
    }
    Blended b{Blend::done, {make.Shape(), history_of(make, s)}, {}};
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
