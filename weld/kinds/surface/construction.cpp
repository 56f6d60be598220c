// Which form a surface weld has, and the stages that give its curves.
#include "weld/kinds/surface/construction.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/surface/faults.h"
#include <algorithm>

namespace KYR::Weld::Surface {
// Turns an order into the curves of a weld. The faces of the panel are placed and freed of
// standing plates, then the boundary becomes loops, each curve with its source. If two loops form
// a ring, the projection stays along the normals; otherwise a direction is chosen from the order.
// Any closed loop makes the weld an area, while a single open one becomes a band. Both ways raise
// an error rather than leave without curves, on which the last steps rely. Finally, curves that
// are lines or arcs in disguise are replaced by plain ones.
static std::vector<Loop> loops_of(const SC_section& boundary, double tolerance) { // each place once
    // The picked loops are in units of the part, the kernel curves in metres. In a millimetre part
    // a tolerance of 0.00001 m becomes 0.01.
    const double to_part = scale_of(boundary.ask_part()).to_part;
    std::vector<Loop> loops;
    const std::vector<SC_loop> all = boundary.AskLoops().all;
    for (std::size_t i = 0; i < all.size(); ++i) {
        const SC_loop& picked = all[i];
        if (picked.IsPoint() || FILLWELD_is_loop_picked_before(all, i, tolerance * to_part)) continue;
        Loop loop{{}, picked.IsClosed()};
        const CurveEvaluator& course = picked.AskCourse();
        for (const BV_ENTITY_t curve : course.curves(course.first(), course.last())) {
            // A kernel curve does not tell which picked curve it comes from, so its middle is
            // looked up on the course. An end would not do, as it belongs to two neighbours.
            const auto place = static_cast<std::size_t>(course.closest(MiddleOf(curve) * to_part).index);
            loop.curves.push_back(
                {Owned(curve), DIEDES_UTILS_OCC_ask_prototype_of_tag(picked.AskCurves()[place].object)});
        }
        loops.push_back(std::move(loop));
    }
    return loops;
}

// The plane of the boundary has no front: the way to the panel counts. Without a vector it is projected along the
// normals.
static std::optional<Vector3> direction_of(const Order& order, const Loop& first, BV_span faces) {
    if (order.projection == ProjectionType::FaceNormal) return {};
    if (order.projection == ProjectionType::Vector) return order.direction;
    const auto plane = LSFIT_plane_to_points(Polyline(first.curves));
    // A boundary that is not flat within the tolerance has no usable normal. The direction of the
    // order is taken then, and if there is none, the normals of the faces.
    if (!plane || plane->deviation > order.tolerance) return order.direction;
    const BV_closest nearest = BVP_FACE_closest_point(faces, plane->origin).value();
    // When the boundary lies on the panel, the way to it is too short to show a side, and the
    // reversed normal of the face takes its place.
    const Vector3 towards = nearest.distance > order.tolerance ? nearest.point - plane->origin : -nearest.normal;
    // With the normal (0, 0, 1) and the panel at (0, 0, -3) from the boundary the product is -3,
    // and the normal is turned round.
    return dot(plane->normal, towards) < 0 ? -plane->normal : plane->normal;
}

// A plate that stands on the panel takes its own place, unless the boundary was picked of it.
static void leave_out_plates(BV_ENTITY_t sheet, const Order& order) {
    const OwnedList plates = FurtherPlates({&order.panel, &order.boundary}, BV_TOPOL_find_box(sheet));
    BV_list standing;
    for (const BV_ENTITY_t plate : plates.get()) {
        if (!BV_range(plate, sheet, {fine})) continue;
        const Box3 box = BV_TOPOL_find_box(plate);
        const Vector3 up = BVP_FACE_closest_point(BV_BODY_ask_faces(sheet), middle(box.lo, box.hi)).value().normal;
        const auto lift = [&](double by) { BV_BODY_transform(plate, Owned(BV_TRANSF_create_translation(up * by))); };
        // Lifted by 2 * fine, a plate that merely stands is clear of the sheet, while one that
        // runs through still touches it.
        lift(2 * fine);
        if (BV_range(plate, sheet, {fine / 2})) continue; // it does not stand there, but runs through
        // From 2 * fine above its place the plate goes to one fine below it. It then overlaps the
        // sheet, where a mere touch would leave the cut uncertain.
        lift(-3 * fine);
        standing.push_back(plate);
    }
    if (!standing.empty()) BV_BODY_boolean_2(sheet, standing, {.function = BV_subtract});
}

// A steep face may meet nothing of a line that is thrown along the normals. That ends on the fold then, and goes on
// behind the face. On the border of the panel it ends at openings, too.
static bool leaves_out_a_face(const Loop& line, const Pieces& thrown, const Panel& panel) {
    std::vector<End> ends = FreeEnds(thrown, panel.tolerance);
    const auto end_of = [](BV_ENTITY_t curve, double BV_interval::*side) {
        return BV_CURVE_eval_with_tangent(curve, BV_CURVE_ask_interval(curve).*side).point;
    };
    // Each end of the boundary takes away the free end nearest to it. A line in two pieces has
    // four free ends, so the two at the gap remain. The check for empty keeps erase from being
    // given the end of the list.
    for (const Point3& own :
         {end_of(line.curves.front().curve, &BV_interval::low), end_of(line.curves.back().curve, &BV_interval::high)})
        if (!ends.empty())
            ends.erase(std::ranges::min_element(ends, {}, [&](const End& e) { return distance(e.point, own); }));
    return std::ranges::any_of(ends, [&](const End& e) {
        return std::ranges::any_of(panel.sheets, [&](BV_ENTITY_t sheet) {
            // Two faces at the edge mean a fold within the panel; at an opening or the outer
            // border there is only one, and the gap is allowed.
            const BV_range_r edge = BV_range(BV_BODY_ask_edges(sheet), e.point, {panel.tolerance});
            return edge && BV_EDGE_ask_faces(edge.a.entity).size() > 1;
        });
    });
}

static void draw_band(const Loop& line, const Panel& panel, double width, int bodies, Drawing& out) {
    out.curves = Project(line.curves, panel);
    if (out.curves.empty()) ERROR_raise(Fault::boundary_off_panel);
    if (leaves_out_a_face(line, out.curves, panel))
        ERROR_raise(Fault::boundary_off_panel,
                    "The boundary cannot be projected on all of the panel below it: a face is "
                    "too steep for this direction");
    // Summed up before the sides replace the centre line in the drawing.
    for (const Piece& p : out.curves) out.length += BV_CURVE_find_length(p.curve, BV_CURVE_ask_interval(p.curve));
    // Such a narrow weld stays a centre line, and its area stays 0.
    if (width / 2 <= panel.tolerance) return;
    if (bodies > 1) ERROR_raise(Fault::band_over_bodies);
    if (Pieces band = Band(out.curves, panel, width); !band.empty()) {
        // Holes and plates may take some of it on one side. Either side is drawn within the tolerance.
        const double area = AreaOfBand(out.curves, band, panel);
        // For 2 m of length, 0.1 m of width and a tolerance of 0.00001 m the limit is 0.19996
        // square metres. At or above it the band counts as whole and no area is noted.
        if (area < out.length * (width - 2 * panel.tolerance)) out.area = area;
        out.curves = std::move(band);
    } else
        out.warnings.push_back({Fault::band_too_wide});
}

// On a round face the kernel draws lines and arcs as splines.
static Owned plain(Owned curve, double tolerance) {
    const auto is_plain = [](BV_ENTITY_t c) {
        return BV_ENTITY_ask_class(c) == BV_CLASS::line || BV_ENTITY_ask_class(c) == BV_CLASS::circle;
    };
    if (is_plain(curve)) return curve;
    const CurveEvaluator course(curve.get());
    std::vector<Point3> points = course.equal_points(24);
    // Without the first point once more at the end, the fit would leave a closed curve open.
    if (course.closed(fine)) points.push_back(points.front());
    Owned fitted(CurveThrough(points, tolerance));
    // The fit is taken only if it is a line or a circle; any other curve is kept as the kernel
    // drew it.
    return fitted && is_plain(fitted) ? std::move(fitted) : std::move(curve);
}

static void draw_area(std::vector<Loop>& loops, const std::optional<Ring>& ring, const Panel& panel, Drawing& out) {
    // A loop that misses the panel brings a warning but stays in the list, because the ring holds
    // indices into it.
    for (Loop& loop : loops) {
        loop.projected = Project(loop.curves, panel);
        if (loop.projected.empty())
            out.warnings.push_back({Fault::boundary_off_panel, "A loop of the boundary lies beside the panel"});
    }
    if (ring)
        DrawRing(loops, *ring, panel, out);
    else
        DrawArea(loops, panel, out);
    if (out.curves.empty()) ERROR_raise(Fault::no_outline_left);
    // Stays silent if an earlier warning already explains why there is no area.
    if (out.area <= panel.tolerance * panel.tolerance && out.warnings.empty())
        out.warnings.push_back({Fault::no_region});
}

static Drawing draw(const Order& order) {
    if (order.panel.IsAnyParentNotLoaded()) ERROR_raise(Fault::panel_not_loaded);
    const PlacedFaces placed = PlaceFaces(&order.panel);
    // The cut changes the sheets themselves, so it has to come before their faces are read for the
    // panel.
    for (const BV_ENTITY_t sheet : placed.sheets.get()) leave_out_plates(sheet, order);
    Panel panel{placed.sheets.get(), placed.faces(), order.tolerance};
    if (panel.faces.empty()) ERROR_raise(Fault::no_panel);
    std::vector<Loop> loops = loops_of(order.boundary, order.tolerance);
    if (loops.empty()) ERROR_raise(Fault::no_boundary);

    Drawing out;
    out.is_area = std::ranges::any_of(loops, &Loop::closed);
    const std::optional<Ring> ring = FindRing(loops, panel);
    // The plane of the first loop decides for all loops.
    if (!ring) panel.direction = direction_of(order, loops[0], panel.faces);
    out.direction = panel.direction.value_or(Vector3{});
    if (out.is_area)
        draw_area(loops, ring, panel, out);
    else if (loops.size() > 1)
        ERROR_raise(Fault::boundary_in_pieces);
    else
        draw_band(loops[0], panel, std::abs(order.width), placed.bodies, out);
    const Point3 place = MiddleOf(out.curves[0].curve);
    // The second point lies 1 mm above the panel, as lengths here are in metres.
    out.outwards = {place, place + FaceFinder(placed.sheets).nearest(place)->normal * 0.001};
    return out;
}

Drawing Draw(const Order& order) {
    Drawing drawing = draw(order);
    // The fit is held to a hundredth of the tolerance, so that the exchange does not use up what
    // the stages before it kept to. The source stays with the piece.
    for (Piece& piece : drawing.curves) piece.curve = plain(std::move(piece.curve), order.tolerance / 100);
    return drawing;
}
} // namespace KYR::Weld::Surface
