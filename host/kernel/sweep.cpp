// Wires, and bodies drawn by moving them.
#include "host/kernel/shape/sweep.h"
#include "host/kernel/measure.h"
#include "host/kernel/operation.h"
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Ax2.hxx>
#include <numbers>

using namespace KYR::Shape;

// ---- wires ------------------------------------------------------------------------------------------------------

BV_ENTITY_t BV_CURVE_make_wire_body_2(BV_span curves, std::span<const BV_interval> intervals, double tolerance) {
    return occ_call("BV_CURVE_make_wire_body_2", [&] {
        std::vector<BoundedCurve> all;
        for (std::size_t i = 0; i < curves.size(); ++i) {
            all.push_back(occ_curve(curves[i]));
            // Curves beyond the end of `intervals` keep the bounds they came with.
            if (i < intervals.size()) all[i] = {all[i].curve, intervals[i].low, intervals[i].high};
        }
        return occ_new_body(wire_through(all, tolerance));
    });
}

void BV_EDGE_propagate_orientation(BV_ENTITY_t edge) {
    constexpr auto me = "BV_EDGE_propagate_orientation";
    occ_call(me, edge, [&] {
        const BV_ENTITY_t body = BV_EDGE_ask_body(edge);
        const TopoDS_Edge leading = occ_edge(edge);
        Edges edges = edges_of(occ_shape(body));
        // The leading edge goes to the front because the chain takes its sense from there; the
        // others keep their order.
        std::stable_partition(edges.begin(), edges.end(), [&](const TopoDS_Edge& e) { return e.IsSame(leading); });
        const TopoDS_Wire wire = wire_through({edges.begin(), edges.end()}, 1e-5);
        // The chain keeps the sense of its first curve; each old edge finds its place by its middle.
        const Handle(BRepTools_History) history = new BRepTools_History;
        for (const TopoDS_Edge& old : edges)
            for (const TopoDS_Edge& now : edges_of(wire))
                if (middle_of(old).Distance(middle_of(now)) < 1e-7) history->AddModified(old, now);
        // The body keeps its number and receives the new wire, with the pairs found above telling
        // which old edge became which. An old edge without a middle within 1e-7 has no pair.
        occ_adopt(body, wire, {}, occ_images_of(history));
    });
}

// ---- straight sweeps --------------------------------------------------------------------------------------------

BV_sweep_r BV_BODY_sweep(BV_ENTITY_t body, const Vector3& path, bool check) {
    constexpr auto me = "BV_BODY_sweep";
    // The path must be longer than the session precision of 1e-7; this is refused before the body
    // is touched.
    if (length(path) <= BV_SESSION_ask_precision()) occ_raise(me, BV_ERROR_bad_argument, "a path without length", body);
    return occ_call(me, body, [&]() -> BV_sweep_r {
        const Prism p = prism(occ_shape(body), occ_vector(path));
        // The prism must be in the body first, since the lateral and base faces are looked up
        // there afterwards.
        occ_adopt(body, p.shape, {}, occ_images_of(Handle(BRepTools_History)()));
        // The check comes after the change, so an unsound result stays in the body and only the
        // status tells of it. Without `check` nothing is examined and the status is
        // BV_sweep_sound.
        const int status = check && !BV_BODY_check(body, 1).empty() ? BV_sweep_not_sound : BV_sweep_sound;
        return {status, occ_find_all(body, p.laterals), occ_find_all(body, p.bases)};
    });
}

BV_ENTITY_t BV_BODY_extrude(BV_ENTITY_t profile, const Vector3& direction, double from, double to) {
    constexpr auto me = "BV_BODY_extrude";
    // `to` may be less than `from`, which sweeps against the direction; only equal ends, within
    // the precision, are refused.
    if (std::abs(to - from) <= BV_SESSION_ask_precision()) occ_raise(me, BV_ERROR_bad_argument, "no height", profile);
    return occ_call(me, profile, [&] {
        // The direction is brought to unit length, so `from` and `to` are distances. With 2 and 5
        // the profile is shifted by 2 and swept by 3.
        const gp_Vec along(occ_direction(direction));
        gp_Trsf start;
        start.SetTranslation(along * from);
        // Moved gives a shifted copy, so the profile itself stays where it is.
        const TopoDS_Shape moved = occ_shape(profile).Moved(TopLoc_Location(start));
        return occ_new_body(prism(moved, along * (to - from)).shape);
    });
}

