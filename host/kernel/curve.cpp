// Curves, and edges seen as curves.
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/shape/imprint.h"
#include "host/kernel/table.h"
#include "host/math/unit.h"
#include <BRep_Tool.hxx>
#include <BndLib_Add3dCurve.hxx>
#include <Bnd_Box.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <gp_Ax2.hxx>

using namespace KYR::Kernel;

// Makes, measures and samples curves, and answers the same questions for edges. A curve is a
// geometry of Open CASCADE with the bounds of the stretch in use; makers wrap it into a new
// entity, and the other functions fetch it back with occ_curve, which takes edges as well. So
// whatever works on a curve can be given an edge, and functions meant for edges or vertices alone
// check the class first. Many calls use the geometry without its bounds, so a parameter or
// interval from the caller counts as given.
static GeomAdaptor_Curve adaptor(const BoundedCurve& c) { return {c.curve, c.first, c.last}; }
// The interval replaces the curve's own bounds and is not compared with them, so it can also
// lengthen a curve.
static BoundedCurve stretch(BV_ENTITY_t curve, BV_interval i) { return {occ_curve(curve).curve, i.low, i.high}; }

// ---- making -----------------------------------------------------------------------------------------------------

BV_ENTITY_t BV_LINE_create(const Point3& p, const Vector3& direction) {
    return occ_new_curve(BoundedCurve(new Geom_Line(occ_point(p), occ_direction(direction))));
}
BV_ENTITY_t BV_CIRCLE_create(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius) {
    // Written with a negation so that a radius that is not a number is refused too.
    if (!(radius > BV_SESSION_ask_precision()))
        occ_raise("BV_CIRCLE_create", BV_ERROR_bad_argument, "the radius is too small");
    return occ_call("BV_CIRCLE_create", [&] {
        const gp_Ax2 frame(occ_point(centre), occ_direction(axis), occ_direction(ref));
        return occ_new_curve(BoundedCurve(new Geom_Circle(frame, radius)));
    });
}
BV_ENTITY_t BVP_BCURVE_create_line_segment(const Point3& from, const Point3& to) {
    if (distance(from, to) < BV_SESSION_ask_precision())
        occ_raise("BVP_BCURVE_create_line_segment", BV_ERROR_bad_argument, "both ends are one point");
    TColgp_Array1OfPnt poles(1, 2);
    TColStd_Array1OfReal knots(1, 2);
    TColStd_Array1OfInteger multiplicities(1, 2);
    poles(1) = occ_point(from);
    poles(2) = occ_point(to);
    knots(1) = 0;
    knots(2) = 1;
    // A spline of degree 1 needs each end knot twice to begin and end at its poles: 2 poles +
    // degree 1 + 1 = 4 knots, counted with multiplicity. Parameter 0 is then `from`, 1 is `to`,
    // and 0.5 lies halfway.
    multiplicities.Init(2);
    return occ_new_curve(BoundedCurve(new Geom_BSplineCurve(poles, knots, multiplicities, 1)));
}
BV_ENTITY_t BV_CURVE_trim(BV_ENTITY_t curve, BV_interval i) {
    // Refuses reversed intervals and bounds that are not numbers, too.
    if (!(i.high - i.low > 0)) occ_raise("BV_CURVE_trim", BV_ERROR_bad_argument, "the interval is empty", curve);
    return occ_new_curve(stretch(curve, i));
}
BV_ENTITY_t BV_CURVE_make_bcurve(BV_ENTITY_t curve, BV_interval i, double tol) {
    return occ_call("BV_CURVE_make_bcurve", curve, [&] {
        const Handle(Geom_TrimmedCurve) trimmed = new Geom_TrimmedCurve(occ_curve(curve).curve, i.low, i.high);
        Handle(Geom_BSplineCurve) out;
        // An offset curve has in general no exact form as a spline, so it is approximated within
        // tol, by at most 100 spans of degree 9 or less. The other kinds are converted without use
        // of tol.
        if (trimmed->BasisCurve()->IsKind(STANDARD_TYPE(Geom_OffsetCurve)))
            out = GeomConvert_ApproxCurve(trimmed, tol, GeomAbs_C1, 100, 9).Curve();
        else
            out = GeomConvert::CurveToBSplineCurve(trimmed);
        return occ_new_curve(BoundedCurve(out));
    });
}
BV_ENTITY_t BV_CURVE_make_curve_reversed(BV_ENTITY_t curve) { return occ_new_curve(occ_curve(curve).reversed()); }
BV_list BV_FACE_intersect_face(BV_ENTITY_t a, BV_ENTITY_t b) {
    return occ_call("BV_FACE_intersect_face", a,
                    [&] { return each(KYR::Shape::section(occ_face(a), occ_face(b), 0), occ_new_curve); });
}

