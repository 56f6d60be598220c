// Host curves made of other curves and of points.
#include "host/geometry/make_curve.h"
#include "host/geometry/fit.h"
#include "host/kernel/shape/imprint.h"
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>

// ---- copies -----------------------------------------------------------------------------------------------------

tag_t GEN_BVTPAD_curve_copy(tag_t t) { return new_curve(curve_in_work(t)).ask_tag(); }
// The copy is put to sleep, not the curve that was given.
tag_t GEN_BVTPAD_curve_copy_asleep(tag_t t) {
    const tag_t copy = GEN_BVTPAD_curve_copy(t);
    RM_set_sleep_state(copy, true);
    return copy;
}
tag_t kfp_bv_edge(BV_ENTITY_t e) { return new_curve(occ_curve(e)).ask_tag(); }
BV_ENTITY_t pxcutc(tag_t t) { return occ_new_curve(curve_in_work(t)); }

// ---- in place ---------------------------------------------------------------------------------------------------

void CURVE_reverse(tag_t t) {
    KYR::CURVE& c = ask_curve(t);
    c.set_shape(to_shape(to_geometry(c.shape()).reversed()));
}

void ARC_SPLINE_convert_to_bcurve(tag_t t) {
    KYR::CURVE& c = ask_curve(t);
    // The new shape is complete before set_shape is called, so a failure in the conversion leaves
    // the curve as it was. Trimming comes first, so that the spline covers the used range and not
    // the whole basis curve.
    c.set_shape(to_shape(occ_call("ARC_SPLINE_convert_to_bcurve", [&] {
        const BoundedCurve b = to_geometry(c.shape());
        const Handle(Geom_TrimmedCurve) trimmed = new Geom_TrimmedCurve(b.curve, b.first, b.last);
        return BoundedCurve(GeomConvert::CurveToBSplineCurve(trimmed, Convert_QuasiAngular));
    })));
}

void OPTCRV_transform_curve_tag_ky(const Matrix4& in_part_units, tag_t t) {
    KYR::CURVE& c = ask_curve(t);
    Matrix4 m = in_part_units;
    // These three entries are the translation, the part of the matrix that carries a length.
    // Shapes are held in kernel units: with a factor of 0.001 a move by 5 becomes 0.005, while the
    // rotation stays as it is.
    for (int i : {3, 7, 11}) m.m[i] *= scale_of(t).to_kernel;
    c.set_shape(to_shape(
        occ_call("OPTCRV_transform_curve_tag_ky", [&] { return occ_transformed(to_geometry(c.shape()), m); })));
}

// ---- joining and trimming ---------------------------------------------------------------------------------------

static Joined join(const std::vector<BoundedCurve>& curves, JoinKind kind, double tol) {
    // Curves and tol are both in kernel units here. More than one chain, or none, is reported as a
    // fault and not thrown.
    const auto chains = order_chains(curves, tol);
    if (chains.size() != 1) return {join_not_one_chain, 0};
    BoundedCurve joined;
    try {
        joined = occ_call("GEN_BVTPAD_combine_curves", [&] { return join_curves(curves, chains[0], tol); });
    } catch (const KYR::Error::Exception& failure) { // as with a piece that is shorter than the tolerance
        // A join that fails for this one reason becomes a result code; other failures go on to the
        // caller.
        if (failure.askCode() != join_not_one_chain) throw;
        return {join_not_one_chain, 0};
    }
    // A gap up to tol between start and end counts as closed. With join_open such a gap is a
    // fault, with join_closed a wider one is, and the other kinds skip the test. No new curve
    // exists yet, so a fault leaves nothing behind.
    if ((kind == join_closed || kind == join_open) &&
        (joined.start().Distance(joined.end()) <= tol) != (kind == join_closed))
        return {join_not_as_asked, 0};
    return {0, new_curve(joined).ask_tag()};
}
Joined GEN_BVTPAD_combine_curves(tag_span tags, JoinKind kind, double tol) {
    std::vector<BoundedCurve> curves = each(tags, curve_in_work);
    // The tolerance comes in units of the work part, while curve_in_work gives kernel geometry.
    return join(curves, kind, tol * pxsfac().to_kernel);
}
// The curves come straight from the kernel, so tol is passed on unscaled. The fault code is
// dropped, and 0 is left as the sign of failure.
tag_t DIEDES_UTILS_curve_from_edges(BV_span edges, double tol) { return join(curves_of(edges), join_any, tol).curve; }

