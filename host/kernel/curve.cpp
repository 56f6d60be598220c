// Curves, and edges seen as curves.
#include "host/kernel/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/shape/imprint.h"
#include "host/kernel/table.h"
#include <BRep_Tool.hxx>
#include <BndLib_Add3dCurve.hxx>
#include <Bnd_Box.hxx>
#include <Extrema_ExtPC.hxx>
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

namespace {
struct Piece {
    explicit Piece(BV_ENTITY_t e) : curve(occ_curve(e, range)) {}
    Piece(BV_ENTITY_t e, BV_interval i) : range(i), curve(occ_curve(e, whole)) {}
    GeomAdaptor_Curve adaptor() const { return {curve, range.low, range.high}; }
    BV_interval range{}, whole{};
    Handle(Geom_Curve) curve;
};

Vector3 unit(const gp_Vec& v) {
    const double l = v.Magnitude();
    return l > gp::Resolution() ? occ_vector(v / l) : Vector3{};
}

double nearest_parameter(const Piece& piece, const gp_Pnt& p) {
    double best = piece.range.low, distance = p.SquareDistance(piece.curve->Value(best));
    const auto try_at = [&](double t, double square_distance) {
        if (square_distance < distance) {
            distance = square_distance;
            best = t;
        }
    };
    try_at(piece.range.high, p.SquareDistance(piece.curve->Value(piece.range.high)));
    const GeomAdaptor_Curve adaptor = piece.adaptor();
    Extrema_ExtPC extrema(p, adaptor);
    if (extrema.IsDone())
        for (int i = 1; i <= extrema.NbExt(); ++i) try_at(extrema.Point(i).Parameter(), extrema.SquareDistance(i));
    return best;
}
} // namespace

// ---- making -----------------------------------------------------------------------------------------------------

