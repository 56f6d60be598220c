// From a strip, two corners, or picked curves and points to one closed outline.
#include "weld/kinds/fill/outline.h"
#include "host/geometry/loft.h"
#include "host/geometry/polygon.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/part/context.h"
#include "host/part/entity_form.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/bridged.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/fill/faults.h"
#include "weld/kinds/fill/feature.h"
#include <algorithm>

namespace KYR::Weld {
// Turns a strip, two corners or a picked boundary into a flat sheet in the plane through a base
// point, square to the frame's up direction. Layer::OutlineOf chooses the source: strips and
// corners go to Rectangle, while a boundary is joined, closed and flattened by boundary_through
// and made into a sheet by within. Where several closed loops are given, HolesOf finds the border
// and the rest are cut out of its sheet. Curves are handled in part units and bodies in kernel
// units, so scaling happens on the way between them.
FillFrame FrameOfFill(tag_t orientation, JA_WELD_FILL_BUILDER_WidthAlongType width_along) {
    auto [origin, axes] = orientation ? DIEDES_UTILS__get_pt_and_dir(orientation) : PointAndFrame{};
    // An occurrence answers in absolute coordinates, whereas the fill is worked out in those of
    // the work part.
    if (OCC_is_occurrence(orientation)) {
        origin = CONTEXT_adjust_point(CONTEXT_ABSOLUTE, origin, CONTEXT_WORK_PART);
        axes = CONTEXT_adjust_matrix(CONTEXT_ABSOLUTE, axes, CONTEXT_WORK_PART);
    }
    // Width runs along x and length along y; for Yc the two change places. Up stays z in both
    // cases.
    if (width_along == JA_WELD_FILL_BUILDER_WidthAlongType::Yc) std::swap(axes.x, axes.y);
    return {origin, axes.y, axes.x, axes.z};
}
tag_t NewOrientation(const Point3& origin, const Matrix3& axes) {
    const tag_t csys = ES_create_csys(origin, axes);
    ES_set_layer(csys, LAYER_construction);
    ES__geom_set_condemned(csys);
    return csys;
}
// The result is in part units of the work part, so callers that build bodies scale it first.
Point3 PlaceOfCorner(tag_t point) {
    const Point3 p = ES_ask_coordinates_of_point(point);
    return OCC_is_occurrence(point) ? CONTEXT_adjust_point(CONTEXT_ABSOLUTE, p, CONTEXT_WORK_PART) : p;
}

// ---- curves and points ----------------------------------------------------------------------------------------------

static ScratchCurve joined(const tag_list& curves, double tol) {
    return ScratchCurve(GEN_BVTPAD_combine_curves(curves, join_any, tol).curve);
}

ScratchCurve Layer::CombineSectionCurves(BV_span curves, double tol, double to_kernel) {
    // Edges are sorted and chained in kernel units, but the curves that result are tested in part
    // units with `tol`. In a millimetre part 0.01 becomes 0.00001 here.
    const double metres = tol * to_kernel;
    ScratchCurves chains;
    for (const BV_list& chain : DFM_sort_bv_edges(curves, metres))
        chains.emplace_back(DIEDES_UTILS_curve_from_edges(chain, metres));
    // Open chains can be bridged across their gaps; a closed one has no free end to bridge from. A
    // single closed chain is fine.
    if (chains.size() > 1 && std::ranges::any_of(chains, [&](tag_t c) { return CurveEvaluator(c).closed(tol); }))
        ERROR_raise(Fault::several_loops);

    return BridgedCurve(std::move(chains), tol);
}

// Drops a point that lies within `tol` of one already kept, wherever it stands in the list. Picks
// A, B, C, A thus give three points, enough for a closed spline; with fewer the answer is 0.
static tag_t spline_through(std::span<const Point3> given, bool closed, double tol) {
    std::vector<Point3> points;
    for (const Point3& p : given)
        if (std::ranges::none_of(points, [&](const Point3& q) { return distance(p, q) <= tol; })) points.push_back(p);
    return points.size() < (closed ? 3u : 2u) ? 0 : BCRVFIT_thru_pts_slopes(points, {}, closed);
}
tag_t Fill::CreateCurveThruPoints(tag_span entities, bool closed, double tol) {
    std::vector<Point3> points;
    for (const tag_t t : entities)
        if (es0017(t) == EntityForm::point) points.push_back(ES_ask_coordinates_of_point(t));
    return spline_through(points, closed, tol);
}

// Null when it is straight.
static ScratchCurve CloseCurve(ScratchCurve curve, double tol) {
    const auto [start, end] = SWEEP_extract_end_pts(curve);
    if (distance(start, end) <= tol) return curve;
    // Arc length equal to the distance between the ends means a straight course, and the line back
    // would enclose nothing. With a tolerance of 0.01 and ends 100 apart, a length of 100 is
    // rejected here while 100.5 is closed.
    if (!CurveEvaluator(curve).plane_normal(tol) && DIE_ADD_ask_arc_length(curve) <= distance(start, end) + tol)
        return {};
    // The added line runs from end to start, continuing the curve's own direction.
    ScratchCurve closed = joined({curve, ScratchLine(end, start)}, tol);
    if (!closed) ERROR_raise(Fault::fill_outline_not_closed, ERROR_for_log("Could not close boundary."));
    return closed;
}
static void project(tag_t curve, const Point3& base, const Vector3& n, double tol) {
    const CurveEvaluator course(curve);
    // Tested a thousand times finer than the tolerance, since a mere shift keeps whatever
    // unevenness the curve has.
    if (const auto own = course.plane_normal(tol / 1000);
        own && VEC3_is_parallel(*own, n, 1e-9)) { // a circle stays one
        // The signed distance from the start to the plane, along the normal: a curve 5 above it
        // moves by -5.
        const Vector3 down = n * dot(base - course.ends().start, n);
        return OPTCRV_transform_curve_tag_ky(get_translation_matrix(down.x, down.y, down.z), curve);
    }
    Matrix4 flatten = MTX4_mirror(base, n); // half the way to the mirror image
    // Averaging the mirror image with the identity gives a projection: a point 4 above the plane
    // is mirrored to -4, and the mean is 0. Positions within the plane do not change.
    for (std::size_t i = 0; i < flatten.m.size(); ++i) flatten.m[i] = (flatten.m[i] + Matrix4{}.m[i]) / 2;
    OPTCRV_transform_curve_tag_ky(flatten, curve);
}

static ScratchCurve boundary_through(std::span<const SC_loop> loops, const Point3& base, const Vector3& normal,
                                     double tol, double to_kernel) {
    std::vector<Point3> points;
    OwnedList curves;
    for (const SC_loop& loop : loops)
        if (loop.IsPoint())
            points.push_back(loop.AskPoint());
        else
            curves.add(loop.AskCourse().curves(loop.AskCourse().first(), loop.AskCourse().last()));
    // Must come before front(), which needs at least one loop.
    if (loops.empty()) return {};
    // The first loop decides for the whole section whether points or curves are used.
    ScratchCurve curve = loops.front().IsPoint() ? ScratchCurve(spline_through(points, true, tol))
                                                 : Layer::CombineSectionCurves(curves, tol, to_kernel);
    // Closing comes before flattening, so that the added line is brought into the plane as well.
    if (curve) curve = CloseCurve(std::move(curve), tol);
    if (curve) project(curve, base, normal, tol);
    return curve;
}
// The caller owns the curve returned. With `raise` off, a failure gives 0, just as an empty
// section does.
tag_t Fill::CreateBoundaryCurve(const SC_section& section, const Point3& base, const Vector3& normal, double tol,
                                bool raise) try {
    return boundary_through(section.AskLoops().all, base, normal, tol, scale_of(section.ask_part()).to_kernel)
        .release();
} catch (const Error::Exception&) {
    if (raise) throw;
    return 0;
}

// ---- holes ----------------------------------------------------------------------------------------------------------

namespace {
// A loop's course with points sampled along it; an open loop has no points.
struct Ring {
    CurveEvaluator course;
    std::vector<Point3> points;
};
Ring ring_of(const SC_loop& loop) {
    Ring ring{loop.AskCourse(), {}};
    const double length = ring.course.length();
    if (loop.IsClosed())
        for (const CurveSample& s : ring.course.sample({.max_step = length / 32, .chord = length * 1e-4}))
            ring.points.push_back(s.point);
    return ring;
}
// As seen along `up`. It may touch the border from inside, as a notch does.
bool lies_within(const Ring& outer, const Ring& inner, const Vector3& up) {
    // The test for points is needed because all_of is true for an empty list, which would put an
    // open loop inside everything.
    return !inner.points.empty() && std::ranges::all_of(inner.points, [&](const Point3& p) {
        const Vector3 off = cross(up, p - outer.course.closest(p).point);
        // For an outer loop 1000 long, a point within 0.2 of it counts as touching. This band is
        // twice the chord error of the sampled polygon, which decides for points further away.
        return length(off) < outer.course.length() * 2e-4 || turns_round(outer.points, p, up);
    });
}
} // namespace

std::vector<std::optional<std::size_t>> Layer::HolesOf(std::span<const SC_loop> loops, const Vector3& up) {
    std::vector<Ring> rings;
    std::ranges::transform(loops, std::back_inserter(rings), ring_of);
    std::vector<std::vector<std::size_t>> around(loops.size());
    // Two loops that each lie within the other, as coinciding ones do, surround neither.
    for (std::size_t i = 0; i < loops.size(); ++i)
        for (std::size_t j = 0; j < loops.size(); ++j)
            if (i != j && lies_within(rings[j], rings[i], up) && !lies_within(rings[i], rings[j], up))
                around[i].push_back(j);

    std::vector<std::optional<std::size_t>> holes;
    for (const auto& outer : around) {
        holes.emplace_back();
        // An odd number of surrounding loops makes a hole. For A around B around C the counts are
        // 0, 1 and 2: A is a border, B a hole in A, and C a border again.
        if (outer.size() % 2) // the innermost of them is itself within most of the others
            holes.back() = *std::ranges::max_element(outer, {}, [&](std::size_t j) { return around[j].size(); });
    }
    return holes;
}

// ---- the outline ----------------------------------------------------------------------------------------------------

Owned Layer::Rectangle(const Point3& centre, const FillFrame& frame, double length, double width) {
    // Written as a negated comparison so that a NaN length or width is refused too; isfinite
    // catches infinity.
    if (!(length > fine && width > fine) || !std::isfinite(length + width))
        ERROR_raise(Fault::fill_outline_not_closed, ERROR_for_log("Cannot make wire body from input lines."));
    return Owned(BV_BODY_create_sheet_rectangle(centre, frame.up, frame.length, length, width));
}

// An edge for each smooth piece. Lines and arcs become such again, so that the sides of the fill are planes and
// cylinders.
static Owned within(tag_t closed, double tol) {
    const CurveEvaluator course(Owned(pxcutc(closed)).get());
    const OwnedList pieces(course.curves(course.first(), course.last()));
    OwnedList edges;
    for (const BV_ENTITY_t piece : pieces.get()) {
        Owned simple(CurveThrough(CurveEvaluator(piece).equal_points(17), 1e-7));
        const BV_CLASS form = BV_ENTITY_ask_class(simple);
        const bool is_simple = pieces.get().size() > 1 && (form == BV_CLASS::line || form == BV_CLASS::circle);
        // A refitted line or arc is taken only if the outline has several pieces; a lone piece is
        // copied as it is.
        edges.add(is_simple ? simple.release() : BV_ENTITY_copy(piece));
    }
    return Owned(Attempt([&] { return FlatSheet(edges, tol); }));
}

static Owned outline_of(std::span<const SC_loop> loops, const Weld_Fill_s& d, const FillFrame& frame,
                        const Point3& base) {
    const double to_kernel = d.scale.to_kernel;
    // Base comes in kernel units but the curves are in part units, hence the scaling here; the
    // tolerance goes the other way on the next line.
    const ScratchCurve curve = boundary_through(loops, base * d.scale.to_part, frame.up, d.distance_tol, to_kernel);
    Owned face = curve ? within(curve, d.distance_tol * to_kernel) : Owned();
    if (!face) ERROR_raise(Fault::fill_outline_not_closed, ERROR_for_log("Unable to create boundary curve."));
    if (!BV_BODY_check(face, 1, false).empty())
        ERROR_raise(Fault::fill_outline_not_swept, ERROR_for_log("Boundary sweep failed."));
    return face;
}
// Such a place would leave the layer an edge without any width. Beside it the loops part; along a notch they don't.
static bool touches_at_a_point(const CurveEvaluator& a, const CurveEvaluator& b, double tol) {
    const double length = a.length(), step = length / 200;
    const auto apart = [&](double way) {
        // Wraps round the closed loop: on a length of 100, -1 becomes 99.
        return b.closest(a.at(a.parameter_at(std::fmod(way + length, length))).point).distance;
    };
    for (int i = 0; i < 200; ++i) {
        double way = i * step, least = apart(way);
        // A contact is at most half a step from some sample, so a sample more than a whole step
        // away can be passed over.
        if (least > step) continue;
        // Homes in on the nearest place, halving the stride and moving only where the distance
        // shrinks.
        for (double by = step / 2; by > tol / 100; by /= 2)
            for (const double next : {way - by, way + by})
                if (const double d = apart(next); d < least) way = next, least = d;
        // The limit is tiny because a tangent contact opens slowly. With a tolerance of 0.01, a
        // circle of radius 1000 is only 0.000005 from its tangent 0.1 further on, just above the
        // limit of 0.000004. Along a shared stretch the gap stays near zero.
        const auto parts = [&](double by) { return apart(way + by) > tol / 2500; };
        if (least <= tol && parts(-10 * tol) && parts(10 * tol)) return true;
    }
    return false;
}
static Owned outline_of_loops(const Weld_Fill_s& d, const FillFrame& frame, const Point3& base) {
    const std::vector<SC_loop> all = d.boundary->AskLoops().all;
    const std::span<const SC_loop> loops(all);
    // If any loop is open, the loops are pieces of one outline and are joined together instead.
    if (loops.size() < 2 || !std::ranges::all_of(loops, &SC_loop::IsClosed)) return outline_of(loops, d, frame, base);
    const auto holes = Layer::HolesOf(loops, frame.up);
    const auto is_border = [](const auto& hole_of) { return !hole_of; };
    // Two loops side by side give two borders, and so does an island within a hole; both are
    // refused.
    if (std::ranges::count_if(holes, is_border) != 1) ERROR_raise(Fault::several_loops);
    const auto border = static_cast<std::size_t>(std::ranges::find_if(holes, is_border) - holes.begin());
    Owned face = outline_of(loops.subspan(border, 1), d, frame, base);
    for (std::size_t i = 0; i < loops.size(); ++i) {
        if (i == border) continue;
        for (std::size_t k = 0; k < loops.size(); ++k)
            if (k != i && touches_at_a_point(loops[i].AskCourse(), loops[k].AskCourse(), d.distance_tol))
                ERROR_raise(Fault::fill_outline_not_swept,
                            "A cut-out touches the outline, or another cut-out, at a single "
                            "point; let them overlap there, or leave a gap");
        const Owned hole = outline_of(loops.subspan(i, 1), d, frame, base);
        // The hole lies in the plane of the face, so it is given a millimetre of depth on either
        // side to cut right through.
        const Owned drill(BV_BODY_extrude(hole, frame.up, -0.001, 0.001));
        BV_BODY_boolean_2(face, {drill.get()}, {.function = BV_subtract});
    }
    return face;
}

Owned Layer::OutlineOf(const Weld_Fill_s& d, const FillFrame& frame, const Point3& base) {
    const double to_kernel = d.scale.to_kernel;
    const auto on_base = [&](const Point3& in_part) {
        const Point3 p = in_part * to_kernel;
        // Drops the point onto the base plane along the up direction, after scaling it to kernel
        // units.
        return p - frame.up * dot(p - base, frame.up);
    };
    // A strip takes precedence over a boundary, and a boundary over corners.
    if (d.strip) return Rectangle(on_base(d.strip->center), frame, d.strip->length * to_kernel, d.width * to_kernel);
    if (d.boundary) return outline_of_loops(d, frame, base);
    if (!OM::find(d.corner1) || !OM::find(d.corner2)) ERROR_raise(Fault::no_fill_made);
    const Point3 a = on_base(PlaceOfCorner(d.corner1)), b = on_base(PlaceOfCorner(d.corner2));
    // The corners are a diagonal, and abs makes their order irrelevant: 30 along the length and
    // -20 along the width give 30 by 20. If they differ along one axis only, a side is 0 and
    // Rectangle raises.
    return Rectangle(middle(a, b), frame, std::abs(dot(b - a, frame.length)), std::abs(dot(b - a, frame.width)));
}
} // namespace KYR::Weld
