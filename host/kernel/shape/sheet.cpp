// Faces and the shapes that they make up.
#include "host/kernel/shape/sheet.h"
#include "host/kernel/measure.h"
#include "host/kernel/occ.h"
#include "host/kernel/plain_face.h"
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepGProp.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GProp_GProps.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <StdFail_NotDone.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <cmath>
#include <optional>

namespace KYR::Shape {
// Takes Open CASCADE shapes apart into faces and edges, joins faces into shells and solids,
// follows them through a history and measures them. The map from each edge to the faces that use
// it is what the joining rests on: connected groups faces over it, turn_alike gives each group one
// sense, is_closed tells whether a shell can bound a solid, and assembled runs these in that
// order. The point functions at the end work in the u and v of a face and feed tests of inside and
// outside. What cannot be done ends in fail, which throws.
void fail(const char* why) { throw StdFail_NotDone(why); }

// The map compares without orientation, so a face that occurs twice, even turned round, is listed
// once, as it was first met.
Faces faces_of(const TopoDS_Shape& s) {
    Faces found;
    TopTools_MapOfShape seen;
    for (TopExp_Explorer x(s, TopAbs_FACE); x.More(); x.Next())
        if (seen.Add(x.Current())) found.push_back(TopoDS::Face(x.Current()));
    return found;
}

// An edge between two faces is met once from each and kept only the first time, so it runs as the
// first face uses it.
Edges edges_of(const TopoDS_Shape& s) {
    Edges found;
    TopTools_MapOfShape seen;
    for (TopExp_Explorer x(s, TopAbs_EDGE); x.More(); x.Next())
        if (const TopoDS_Edge& e = TopoDS::Edge(x.Current()); !BRep_Tool::Degenerated(e) && seen.Add(e))
            found.push_back(e);
    return found;
}

// All faces add to the same map, so the list of an edge grows with each use: 1 at a free border, 2
// between two neighbours, more where several sheets meet.
EdgeFaces edge_faces(const Faces& faces) {
    EdgeFaces map;
    for (const TopoDS_Face& f : faces) TopExp::MapShapesAndAncestors(f, TopAbs_EDGE, TopAbs_FACE, map);
    return map;
}

bool is_open(const EdgeFaces& map, const TopoDS_Shape& edge) {
    // The index is 0 when none of the faces has the edge, and such an edge is not open.
    const int i = map.FindIndex(edge);
    if (!i || map(i).Extent() != 1 || BRep_Tool::Degenerated(TopoDS::Edge(edge))) return false;
    // An internal edge also has just one face, but that face lies on both sides of it, so it is no
    // border. Only its use within the face tells, not the edge as it was passed in.
    for (TopExp_Explorer x(map(i).First(), TopAbs_EDGE); x.More(); x.Next())
        if (x.Current().IsSame(edge)) return x.Current().Orientation() != TopAbs_INTERNAL;
    return false;
}

// Visits the faces that hang together, from the first one on.
template <class Step> static void spread(const Faces& faces, const EdgeFaces& edges,
                                         const TopTools_IndexedMapOfShape& index, int start, std::vector<bool>& seen,
                                         Step&& step) {
    // The numbers in the index begin at 1 and the vector at 0, hence the "- 1" below. Both must
    // count alike, so the faces given have to be distinct: a repeated one would get no number of
    // its own and shift all that follow.
    std::vector<int> next{start};
    seen[start] = true;
    // The list grows while it is walked, so it is read by position; a loop with iterators would
    // break when the vector moves.
    for (std::size_t i = 0; i < next.size(); ++i)
        for (TopExp_Explorer x(faces[next[i] - 1], TopAbs_EDGE); x.More(); x.Next())
            for (const TopoDS_Shape& f : edges.FindFromKey(x.Current())) {
                const int other = index.FindIndex(f);
                // A face that the step refuses stays unseen, so it can still be reached over
                // another edge.
                if (seen[other] || !step(next[i], x.Current(), other)) continue;
                seen[other] = true;
                next.push_back(other);
            }
}

std::vector<Faces> connected(const Faces& faces, const TopTools_MapOfShape& borders) {
    const EdgeFaces edges = edge_faces(faces);
    TopTools_IndexedMapOfShape index;
    for (const TopoDS_Face& f : faces) index.Add(f);
    std::vector<bool> seen(faces.size() + 1);
    std::vector<Faces> groups;
    for (int i = 1; i <= index.Extent(); ++i) {
        if (seen[i]) continue;
        // The first face not yet seen opens a group, so the groups and their first faces follow
        // the order of the input.
        groups.push_back({faces[i - 1]});
        spread(faces, edges, index, i, seen, [&](int, const TopoDS_Shape& edge, int other) {
            // A border only bars the way over this one edge. Two faces that also share an edge
            // outside the borders still end up together.
            if (borders.Contains(edge)) return false;
            groups.back().push_back(faces[other - 1]);
            return true;
        });
    }
    return groups;
}

static TopAbs_Orientation use_of(const TopoDS_Shape& edge, const TopoDS_Face& face) {
    for (TopExp_Explorer x(face, TopAbs_EDGE); x.More(); x.Next())
        if (x.Current().IsSame(edge)) return x.Current().Orientation();
    // Stands for an edge that the face does not use.
    return TopAbs_EXTERNAL;
}

// Turns the faces of a connected group like the first: neighbours run along their common edge in opposite senses.
static void turn_alike(Faces& faces, const EdgeFaces& edges) {
    TopTools_IndexedMapOfShape index;
    for (const TopoDS_Face& f : faces) index.Add(f);
    std::vector<bool> seen(faces.size() + 1);
    spread(faces, edges, index, 1, seen, [&](int, const TopoDS_Shape& edge, int other) {
        // Where three or more faces meet there is no single neighbour to agree with, so the sense
        // is not carried across.
        if (edges.FindFromKey(edge).Extent() != 2) return false;
        // The edge comes from the face already turned, so its orientation includes that turn. If
        // both faces run along it forward, the other is reversed and then runs backward. The index
        // ignores orientation and still finds the turned face.
        if (use_of(edge, faces[other - 1]) == edge.Orientation()) faces[other - 1].Reverse();
        return true;
    });
}

// A seam counts twice by its one face, so a cylinder with both its ends passes. Poles have one use
// and are exempt; an edge with three faces makes the shell count as open.
static bool is_closed(const EdgeFaces& edges) {
    for (int i = 1; i <= edges.Extent(); ++i)
        if (edges(i).Extent() != 2 && !BRep_Tool::Degenerated(TopoDS::Edge(edges.FindKey(i)))) return false;
    return true;
}

static TopoDS_Shape assembled(const Faces& faces, bool may_be_solid) {
    if (faces.empty()) fail("there are no faces");
    BRep_Builder build;
    std::vector<TopoDS_Shell> shells;
    bool closed = true;
    for (Faces& group : connected(faces)) {
        const EdgeFaces edges = edge_faces(group);
        // Turning changes orientations only, which the keys of the map ignore, so the map made
        // before stays valid for is_closed.
        turn_alike(group, edges);
        TopoDS_Shell shell;
        build.MakeShell(shell);
        for (const TopoDS_Face& f : group) build.Add(shell, f);
        shell.Closed(is_closed(edges));
        // One open group is enough to leave all groups as shells, so solids and sheets are never
        // mixed in a result.
        closed &= shell.Closed();
        shells.push_back(shell);
    }
    std::vector<TopoDS_Shape> lumps(shells.begin(), shells.end());
    if (closed && may_be_solid)
        for (TopoDS_Shape& lump : lumps) {
            TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(TopoDS::Shell(lump));
            // turn_alike follows the first face of the group, which may point inwards. This turns
            // the solid so that its matter is the bounded side.
            BRepLib::OrientClosedSolid(solid);
            lump = solid;
        }
    if (lumps.size() == 1) return lumps.front();
    return compound_of(lumps);
}
TopoDS_Shape body_of(const Faces& faces) { return assembled(faces, true); }
TopoDS_Shape sheet_of(const Faces& faces) { return assembled(faces, false); }

// Nested compounds are opened down to their parts, and an empty one yields nothing. Any other
// shape is its own single lump.
std::vector<TopoDS_Shape> lumps_of(const TopoDS_Shape& s) {
    if (s.ShapeType() != TopAbs_COMPOUND) return {s};
    std::vector<TopoDS_Shape> all;
    for (TopoDS_Iterator i(s); i.More(); i.Next())
        for (const TopoDS_Shape& lump : lumps_of(i.Value())) all.push_back(lump);
    return all;
}

Faces images(const Handle(BRepTools_History) & history, const Faces& faces) {
    Faces now;
    for (const TopoDS_Face& f : faces) {
        if (history->IsRemoved(f)) continue;
        // An empty list means that the face was left as it is, not that it is gone; removal was
        // ruled out above. One face may also become several.
        const TopTools_ListOfShape& made = history->Modified(f);
        if (made.IsEmpty()) now.push_back(f);
        for (const TopoDS_Shape& m : made) now.push_back(TopoDS::Face(m));
    }
    return now;
}

TopoDS_Shape rebuilt(const TopoDS_Shape& old, const Handle(BRepTools_History) & history) {
    // A lone face may have been divided, so its pieces are joined anew and come back as a shell.
    // If it was removed there are no faces, and body_of throws.
    if (old.ShapeType() == TopAbs_FACE) return body_of(images(history, {TopoDS::Face(old)}));
    BRep_Builder build;
    TopoDS_Shape now = old.EmptyCopied(); // its parts bring their place and orientation along
    now.Location({});
    now.Orientation(TopAbs_FORWARD);
    for (TopoDS_Iterator i(old); i.More(); i.Next()) {
        if (i.Value().ShapeType() != TopAbs_FACE)
            build.Add(now, rebuilt(i.Value(), history));
        else
            for (const TopoDS_Face& f : images(history, {TopoDS::Face(i.Value())})) build.Add(now, f);
    }
    // The flag is taken over, not worked out again from the new faces.
    now.Closed(old.Closed());
    return now;
}

// Faces are not sifted here: one that occurs twice in the shape counts twice. Those without a
// plain form are integrated, which is slower.
double area_of(const TopoDS_Shape& s) {
    double area = 0;
    for (TopExp_Explorer x(s, TopAbs_FACE); x.More(); x.Next()) {
        const TopoDS_Face& face = TopoDS::Face(x.Current());
        if (const auto plain = Kernel::plain_face_of(face)) {
            area += plain->area;
            continue;
        }
        GProp_GProps p;
        BRepGProp::SurfaceProperties(face, p);
        area += p.Mass();
    }
    return area;
}
double distance(const TopoDS_Shape& a, const TopoDS_Shape& b) { return occ_range(a, b).distance; }
double length_of(const TopoDS_Edge& e) { return GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(e)); }
double size_of(const TopoDS_Shape& s) {
    Bnd_Box box;
    // Without the triangulation the box does not depend on whether the shape has been meshed.
    BRepBndLib::Add(s, box, false);
    return std::sqrt(box.SquareExtent());
}

