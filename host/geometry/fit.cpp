// Fitting, joining and trimming of curves.
#include "host/geometry/fit.h"
#include <GeomAPI_Interpolate.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColStd_HArray1OfBoolean.hxx>
#include <TColgp_Array1OfVec.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <algorithm>
#include <gp_Circ.hxx>
#include <gp_Lin.hxx>

BoundedCurve line_between(const gp_Pnt& a, const gp_Pnt& b) {
    return {new Geom_Line(a, gp_Dir(gp_Vec(a, b))), 0, a.Distance(b)};
}

std::optional<BoundedCurve> fit_curve(std::span<const gp_Pnt> points, double tol) {
    if (points.size() < 2) return {};
    if (const auto plain = plain_curve_through(points, tol)) return plain;
    const bool closed = points.front().Distance(points.back()) <= tol;
    return interpolate(closed ? points.first(points.size() - 1) : points, {}, closed);
}

// At the first point of a ring: as if the curve had been coming round for ever. Left alone, it would be flat there.
static gp_Vec closing_slope(const std::vector<gp_Pnt>& ring) {
    constexpr int far = 12; // what lies farther off has no influence
    const int n = static_cast<int>(ring.size());
    std::vector<gp_Pnt> round;
    for (int i = -far; i <= far; ++i) round.push_back(ring[((i % n) + n) % n]);
    double way = 0;
    for (int i = 0; i < far; ++i) way += round[i].Distance(round[i + 1]);
    return interpolate(round, {}, false)->curve->DN(way, 1);
}

std::optional<BoundedCurve> interpolate(std::span<const gp_Pnt> given, std::span<const Slope> slopes, bool closed) {
    std::vector<gp_Pnt> points;
    std::vector<int> place; // of the given points among those that are kept
    for (const gp_Pnt& p : given) {
        if (points.empty() || points.back().Distance(p) > 1e-8) points.push_back(p);
        place.push_back(static_cast<int>(points.size()));
    }
    if (closed && points.size() > 2 && points.front().Distance(points.back()) <= 1e-8) points.pop_back();
    const int n = static_cast<int>(points.size());
    if (n < 2) return {};
    if (n == 2 && slopes.empty()) return line_between(points[0], points[1]);
    const Handle(TColgp_HArray1OfPnt) through = new TColgp_HArray1OfPnt(1, n);
    for (int i = 0; i < n; ++i) through->SetValue(i + 1, points[i]);
    GeomAPI_Interpolate make(through, closed && n > 2, 1e-9);
    TColgp_Array1OfVec tangents(1, n);
    const Handle(TColStd_HArray1OfBoolean) given_there = new TColStd_HArray1OfBoolean(1, n, false);
    const auto give = [&](int i, const gp_Vec& slope) {
        tangents(i) = slope;
        given_there->SetValue(i, true);
    };
    if (closed && n > 2)
        if (const gp_Vec slope = closing_slope(points); slope.Magnitude() > 1e-6) give(1, slope); // else it turns round
    for (const Slope& s : slopes) // of unit length, since the parameter is that of the chords
        give(std::min(place[s.point], n), occ_vector(s.direction).Normalized());
    if (given_there->Value(1) || !slopes.empty()) make.Load(tangents, given_there, false);
    make.Perform();
    if (!make.IsDone()) return {};
    return BoundedCurve(make.Curve());
}

// ---- joining ----------------------------------------------------------------------------------------------------

// All members on one line or circle: that one, from the first start to the last end.
static std::optional<BoundedCurve> common_form(const std::vector<BoundedCurve>& chain) {
    const BoundedCurve& first = chain.front();
    const gp_Pnt from = first.start(), to = chain.back().end();
    constexpr double tol = 1e-8;
    if (const auto line = Handle(Geom_Line)::DownCast(first.curve)) {
        for (const BoundedCurve& c : chain) {
            const auto other = Handle(Geom_Line)::DownCast(c.curve);
            if (other.IsNull() || other->Lin().Direction().Dot(line->Lin().Direction()) <= 0 ||
                line->Lin().Distance(c.start()) > tol || line->Lin().Distance(c.end()) > tol)
                return {};
        }
        return line_between(from, to);
    }
    if (const auto circle = Handle(Geom_Circle)::DownCast(first.curve)) {
        double angle = 0;
        for (const BoundedCurve& c : chain) {
            const auto other = Handle(Geom_Circle)::DownCast(c.curve);
            if (other.IsNull() || std::abs(other->Radius() - circle->Radius()) > tol ||
                other->Circ().Location().Distance(circle->Circ().Location()) > tol ||
                other->Circ().Axis().Direction().Angle(circle->Circ().Axis().Direction()) > 1e-9)
                return {};
            angle += c.last - c.first;
        }
        if (angle <= 2 * M_PI + 1e-9) return BoundedCurve{circle, first.first, first.first + std::min(angle, 2 * M_PI)};
    }
    return {};
}

BoundedCurve join_curves(const std::vector<BoundedCurve>& curves, const ChainOrder& order, double tol) {
    const std::vector<BoundedCurve> chain = in_order(curves, order);
    if (chain.size() == 1) return chain[0];
    if (const auto one = common_form(chain)) return *one;
    // Multiplicities stay as they come: the tool would round corners off within the tolerance. Joints that are smooth
    // anyway lose their knots afterwards.
    // Of a piece that is shorter than the tolerance it takes either end: the gaps tell which.
    GeomConvert_CompCurveToBSplineCurve joined(Convert_QuasiAngular);
    for (std::size_t i = 0; i < chain.size(); ++i) {
        const BoundedCurve& c = chain[i];
        const double gap = i ? chain[i - 1].end().Distance(c.start()) : 0;
        if (gap > tol || !joined.Add(new Geom_TrimmedCurve(c.curve, c.first, c.last), gap + 1e-7, true, true, 25))
            ERROR_raise(join_not_one_chain);
    }
    const Handle(Geom_BSplineCurve) spline = joined.BSplineCurve();
    for (int i = spline->NbKnots() - 1; i > 1; --i)
        if (spline->Multiplicity(i) >= spline->Degree()) spline->RemoveKnot(i, spline->Degree() - 1, 1e-9);
    return BoundedCurve(spline);
}

// ---- trimming ---------------------------------------------------------------------------------------------------

std::optional<BoundedCurve> stretch(const BoundedCurve& c, double from, double to, double tol) {
    const auto empty = [&](double a, double b) {
        return b <= a || (c.curve->Value(a).Distance(c.curve->Value(b)) <= tol &&
                          c.curve->Value((a + b) / 2).Distance(c.curve->Value(a)) <= tol);
    };
    if (to > from) return empty(from, to) ? std::nullopt : std::optional(BoundedCurve{c.curve, from, to});
    if (c.start().Distance(c.end()) > tol) return {};
    if (c.curve->IsPeriodic() && std::abs(c.last - c.first - c.curve->Period()) < 1e-9)
        return BoundedCurve{c.curve, from, to + c.curve->Period()};
    const BoundedCurve tail{c.curve, from, c.last}, head{c.curve, c.first, to};
    if (empty(tail.first, tail.last)) return empty(head.first, head.last) ? std::nullopt : std::optional(head);
    if (empty(head.first, head.last)) return tail;
    return join_curves({tail, head}, {{0, false}, {1, false}}, tol);
}
