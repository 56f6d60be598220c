// Faces of bodies divided along lines, and the lines themselves.
#include "host/kernel/shape/imprint.h"
#include "host/kernel/operation.h"
#include "host/kernel/shape/shadow.h"
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>

using namespace KYR::Shape;

// Draws lines into the faces of bodies and returns the edges they leave there. Curves first become
// bounded edges, are projected onto the faces where that is asked for, and reach draw(), which
// divides the faces along them. Bodies, faces and planes used as tools are instead divided against
// the target directly. Both ways end in adopted(), which gives the body its rebuilt shape and then
// looks up the entities of the lines. The shadow call returns faces in sight rather than edges,
// and BV_CURVE_project only makes new curves.
static Edges edges_from(BV_span curves, std::span<const BV_interval> intervals) {
    Edges all;
    for (std::size_t i = 0; i < curves.size(); ++i) {
        BoundedCurve c = occ_curve(curves[i]);
        // Curves beyond the end of `intervals` keep their own bounds: three curves with one
        // interval have only the first one cut.
        if (i < intervals.size()) c = {c.curve, intervals[i].low, intervals[i].high};
        BRepBuilderAPI_MakeEdge edge(c.curve, c.first, c.last);
        if (!edge.IsDone()) fail("a curve without length");
        all.push_back(edge.Edge());
    }
    return all;
}

static BV_imprint_r adopted(BV_ENTITY_t body, const TopoDS_Shape& now, const Edges& lines,
                            const Handle(BRepTools_History) & history) {
    BV_imprint_r r;
    // The adoption has to come first: the edges in `lines` belong to the new shape, and the lookup
    // below searches the body for them. It also fills the track of the result.
    occ_adopt(body, now, {}, occ_images_of(history), &r.track);
    for (const TopoDS_Edge& e : lines)
        if (const BV_ENTITY_t edge = occ_find(body, e); edge != BV_ENTITY_null)
            r.edges.push_back(edge); // a seam is none
    return r;
}

static BV_imprint_r draw(BV_ENTITY_t body, const Edges& lines, const BV_imprint_o& o) {
    if (lines.empty()) return {};
    const DividedByLines i = divided_by_lines(occ_faces_of(body), lines, o.to_border, o.tolerance);
    // If no line is left on the faces, the body is not touched and the result is empty. The edges
    // looked up are the pieces after the division, not the lines handed in.
    return i.lines.empty() ? BV_imprint_r{} : adopted(body, rebuilt(occ_shape(body), i.history), i.lines, i.history);
}

// The part of the lines that lies on this face goes into its body; the neighbours get none.
static BV_imprint_r draw_on_face(BV_ENTITY_t face, const Edges& lines, const BV_imprint_o& o) {
    // Two divisions take place. The first, against this face alone and without to_border, serves
    // only to cut the lines down to it, and its history is dropped; the second divides the body's
    // faces along what is left.
    return lines.empty()
               ? BV_imprint_r{}
               : draw(BV_FACE_ask_body(face), divided_by_lines({occ_face(face)}, lines, false, o.tolerance).lines, o);
}

// ---- bodies on bodies -------------------------------------------------------------------------------------------

BV_imprint_r BV_BODY_imprint_body(BV_ENTITY_t target, BV_ENTITY_t tool, const BV_imprint_o& o) {
    constexpr auto me = "BV_BODY_imprint_body";
    if (target == tool) occ_raise(me, BV_ERROR_bad_argument, "a body cannot be its own tool", tool);
    return occ_call(me, target, [&]() -> BV_imprint_r {
        // Target and tool are divided in one go and share one history, with the target's pieces
        // first and the tool's second.
        const Divided i = divided(occ_faces_of(target), occ_faces_of(tool), {o.to_border, o.to_border}, o.tolerance);
        if (i.borders.IsEmpty()) return {};
        // Both shapes are rebuilt before either body is changed, so a failure in the rebuilding
        // leaves both as they were.
        const TopoDS_Shape now = rebuilt(occ_shape(target), i.history), tool_now = rebuilt(occ_shape(tool), i.history);
        // The tool is marked as well, but its own edges and track are not reported; the result
        // speaks of the target alone.
        adopted(tool, tool_now, {}, i.history);
        return adopted(target, now, edges_in(i.borders, i.pieces[0]), i.history);
    });
}

static BV_imprint_r draw_faces(BV_ENTITY_t target, const Faces& faces, const BV_imprint_o& o) {
    const Divided i = divided(occ_faces_of(target), faces, {false, false}, o.tolerance);
    if (i.borders.IsEmpty()) return {};
    // Index 0 picks the borders on the target's pieces; those on the tool faces are not wanted,
    // and the body of these faces stays as it is.
    const Edges lines = edges_in(i.borders, i.pieces[0]);
    // With to_border the first division only finds the lines. draw() then starts again from the
    // undivided target and applies the option to them.
    return o.to_border ? draw(target, lines, o)
                       : adopted(target, rebuilt(occ_shape(target), i.history), lines, i.history);
}