gp_Vec normal_at(const TopoDS_Face& f, const gp_Pnt2d& uv, gp_Pnt* at) {
    gp_Pnt p;
    gp_Vec du, dv;
    TopLoc_Location place;
    // The surface is taken in its own frame, so the point and both derivatives still have to be
    // moved to the place of the face.
    BRep_Tool::Surface(f, place)->D1(uv.X(), uv.Y(), p, du, dv); // an adaptor would take ten times as long
    const gp_Trsf& move = place.Transformation();
    if (at) *at = p.Transformed(move);
    gp_Vec n = place.IsIdentity() ? du ^ dv : du.Transformed(move) ^ dv.Transformed(move);
    // Dividing by the negative length turns the normal of a reversed face: (0, 0, 6) becomes (0,
    // 0, -1). Where the derivatives vanish or are parallel, the tiny vector is left undivided.
    if (const double l = n.Magnitude(); l > 1e-30) n /= f.Orientation() == TopAbs_REVERSED ? -l : l;
    return n;
}
// Here t is a parameter of the edge. On a seam, which has two curves on the face, the orientation
// of the edge decides which of them is used.
gp_Pnt2d uv_at(const TopoDS_Edge& e, const TopoDS_Face& f, double t) {
    double from, to;
    const Handle(Geom2d_Curve) c = BRep_Tool::CurveOnSurface(e, f, from, to);
    if (c.IsNull()) fail("an edge does not lie on its face");
    return c->Value(t);
}