tag_t DIE_ADD_trim_curve_to_pts(tag_t t, const Point3& a, const Point3& b, double tol) {
    const CurveEvaluator curve(t);
    const BoundedCurve whole = curve_in_work(t);
    // `stretch` works on kernel geometry and needs the converted tolerance; the evaluator measures
    // in part units and takes tol as given.
    const double metres = tol * scale_of(t).to_kernel;
    const bool closed = curve.closed(tol);
    double from = curve.closest(a).parameter, to = curve.closest(b).parameter;
    const auto near = [&](double at, double end) { return distance(curve.at(at).point, curve.at(end).point) <= tol; };
    if (closed) { // the point at which it closes is its start and its end
        // The closing point may come back as either end of the range, so it is moved to the end
        // that suits its role. On a circle from 0 to 2 pi, with a at the closing point and b a
        // quarter on, the piece runs from 0 to pi / 2. With both points there it is the whole
        // circle.
        if (near(from, whole.first)) from = whole.first;
        if (near(to, whole.last)) to = whole.last;
    }
    // On an open curve with parameters 7 and 2 the piece from 2 to 7 is cut and then turned round,
    // so that it still runs from a to b. On a closed curve the order stays, because there it means
    // a way across the start.
    const bool backwards = !closed && to < from;
    if (backwards) std::swap(from, to);
    const auto piece = occ_call("DIE_ADD_trim_curve_to_pts", [&] { return stretch(whole, from, to, metres); });
    if (!piece) return 0;
    return new_curve(backwards ? piece->reversed() : *piece).ask_tag();
}

tag_list CPROJ_create_curves_face(tag_t t, tag_t face, std::optional<Vector3> direction) {
    using namespace KYR::Shape;
    // An absent direction is passed on as such and means square to the face.
    const auto along = direction ? std::optional(occ_direction(*direction)) : std::nullopt;
    return occ_call("CPROJ_create_curves_face", [&] {
        tag_list curves;
        // A projection may fall into several pieces, and each becomes a curve of its own; the list
        // is empty when nothing lands on the face.
        for (const TopoDS_Edge& e : projected(edges_of(shape_of(t)), faces_of(shape_of(face)), along, 1e-6))
            curves.push_back(new_curve(into_work(e, t)).ask_tag());
        return curves;
    });
}

// ---- through points ---------------------------------------------------------------------------------------------

tag_t BCRVFIT_thru_pts_slopes(std::span<const Point3> points, std::span<const Slope> slopes, bool closed) {
    const double to_kernel = pxsfac().to_kernel;
    std::vector<gp_Pnt> through;
    // Points go to the kernel in its own units; the slopes are handed over unchanged.
    for (const Point3& p : points) through.push_back(occ_point(p * to_kernel));
    const auto curve = occ_call("BCRVFIT_thru_pts_slopes", [&] { return interpolate(through, slopes, closed); });
    return curve ? new_curve(*curve).ask_tag() : 0;
}
tag_t DIE_PUNCH__create_spline(std::span<const Point3> points) { return BCRVFIT_thru_pts_slopes(points, {}); }

BV_ENTITY_t CurveThrough(std::span<const Point3> points, double tol) {
    std::vector<gp_Pnt> through;
    // No scaling here, unlike in BCRVFIT_thru_pts_slopes: the points are in metres already, and
    // the result is a kernel curve without a tag.
    for (const Point3& p : points) through.push_back(occ_point(p));
    return occ_call("CurveThrough", [&] {
        const auto curve = fit_curve(through, tol);
        return curve ? occ_new_curve(*curve) : BV_ENTITY_null;
    });
}
