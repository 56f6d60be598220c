// Shapes drawn by moving profiles.
#include "host/kernel/shape/sweep.h"
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>

namespace KYR::Shape {
// Draws bodies and sheets by moving profiles: straight along a vector, along a path, or through a
// row of wires. wire_through makes a wire from loose curves and wire_of takes one out of a shape,
// and pipe and loft work on such wires. Each of the sweeps hands its faces to body_of or sheet_of,
// so they come out turned alike and become a solid where they close. What cannot be drawn throws.
Prism prism(const TopoDS_Shape& s, const gp_Vec& path) {
    BRepPrimAPI_MakePrism sweep(s, path);
    if (!sweep.IsDone()) fail("the body could not be swept");
    Prism p;
    const Faces sheet = faces_of(s);
    const EdgeFaces edges = edge_faces(sheet);
    for (const TopoDS_Edge& e : edges_of(s))
        if (sheet.empty() || is_open(edges, e))
            for (const TopoDS_Shape& f : sweep.Generated(e)) {
                // The two lists grow together, so the lateral and its base have the same position.
                p.laterals.push_back(TopoDS::Face(f));
                p.bases.push_back(e);
            }
    Faces all;
    for (const TopoDS_Face& f : sheet)
        for (const TopoDS_Shape& base : {sweep.FirstShape(f), sweep.LastShape(f)}) all.push_back(TopoDS::Face(base));
    all.insert(all.end(), p.laterals.begin(), p.laterals.end());
    if (all.empty()) fail("there is nothing to sweep");
    p.shape = sheet.empty() ? sheet_of(all) : body_of(all);
    // The edges of a solid that was turned inside out as a whole cannot be rounded: its faces are turned instead.
    if (p.shape.Orientation() == TopAbs_REVERSED) p.shape = body_of(faces_of(p.shape));
    return p;
}

// Straight splines become lines, so that what they draw are planes.
static BoundedCurve plain(const BoundedCurve& c) {
    const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(c.curve);
    // The trimming can go, since the ends are kept beside the curve in first and last.
    const Handle(Geom_Curve) curve = trimmed.IsNull() ? c.curve : trimmed->BasisCurve();
    const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve);
    if (spline.IsNull() || spline->NbPoles() != 2) return {curve, c.first, c.last};
    // The direction has unit length, so the line runs from 0 to the distance of its ends, say 3
    // for ends 3 apart. The ends must differ, or there is no direction.
    return {new Geom_Line(c.start(), gp_Dir(gp_Vec(c.start(), c.end()))), 0, c.start().Distance(c.end())};
}

TopoDS_Wire wire_through(const std::vector<BoundedCurve>& curves, double tolerance) {
    std::vector<ChainOrder> chains = order_chains(curves, tolerance);
    if (chains.size() != 1) fail("the curves do not hang together");
    std::vector<BoundedCurve> chain = in_order(curves, chains[0]);
    const bool closed = chain.front().start().Distance(chain.back().end()) <= tolerance;
    turn_to(chains[0], false, closed);
    // Read anew, because the order may have changed since the first reading, which was needed to
    // tell whether the chain is closed.
    chain = in_order(curves, chains[0]);
    std::ranges::transform(chain, chain.begin(), plain);

    BRep_Builder build;
    auto joint = [&](const gp_Pnt& a, const gp_Pnt& b) {
        TopoDS_Vertex v;
        // The vertex sits midway and its tolerance reaches both ends: with a gap of 0.004 it is
        // 0.002, and a little more for rounding.
        build.MakeVertex(v, gp_Pnt((a.XYZ() + b.XYZ()) / 2), 1e-7 + a.Distance(b) / 2);
        return v;
    };
    const gp_Pnt first = chain.front().start(), last = chain.back().end();
    // A closed wire begins and ends at this same vertex; two vertices in one place would leave it
    // open.
    const TopoDS_Vertex seam = closed ? joint(first, last) : joint(first, first);
    TopoDS_Vertex from = seam;
    TopoDS_Wire wire;
    build.MakeWire(wire);
    for (std::size_t i = 0; i < chain.size(); ++i) {
        const BoundedCurve& l = chain[i];
        // Each edge ends at the vertex where the next one begins, and this sharing is what joins
        // them into a wire.
        const TopoDS_Vertex to = i + 1 < chain.size() ? joint(l.end(), chain[i + 1].start())
                                 : closed             ? seam
                                                      : joint(last, last);
        TopoDS_Edge e;
        build.MakeEdge(e, l.curve, 1e-7);
        build.Add(e, from.Oriented(TopAbs_FORWARD));
        build.Add(e, to.Oriented(TopAbs_REVERSED));
        build.Range(e, l.first, l.last);
        build.Add(wire, e);
        from = to;
    }
    wire.Closed(closed);
    return wire;
}

TopoDS_Wire wire_of(const TopoDS_Shape& s) {
    // A lone edge is wrapped; of any other shape the first wire counts, which for a face with
    // holes need not be the only one.
    if (s.ShapeType() == TopAbs_EDGE) return BRepBuilderAPI_MakeWire(TopoDS::Edge(s));
    TopExp_Explorer x(s, TopAbs_WIRE);
    if (!x.More()) fail("a wire was expected");
    return TopoDS::Wire(x.Current());
}
bool is_closed(const TopoDS_Wire& w) { return BRep_Tool::IsClosed(w); }

TopoDS_Shape pipe(const std::vector<Placed>& profiles, const TopoDS_Wire& path, const std::optional<gp_Dir>& up,
                  double tolerance) {
    BRepOffsetAPI_MakePipeShell sweep(path);
    // With a direction the profile keeps its bearing to it; otherwise it turns with the path.
    if (up)
        sweep.SetMode(*up);
    else
        sweep.SetMode(false);                            // corrected Frenet
    sweep.SetTransitionMode(BRepBuilderAPI_RightCorner); // the default gives invalid bodies at corners
    sweep.SetTolerance(tolerance, tolerance);
    for (const Placed& p : profiles) {
        // A profile with a vertex is tied to that place on the path; without one the library finds
        // the place.
        if (p.vertex.IsNull())
            sweep.Add(p.profile);
        else
            sweep.Add(p.profile, TopoDS::Vertex(p.vertex));
    }
    sweep.Build();
    if (!sweep.IsDone()) fail("the profile could not be swept along the path");
    // A closed profile on an open path leaves a tube with two open ends, which are capped here,
    // after the build. A closed path has no ends to cap.
    if (is_closed(profiles.front().profile) && !is_closed(path) && !sweep.MakeSolid())
        fail("the ends could not be closed");
    return body_of(faces_of(sweep.Shape()));
}

TopoDS_Shape loft(const std::vector<TopoDS_Wire>& profiles, bool closed, bool ruled, double tolerance) {
    if (profiles.size() < 2) fail("a loft needs two profiles");
    const bool solid = is_closed(profiles.front());
    BRepOffsetAPI_ThruSections through(solid, ruled, tolerance);
    const std::size_t edges = edges_of(profiles.front()).size();
    bool alike = true; // then the profiles are taken as they are, start to start
    for (const TopoDS_Wire& w : profiles) {
        // Only the number of edges is compared. One profile that differs is enough to have the
        // library match them all.
        alike &= edges_of(w).size() == edges;
        through.AddWire(w);
    }
    // The first profile comes again as the last, which leads the loft back to its beginning.
    if (closed) through.AddWire(profiles.front());
    through.CheckCompatibility(!alike);
    through.Build();
    if (!through.IsDone()) fail("no loft goes through these profiles");
    return body_of(faces_of(through.Shape()));
}
} // namespace KYR::Shape