TopoDS_Shape outer_wire(const TopoDS_Face& f) { return BRepTools::OuterWire(f); }

gp_Pnt2d nearest_uv(const Handle(Geom_Surface) & s, const gp_Pnt& p) {
    const GeomAPI_ProjectPointOnSurf foot(p, s);
    // A surface with bounds may have no foot at all for a point beyond them.
    if (!foot.NbPoints()) fail("a point cannot be projected on a surface");
    double u, v;
    foot.LowerDistanceParameters(u, v);
    return {u, v};
}

// Shares the vertices and all geometry.
static TopoDS_Shape copied(const TopoDS_Shape& s, TopTools_DataMapOfShapeShape& copies) {
    if (s.ShapeType() == TopAbs_VERTEX) return s;
    // The map ignores orientation, so an edge used twice, as by a seam or by two wires, gets one
    // copy and stays shared. Each use gets its own orientation back on return.
    if (!copies.IsBound(s)) {
        const TopoDS_Shape forward = s.Oriented(TopAbs_FORWARD);
        TopoDS_Shape copy = forward.EmptyCopied();
        for (TopoDS_Iterator i(forward); i.More(); i.Next()) BRep_Builder().Add(copy, copied(i.Value(), copies));
        copies.Bind(s, copy);
    }
    return copies(s).Oriented(s.Orientation());
}
TopoDS_Face with_border_in_uv(const TopoDS_Face& f) {
    // Faces on curved surfaces carry their border in u and v already and are returned as they are,
    // not copied.
    if (BRepAdaptor_Surface(f, false).GetType() != GeomAbs_Plane) return f;
    TopTools_DataMapOfShapeShape copies; // other faces use the same edges
    const TopoDS_Face copy = TopoDS::Face(copied(f, copies));
    for (TopExp_Explorer x(copy, TopAbs_EDGE); x.More(); x.Next())
        BRepLib::BuildPCurveForEdgeOnPlane(TopoDS::Edge(x.Current()), copy);
    return copy;
}