// ---- asking -----------------------------------------------------------------------------------------------------

BV_interval BV_CURVE_ask_interval(BV_ENTITY_t curve) {
    const BoundedCurve c = occ_curve(curve);
    return {c.first, c.last};
}
BV_curve_param BV_CURVE_ask_param(BV_ENTITY_t curve) {
    const BoundedCurve c = occ_curve(curve);
    // A full circle from 0 to 6.283 is periodic, half of it from 0 to 3.142 is open, though both
    // lie on the same periodic geometry. The small allowance keeps rounding in the bounds from
    // making a full turn look open.
    const bool whole = c.curve->IsPeriodic() && c.last - c.first > c.curve->Period() - Precision::PConfusion();
    return {{c.first, c.last}, whole ? BV_PARAM::periodic : BV_PARAM::open};
}
std::vector<Vector3> BV_CURVE_eval(BV_ENTITY_t curve, double t, int derivatives) {
    return occ_call("BV_CURVE_eval", curve, [&] {
        const Handle(Geom_Curve) c = occ_curve(curve).curve;
        // Place 0 holds the point, place d the derivative of order d; with 0 derivatives only the
        // point comes back.
        std::vector<Vector3> out{occ_vector(c->Value(t).XYZ())};
        for (int d = 1; d <= derivatives; ++d) out.push_back(occ_vector(c->DN(t, d)));
        return out;
    });
}
BV_point_on BV_CURVE_eval_with_tangent(BV_ENTITY_t curve, double t) {
    gp_Pnt p;
    gp_Vec d;
    occ_curve(curve).curve->D1(t, p, d);
    return {occ_point(p), unit(occ_vector(d), gp::Resolution()), {}, t, 0};
}
double BV_CURVE_find_length(BV_ENTITY_t curve, BV_interval i) {
    return occ_call("BV_CURVE_find_length", curve, [&] {
        // Measured on the unbounded geometry, so the interval may reach beyond the curve's own
        // bounds.
        return GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(occ_curve(curve).curve), i.low, i.high, 1e-9);
    });
}
Box3 BV_CURVE_find_box(BV_ENTITY_t curve) {
    return occ_call("BV_CURVE_find_box", curve, [&] {
        Bnd_Box box;
        BndLib_Add3dCurve::AddOptimal(adaptor(occ_curve(curve)), 0, box);
        return occ_box(box);
    });
}
BV_vectors BV_CURVE_output_vectors(BV_ENTITY_t curve, BV_interval i, double chord_tol, double max_step) {
    return occ_call("BV_CURVE_output_vectors", curve, [&] {
        const GeomAdaptor_Curve c = adaptor(stretch(curve, i));
        // The angle hardly matters for the chord, but keeps a small circle from becoming a triangle.
        GCPnts_TangentialDeflection points(c, 0.5, chord_tol, 2, 1e-9);
        BV_vectors out;
        const auto add = [&](double t) {
            out.points.push_back(occ_point(c.Value(t)));
            out.parameters.push_back(t);
        };
        // The loop starts at the second point because this is the first; it also needs a last
        // point to measure from.
        add(i.low);
        for (int n = 2; n <= points.NbPoints(); ++n) {
            // Fixed before the inner loop, because each add changes what back() returns.
            const double from = out.parameters.back(), to = points.Parameter(n);
            const double step = distance(out.points.back(), occ_point(points.Value(n)));
            // A chord of 10 with a max_step of 4 gives 2.5, so 3 pieces. The 1e-9 keeps a chord of
            // 8 that rounding made a trifle longer at 2 pieces instead of 3. At least 1 remains
            // even for a chord of length zero, or the point would be lost. A max_step of 0 or less
            // means no limit.
            const int pieces = max_step > 0 ? std::max(1, static_cast<int>(std::ceil(step / max_step - 1e-9))) : 1;
            // Even in parameter, not in length; the points stay on the curve rather than on the
            // chord.
            for (int k = 1; k <= pieces; ++k) add(from + (to - from) * k / pieces);
        }
        return out;
    });
}
// Asks one way only: a short piece lying along a longer curve coincides with it, but not the other
// way round.
bool BV_GEOM_is_coincident(BV_ENTITY_t curve, BV_ENTITY_t on, double tol) {
    const BV_interval i = BV_CURVE_ask_interval(curve);
    constexpr int samples = 20;
    for (int k = 0; k <= samples; ++k) {
        // 21 places with both ends: k = 0 gives i.low, k = 20 gives i.high.
        const BV_point_on p = BV_CURVE_eval_with_tangent(curve, i.low + (i.high - i.low) * k / samples);
        if (!BV_range(on, p.point, {tol})) return false;
    }
    return true;
}
BV_line BV_LINE_ask(BV_ENTITY_t line) {
    const auto l = Handle(Geom_Line)::DownCast(occ_curve(line).curve);
    // DownCast gives null for any geometry but a line.
    if (l.IsNull()) occ_raise("BV_LINE_ask", BV_ERROR_wrong_class, {}, line);
    return {occ_point(l->Lin().Location()), occ_vector(l->Lin().Direction())};
}