BV_imprint_r BV_BODY_imprint_faces(BV_ENTITY_t target, BV_span faces, const BV_imprint_o& o) {
    return occ_call("BV_BODY_imprint_faces", target, [&] { return draw_faces(target, occ_faces(faces), o); });
}

BV_imprint_r BV_BODY_imprint_plane(BV_ENTITY_t target, BV_ENTITY_t plane, const BV_imprint_o& o) {
    return occ_call("BV_BODY_imprint_plane", target, [&] {
        const Handle(Geom_Surface) surface = occ_surface(plane);
        const TopoDS_Shape& body = occ_shape(target);
        // Any place on the body will do to find the part of the plane next to it, since the
        // plane's own origin may be far off. The body needs at least one edge for this.
        const gp_Pnt near = middle_of(edges_of(body).front());
        const gp_Pnt2d foot = nearest_uv(surface, near);
        // The plane has no ends, so a square patch stands in for it: a body of size 10 gets one
        // that reaches 11 to each side of the foot.
        const double half = 1.1 * size_of(body);
        return draw_faces(
            target,
            {BRepBuilderAPI_MakeFace(surface, foot.X() - half, foot.X() + half, foot.Y() - half, foot.Y() + half, 1e-7)
                 .Face()},
            o);
    });
}

// ---- curves on bodies -------------------------------------------------------------------------------------------

BV_imprint_r BV_BODY_imprint_curves(BV_ENTITY_t target, BV_span curves, const BV_imprint_o& o) {
    return occ_call("BV_BODY_imprint_curves", target, [&] { return draw(target, edges_from(curves, {}), o); });
}
BV_imprint_r BV_BODY_imprint_cus_normal(BV_ENTITY_t target, BV_span curves, std::span<const BV_interval> intervals,
                                        const BV_imprint_o& o) {
    return occ_call("BV_BODY_imprint_cus_normal", target, [&] {
        // The empty direction asks for projection along the normals of the faces; the variants
        // with a vector pass theirs here.
        return draw(target, projected(edges_from(curves, intervals), occ_faces_of(target), {}, o.tolerance), o);
    });
}
BV_imprint_r BV_BODY_imprint_cus_vector(BV_ENTITY_t target, BV_span curves, std::span<const BV_interval> intervals,
                                        const Vector3& direction, const BV_imprint_o& o) {
    const gp_Dir along = occ_direction(direction);
    return occ_call("BV_BODY_imprint_cus_vector", target, [&] {
        return draw(target, projected(edges_from(curves, intervals), occ_faces_of(target), along, o.tolerance), o);
    });
}

BV_imprint_r BV_FACE_imprint_curve(BV_ENTITY_t face, BV_ENTITY_t curve, BV_interval t, const BV_imprint_o& o) {
    return occ_call("BV_FACE_imprint_curve", face, [&] { return draw_on_face(face, edges_from(curve, {&t, 1}), o); });
}
BV_imprint_r BV_FACE_imprint_cus_normal(BV_ENTITY_t face, BV_span curves, std::span<const BV_interval> intervals,
                                        const BV_imprint_o& o) {
    return occ_call("BV_FACE_imprint_cus_normal", face, [&] {
        // Projecting onto this one face keeps images on its neighbours from arising at all.
        return draw_on_face(face, projected(edges_from(curves, intervals), {occ_face(face)}, {}, o.tolerance), o);
    });
}
BV_imprint_r BV_FACE_imprint_cus_vec(BV_ENTITY_t face, BV_span curves, std::span<const BV_interval> intervals,
                                     const Vector3& direction, const BV_imprint_o& o) {
    const gp_Dir along = occ_direction(direction);
    return occ_call("BV_FACE_imprint_cus_vec", face, [&] {
        return draw_on_face(face, projected(edges_from(curves, intervals), {occ_face(face)}, along, o.tolerance), o);
    });
}

BV_list BV_BODY_imprint_cus_shadow(BV_ENTITY_t body, const Vector3& direction, double tolerance) {
    const gp_Dir view = occ_direction(direction);
    return occ_call("BV_BODY_imprint_cus_shadow", body, [&] {
        const Seen seen = seen_along(occ_faces_of(body), view, tolerance);
        // The body must take on the divided faces before those in sight can be looked up in it.
        // The edges are not asked for, so no lines are passed.
        adopted(body, rebuilt(occ_shape(body), seen.divided.history), {}, seen.divided.history);
        return occ_find_all(body, seen.in_sight);
    });
}

BV_list BV_CURVE_project(BV_ENTITY_t curve, BV_interval t, BV_span faces, double tolerance,
                         const std::optional<Vector3>& direction) {
    return occ_call("BV_CURVE_project", [&] {
        // Without a direction the curve is projected along the normals of the faces.
        const auto along = direction ? std::optional(occ_direction(*direction)) : std::nullopt;
        return each(projected(edges_from(curve, {&t, 1}), occ_faces(faces), along, tolerance), occ_new_curve);
    });
}