// Halfway in the parameter, which need not be halfway along the length.
gp_Pnt middle_of(const TopoDS_Edge& e) {
    const BRepAdaptor_Curve c(e);
    return c.Value((c.FirstParameter() + c.LastParameter()) / 2);
}

TopoDS_Face flat_face(const TopoDS_Shape& outline) {
    const BRepBuilderAPI_MakeFace face(TopoDS::Wire(outline), true);
    if (!face.IsDone()) fail("the outline does not lie in a plane");
    return face.Face();
}

// From the middle of an edge straight into the face, half as far as it reaches there.
static std::optional<gp_Pnt2d> inwards_from(const TopoDS_Edge& e, const TopoDS_Face& f, gp_Vec2d size,
                                            BRepTopAdaptor_FClass2d& inside) {
    double from, to;
    const Handle(Geom2d_Curve) c = BRep_Tool::CurveOnSurface(e, f, from, to);
    if (c.IsNull()) return {};
    gp_Pnt2d middle;
    gp_Vec2d along;
    c->D1((from + to) / 2, middle, along);
    // Square to the edge after u and v are scaled to the size of the face. On a face 10 by 0.2, an
    // edge along u gives (0, 1), and a way of 0.5 then means 0.1 in v.
    gp_Vec2d across(-along.Y() / size.Y(), along.X() / size.X());
    if (across.Magnitude() < 1e-12) return {};
    across.Normalize();
    const auto at = [&](double way) {
        return gp_Pnt2d(middle.X() + across.X() * size.X() * way, middle.Y() + across.Y() * size.Y() * way);
    };
    // The side on which the face lies is not known, so both are tried, from half the size of the
    // face down in 23 halvings. The point farther out must be inside too, so the answer keeps away
    // from the opposite border.
    for (double way = 0.5; way > 1e-7; way /= 2)
        for (const double half : {way / 2, -way / 2})
            if (inside.Perform(at(2 * half)) == TopAbs_IN && inside.Perform(at(half)) == TopAbs_IN) return at(half);
    return {};
}

gp_Pnt inner_point(const TopoDS_Face& f, gp_Pnt2d* at) {
    const BRepAdaptor_Surface s(f);
    const double u = s.FirstUParameter(), v = s.FirstVParameter(), du = s.LastUParameter() - u,
                 dv = s.LastVParameter() - v;
    const TopoDS_Face in_uv = with_border_in_uv(f);
    BRepTopAdaptor_FClass2d inside(in_uv, 1e-9);
    const auto found = [&](const gp_Pnt2d& uv) {
        if (at) *at = uv;
        return s.Value(uv.X(), uv.Y());
    };
    // With n = 2 only the middle is tried, with 3 four points, with 47 already 2116. Most faces
    // with a simple outline are done after the first few.
    for (int n : {2, 3, 5, 11, 23, 47}) // ever finer grids; the odd steps avoid the lines of the coarser ones
        for (int i = 1; i < n; ++i)
            for (int j = 1; j < n; ++j)
                if (const gp_Pnt2d uv(u + du * i / n, v + dv * j / n); inside.Perform(uv) == TopAbs_IN)
                    return found(uv);
    for (const TopoDS_Edge& e : edges_of(in_uv)) // a narrow ring slips through any grid
        if (const auto uv = inwards_from(e, in_uv, {du, dv}, inside)) return found(*uv);
    fail("a face is too narrow");
}
} // namespace KYR::Shape