BV_ENTITY_t BV_LINE_create(const Point3& p, const Vector3& direction) {
    return occ_new_curve(new Geom_Line(occ_point(p), occ_direction(direction)),
                         {-Precision::Infinite(), Precision::Infinite()});
}
BV_ENTITY_t BV_CIRCLE_create(const Point3& centre, const Vector3& axis, const Vector3& ref, double radius) {
    if (!(radius > BV_SESSION_ask_precision()))
        occ_raise("BV_CIRCLE_create", BV_ERROR_bad_argument, "the radius is too small");
    return occ_call("BV_CIRCLE_create", [&] {
        const Handle(Geom_Curve) c =
            new Geom_Circle({occ_point(centre), occ_direction(axis), occ_direction(ref)}, radius);
        return occ_new_curve(c, {c->FirstParameter(), c->LastParameter()});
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
    multiplicities.Init(2);
    return occ_new_curve(new Geom_BSplineCurve(poles, knots, multiplicities, 1), {0, 1});
}
BV_ENTITY_t BV_CURVE_trim(BV_ENTITY_t curve, BV_interval i) {
    if (!(i.high - i.low > 0)) occ_raise("BV_CURVE_trim", BV_ERROR_bad_argument, "the interval is empty", curve);
    return occ_new_curve(Piece(curve, i).curve, i);
}
BV_ENTITY_t BV_CURVE_make_bcurve(BV_ENTITY_t curve, BV_interval i, double tol) {
    return occ_call(
        "BV_CURVE_make_bcurve",
        [&] {
            const Handle(Geom_TrimmedCurve) trimmed = new Geom_TrimmedCurve(Piece(curve, i).curve, i.low, i.high);
            Handle(Geom_BSplineCurve) out;
            if (trimmed->BasisCurve()->IsKind(STANDARD_TYPE(Geom_OffsetCurve)))
                out = GeomConvert_ApproxCurve(trimmed, tol, GeomAbs_C1, 100, 9).Curve();
            else
                out = GeomConvert::CurveToBSplineCurve(trimmed);
            return occ_new_curve(out, {out->FirstParameter(), out->LastParameter()});
        },
        curve);
}
BV_ENTITY_t BV_CURVE_make_curve_reversed(BV_ENTITY_t curve) {
    const Piece p(curve);
    return occ_new_curve(p.curve->Reversed(),
                         {p.curve->ReversedParameter(p.range.high), p.curve->ReversedParameter(p.range.low)});
}
BV_list BV_FACE_intersect_face(BV_ENTITY_t a, BV_ENTITY_t b) {
    return occ_call(
        "BV_FACE_intersect_face",
        [&] {
            BV_list out;
            for (const TopoDS_Edge& e : KYR::Shape::section(occ_face(a), occ_face(b), 0))
                out.push_back(occ_new_curve(e));
            return out;
        },
        a);
}

// ---- asking -----------------------------------------------------------------------------------------------------

BV_interval BV_CURVE_ask_interval(BV_ENTITY_t curve) { return Piece(curve).range; }
BV_curve_param BV_CURVE_ask_param(BV_ENTITY_t curve) {
    const Piece p(curve);
    const bool whole =
        p.curve->IsPeriodic() && p.range.high - p.range.low > p.curve->Period() - Precision::PConfusion();
    return {p.range, whole ? BV_PARAM::periodic : BV_PARAM::open};
}
std::vector<Vector3> BV_CURVE_eval(BV_ENTITY_t curve, double t, int derivatives) {
    return occ_call(
        "BV_CURVE_eval",
        [&] {
            const Piece p(curve);
            std::vector<Vector3> out{occ_vector(p.curve->Value(t).XYZ())};
            for (int d = 1; d <= derivatives; ++d) out.push_back(occ_vector(p.curve->DN(t, d)));
            return out;
        },
        curve);
}
BV_point_on BV_CURVE_eval_with_tangent(BV_ENTITY_t curve, double t) {
    gp_Pnt p;
    gp_Vec d;
    Piece(curve).curve->D1(t, p, d);
    return {occ_point(p), unit(d), {}, t, 0};
}
double BV_CURVE_find_length(BV_ENTITY_t curve, BV_interval i) {
    return occ_call(
        "BV_CURVE_find_length",
        [&] { return GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(Piece(curve, i).curve), i.low, i.high, 1e-9); },
        curve);
}
Box3 BV_CURVE_find_box(BV_ENTITY_t curve) {
    return occ_call(
        "BV_CURVE_find_box",
        [&] {
            Bnd_Box box;
            BndLib_Add3dCurve::AddOptimal(Piece(curve).adaptor(), 0, box);
            return occ_box(box);
        },
        curve);
}
BV_vectors BV_CURVE_output_vectors(BV_ENTITY_t curve, BV_interval i, double chord_tol, double max_step) {
    return occ_call(
        "BV_CURVE_output_vectors",
        [&] {
            const GeomAdaptor_Curve c = Piece(curve, i).adaptor();
            // The angle hardly matters for the chord, but keeps a small circle from becoming a triangle.
            GCPnts_TangentialDeflection points(c, 0.5, chord_tol, 2, 1e-9);
            BV_vectors out;
            const auto add = [&](double t) {
                out.points.push_back(occ_point(c.Value(t)));
                out.parameters.push_back(t);
            };
            add(i.low);
            for (int n = 2; n <= points.NbPoints(); ++n) {
                const double from = out.parameters.back(), to = points.Parameter(n);
                const double step = distance(out.points.back(), occ_point(points.Value(n)));
                const int pieces = max_step > 0 ? std::max(1, static_cast<int>(std::ceil(step / max_step - 1e-9))) : 1;
                for (int k = 1; k <= pieces; ++k) add(from + (to - from) * k / pieces);
            }
            return out;
        },
        curve);
}
bool BV_GEOM_is_coincident(BV_ENTITY_t curve, BV_ENTITY_t on, double tol) {
    const BV_interval i = BV_CURVE_ask_interval(curve);
    constexpr int samples = 20;
    for (int k = 0; k <= samples; ++k) {
        const BV_point_on p = BV_CURVE_eval_with_tangent(curve, i.low + (i.high - i.low) * k / samples);
        if (!BV_range(on, p.point, {tol})) return false;
    }
    return true;
}
BV_line BV_LINE_ask(BV_ENTITY_t line) {
    const auto l = Handle(Geom_Line)::DownCast(Piece(line).curve);
    if (l.IsNull()) occ_raise("BV_LINE_ask", BV_ERROR_wrong_class, {}, line);
    return {occ_point(l->Lin().Location()), occ_vector(l->Lin().Direction())};
}

// ---- edges and vertices -----------------------------------------------------------------------------------------

BV_ENTITY_t BVP_EDGE_ask_curve(BV_ENTITY_t edge) {
    find_of_class("BVP_EDGE_ask_curve", edge, BV_CLASS::edge);
    const Piece p(edge);
    return occ_new_curve(p.curve, p.range);
}
BV_ENTITY_t BV_EDGE_curve_on_face(BV_ENTITY_t edge, BV_ENTITY_t face) {
    const Found e = find_of_class("BV_EDGE_curve_on_face", edge, BV_CLASS::edge);
    const int place = find_of_class("BV_EDGE_curve_on_face", face, BV_CLASS::face).place;
    for (const Pieces::Use& u : e.pieces().uses_of(e.place))
        if (u.face == place) return u.forward ? BVP_EDGE_ask_curve(edge) : BV_CURVE_make_curve_reversed(edge);
    occ_raise("BV_EDGE_curve_on_face", BV_ERROR_bad_argument, "the face does not have this edge", edge);
}
double BVP_EDGE_GetLength(BV_ENTITY_t edge) { return BV_CURVE_find_length(edge, BV_CURVE_ask_interval(edge)); }
Point3 BVP_EDGE_get_mid_point(BV_ENTITY_t edge) {
    const Piece p(edge);
    return occ_point(p.curve->Value(p.range.middle()));
}
Vector3 BVP_EDGE_EvalTangentAtPoint(BV_ENTITY_t edge, const Point3& p) {
    return occ_call(
        "BVP_EDGE_EvalTangentAtPoint",
        [&] { return BV_CURVE_eval_with_tangent(edge, nearest_parameter(Piece(edge), occ_point(p))).tangent; }, edge);
}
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
double BV_EDGE_ask_precision(BV_ENTITY_t edge) { return BRep_Tool::Tolerance(occ_edge(edge)); }
double BV_VERTEX_ask_precision(BV_ENTITY_t vertex) {
    return BRep_Tool::Tolerance(
        TopoDS::Vertex(find_of_class("BV_VERTEX_ask_precision", vertex, BV_CLASS::vertex).shape()));
}