// ---- edges and vertices -----------------------------------------------------------------------------------------

BV_ENTITY_t BVP_EDGE_ask_curve(BV_ENTITY_t edge) {
    // occ_curve would take a plain curve as well, so the class has to be checked here.
    find_of_class("BVP_EDGE_ask_curve", edge, BV_CLASS::edge);
    return occ_new_curve(occ_curve(edge));
}
// Whether the face uses the edge forward. Faces are compared by their place alone, which means
// something only within one body, so edge and face must belong to the same one. If the face has
// the edge twice, as at the seam of a cylinder, the first use decides.
bool BV_EDGE_runs_round(BV_ENTITY_t edge, BV_ENTITY_t face) {
    const Found e = find_of_class("BV_EDGE_runs_round", edge, BV_CLASS::edge);
    const int place = find_of_class("BV_EDGE_runs_round", face, BV_CLASS::face).place;
    for (const Pieces::Use& u : e.pieces().uses_of(e.place))
        if (u.face == place) return u.forward;
    occ_raise("BV_EDGE_runs_round", BV_ERROR_bad_argument, "the face does not have this edge", edge);
}
BV_ENTITY_t BV_EDGE_curve_on_face(BV_ENTITY_t edge, BV_ENTITY_t face) {
    // Either way a new curve, running in the direction in which the face uses the edge.
    return BV_EDGE_runs_round(edge, face) ? BVP_EDGE_ask_curve(edge) : BV_CURVE_make_curve_reversed(edge);
}
double BVP_EDGE_GetLength(BV_ENTITY_t edge) {
    return occ_call("BVP_EDGE_GetLength", edge, [&] {
        const Found f = find_of_class("BVP_EDGE_GetLength", edge, BV_CLASS::edge);
        return f.pieces().length_of(f.place);
    });
}
Point3 BVP_EDGE_get_mid_point(BV_ENTITY_t edge) { return occ_point(occ_curve(edge).at(0.5)); }
// The point need not lie on the edge: BV_range finds the place on it, and the tangent is taken
// there. It follows the edge's own direction, not that of a face.
Vector3 BVP_EDGE_EvalTangentAtPoint(BV_ENTITY_t edge, const Point3& p) {
    return BV_CURVE_eval_with_tangent(edge, BV_range(edge, p).a.t).tangent;
}
// Taken at the middle parameter, without the search that a point would need.
Vector3 BVP_EDGE_EvaluateTangentAtMidpoint(BV_ENTITY_t edge) {
    return BV_CURVE_eval_with_tangent(edge, BVP_CURVE_ask_middle_parameter(edge)).tangent;
}
Vector3 BVP_EDGE_getMidEdgeNormal(BV_ENTITY_t edge, BV_ENTITY_t face) {
    return BVP_FACE_evaluate_normal(face, BVP_EDGE_get_mid_point(edge));
}
Point3 BVP_VERTEX_ask_coords(BV_ENTITY_t vertex) {
    return occ_point(
        BRep_Tool::Pnt(TopoDS::Vertex(find_of_class("BVP_VERTEX_ask_coords", vertex, BV_CLASS::vertex).shape())));
}
// The tolerance stored with this edge, not the precision of the session.
double BV_EDGE_ask_precision(BV_ENTITY_t edge) { return BRep_Tool::Tolerance(occ_edge(edge)); }
double BV_VERTEX_ask_precision(BV_ENTITY_t vertex) {
    return BRep_Tool::Tolerance(
        TopoDS::Vertex(find_of_class("BV_VERTEX_ask_precision", vertex, BV_CLASS::vertex).shape()));
}