BV_ENTITY_t BV_BODY_create_solid_prism(const Point3& base_centre, const Vector3& axis, const Vector3& ref,
                                       double radius, double height, int sides) {
    constexpr auto me = "BV_BODY_create_solid_prism";
    if (sides < 3 || radius <= 0 || height <= 0) occ_raise(me, BV_ERROR_bad_argument, "a prism without size");
    return occ_call(me, [&] {
        // gp_Ax2 squares `ref` to the axis, so it need not be exactly perpendicular, but it raises
        // if the two are parallel.
        const gp_Ax2 frame(occ_point(base_centre), occ_direction(axis), occ_direction(ref));
        BRepBuilderAPI_MakePolygon outline;
        for (int i = 0; i < sides; ++i) {
            // The radius reaches to the corners, not to the sides: six sides and a radius of 2 put
            // a corner each 60 degrees, the first along `ref`, with the sides about 1.73 from the
            // axis.
            const double a = 2 * std::numbers::pi * i / sides;
            outline.Add(frame.Location().Translated(gp_Vec(frame.XDirection()) * (radius * std::cos(a)) +
                                                    gp_Vec(frame.YDirection()) * (radius * std::sin(a))));
        }
        // This adds the edge from the last corner to the first, which is why the loop does not
        // repeat the first one.
        outline.Close();
        return occ_new_body(prism(flat_face(outline.Wire()), gp_Vec(frame.Direction()) * height).shape);
    });
}

// ---- along a path, and through profiles -------------------------------------------------------------------------

BV_swept_r BV_BODY_make_swept_body_2(BV_span profiles, BV_ENTITY_t path, BV_span vertices, const BV_sweep_o& o) {
    constexpr auto me = "BV_BODY_make_swept_body_2";
    // Vertices are either left out altogether or given one for each profile, since they are paired
    // by position below.
    if (profiles.empty() || (!vertices.empty() && vertices.size() != profiles.size()))
        occ_raise(me, BV_ERROR_bad_argument, "each profile needs its vertex", path);
    return occ_call(me, [&]() -> BV_swept_r {
        std::vector<Placed> placed;
        for (std::size_t i = 0; i < profiles.size(); ++i)
            placed.push_back(
                {wire_of(occ_shape(profiles[i])), vertices.empty() ? TopoDS_Shape() : occ_shape(vertices[i])});
        const TopoDS_Wire spine = wire_of(occ_shape(path));
        const std::optional<gp_Dir> up = o.up ? std::optional(occ_direction(*o.up)) : std::nullopt;
        // Only the pipe itself is inside the try. Failures while the profiles, vertices or path
        // are read still go to occ_call as errors, while a failed pipe gives a default result
        // without raising.
        try {
            return {BV_sweep_done, occ_new_body(pipe(placed, spine, up, o.tolerance))};
        } catch (const Standard_Failure&) { // a path too sharply bent is no mistake of the caller
            return {};
        }
    });
}
BV_swept_r BV_BODY_make_swept_body(BV_ENTITY_t profile, BV_ENTITY_t path, const BV_sweep_o& o) {
    return BV_BODY_make_swept_body_2(profile, path, {}, o);
}

BV_ENTITY_t BV_BODY_make_lofted_body(BV_span profiles, const BV_loft_o& o) {
    return occ_call("BV_BODY_make_lofted_body", [&] {
        std::vector<TopoDS_Wire> wires;
        // The loft gets its wires in the order of `profiles`, so that order matters to the caller.
        for (const BV_ENTITY_t p : profiles) wires.push_back(wire_of(occ_shape(p)));
        return occ_new_body(loft(wires, o.closed, o.ruled, o.tolerance));
    });
}
