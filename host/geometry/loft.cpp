// Sheets through section curves: poles of the same place in all sections are joined by smooth rows.
#include "host/geometry/loft.h"
#include "host/geometry/shapes.h"
#include "host/geometry/strips.h"
#include "host/kernel/shape/sweep.h"
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib_FindSurface.hxx>
#include <GeomConvert.hxx>
#include <GeomFill_Profiler.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Plane.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColStd_Array2OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <algorithm>
#include <array>
#include <gp_Pln.hxx>
#include <math_Gauss.hxx>

namespace {
using Pole = std::array<double, 4>; // weight * point, and the weight: in this form rational curves interpolate
// The weight is added and scaled together with the coordinates; the real point comes back on
// dividing by the fourth number. The point (2, 0, 0) of weight 0.5 is held as (1, 0, 0, 0.5).
Pole operator+(const Pole& a, const Pole& b) { return {a[0] + b[0], a[1] + b[1], a[2] + b[2], a[3] + b[3]}; }
Pole operator*(const Pole& a, double s) { return {a[0] * s, a[1] * s, a[2] * s, a[3] * s}; }
Pole operator-(const Pole& a, const Pole& b) { return a + b * -1; }
using Row = std::vector<Pole>; // one pole through all sections

// rows[j][i] is pole j of section i. Degree, knots and multiplicities describe the direction along
// a section and hold for all of them, which is why in_one_form has to bring the curves to one
// build first.
struct Sections { // all in one form
    std::vector<Row> rows;
    int degree;
    std::vector<double> knots;
    std::vector<int> multiplicities;
};

// Arcs get as many spans as the widest needs, so that all have the same poles.
Convert_ParameterisationType arc_form(const std::vector<BoundedCurve>& curves) {
    double widest = 0;
    for (const BoundedCurve& c : curves)
        if (c.curve->IsKind(STANDARD_TYPE(Geom_Circle))) widest = std::max(widest, c.last - c.first);
    // The parameter of a circle is its angle, so the limits are 120 and 240 degrees. With arcs of
    // 90 and 200 degrees the widest asks for two spans, and the arc of 90 gets two as well; a full
    // circle asks for three.
    constexpr double third = 2 * M_PI / 3;
    return widest <= third       ? Convert_TgtThetaOver2_1
           : widest <= 2 * third ? Convert_TgtThetaOver2_2
                                 : Convert_TgtThetaOver2_3;
}
Sections in_one_form(BV_span entities) {
    const std::vector<BoundedCurve> curves = curves_of(entities);
    const auto form = arc_form(curves);
    GeomFill_Profiler profiler;
    // Each curve is cut to its own range before it becomes a spline. The profiler then raises all
    // of them to one degree and one set of knots.
    for (const BoundedCurve& c : curves)
        profiler.AddCurve(GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(c.curve, c.first, c.last), form));
    profiler.Perform(1e-9);

    Sections s;
    s.degree = profiler.Degree();
    TColStd_Array1OfReal knots(1, profiler.NbKnots());
    TColStd_Array1OfInteger multiplicities(1, profiler.NbKnots());
    profiler.KnotsAndMults(knots, multiplicities);
    s.knots.assign(knots.begin(), knots.end());
    s.multiplicities.assign(multiplicities.begin(), multiplicities.end());
    // The number of poles is known after Perform and not before. The loop below reads poles
    // section by section but files them by row, so each row grows by one pole per section.
    s.rows.resize(profiler.NbPoles());
    TColgp_Array1OfPnt poles(1, profiler.NbPoles());
    TColStd_Array1OfReal weights(1, profiler.NbPoles());
    for (int i = 1; i <= static_cast<int>(curves.size()); ++i) {
        profiler.Poles(i, poles);
        profiler.Weights(i, weights);
        for (int j = 1; j <= profiler.NbPoles(); ++j) {
            // One factor on all weights of a section leaves its shape alone: 2, 1, 2 becomes 1,
            // 0.5, 1. The first row thereby has weight 1 in all sections, which LoftSheets needs
            // for borders that agree.
            const double w = weights(j) / weights(1); // so that the border does not depend on how wide the arcs are
            s.rows[j - 1].push_back({w * poles(j).X(), w * poles(j).Y(), w * poles(j).Z(), w});
        }
    }
    return s;
}

// The way of the weld: the mean distance between neighbouring sections, summed up.
std::vector<double> stations(const std::vector<Row>& rows) {
    std::vector<double> t{0};
    for (std::size_t i = 1; i < rows[0].size(); ++i) {
        double sum = 0;
        for (const Row& r : rows) {
            // Distances are taken between real points, so the weights are divided out first.
            const Pole a = r[i - 1] * (1 / r[i - 1][3]), b = r[i] * (1 / r[i][3]);
            sum += std::hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
        }
        // The least step of 1e-9 keeps the stations rising even where two sections coincide; the
        // slopes divide by these gaps. Rows that move by 1, 2 and 3 give a step of 2.
        t.push_back(t.back() + std::max(sum / static_cast<double>(rows.size()), 1e-9));
    }
    return t;
}

// Slope at x of the polynomial through a few stations.
Pole slope(std::span<const double> t, std::span<const Pole> p, std::size_t x) {
    // Each pole gets the derivative at t[x] of its Lagrange polynomial as weight. For stations 0,
    // 1, 2 and x = 0 the weights are -1.5, 2 and -0.5. They sum to zero, so a row that stands
    // still has no slope. With two stations the result is the slope of the chord.
    Pole sum{};
    for (std::size_t i = 0; i < t.size(); ++i) {
        double weight = i == x ? 0 : 1 / (t[i] - t[x]);
        for (std::size_t k = 0; k < t.size(); ++k) {
            if (k == i) continue;
            if (i == x)
                weight += 1 / (t[x] - t[k]);
            else if (k != x)
                weight *= (t[x] - t[k]) / (t[i] - t[k]);
        }
        sum = sum + p[i] * weight;
    }
    return sum;
}
// Without slopes at the ends a ring would be ten times farther off. They come from five neighbours, on a closed sheet
// from both sides of the place where it closes.
std::pair<Pole, Pole> end_slopes(const std::vector<double>& t, const Row& p, bool closed) {
    const std::size_t n = t.size(), m = std::min<std::size_t>(n, 5);
    // On a closed sheet the last section repeats the first, so the two before it are moved back by
    // one round. Stations 0 to 4 give the neighbours -2, -1, 0, 1, 2. Both ends receive the same
    // slope, and the sheet closes without a crease. With fewer than five stations the ends are
    // treated as on an open sheet.
    if (closed && n > 4) {
        const double round = t[n - 1];
        const double near_t[] = {t[n - 3] - round, t[n - 2] - round, 0, t[1], t[2]};
        const Pole near_p[] = {p[n - 3], p[n - 2], p[0], p[1], p[2]};
        const Pole s = slope(near_t, near_p, 2);
        return {s, s};
    }
    // Up to five stations from either end, fewer when there are not so many; the slope is asked at
    // the first and at the last of them.
    return {slope({t.data(), m}, {p.data(), m}, 0), slope({t.data() + n - m, m}, {p.data() + n - m, m}, m - 1)};
}
// Slopes at all stations that make the row bend evenly across them.
std::vector<Pole> slopes(const std::vector<double>& t, const Row& p, bool closed) {
    const std::size_t n = t.size();
    std::vector<Pole> m(n);
    std::tie(m[0], m[n - 1]) = end_slopes(t, p, closed);
    // factor[0] stays 0, so the known slope at the start enters the first equation as a plain
    // number.
    std::vector<double> factor(n);
    for (std::size_t i = 1; i + 1 < n; ++i) { // one equation each: three neighbouring slopes
        // The equations ask for equal second derivatives on both sides of a station and are solved
        // in one pass forwards and one back. With stations 0, 1, 2 and values 0, 1, 4 the end
        // slopes are 0 and 4; d is 4, the factor 0.25 and the first value 3. Rising stations keep
        // d above zero.
        const double a = 1 / (t[i] - t[i - 1]), b = 1 / (t[i + 1] - t[i]), d = 2 * (a + b) - a * factor[i - 1];
        factor[i] = b / d;
        m[i] = ((p[i] - p[i - 1]) * (3 * a * a) + (p[i + 1] - p[i]) * (3 * b * b) - m[i - 1] * a) * (1 / d);
    }
    // Backwards, since each slope needs the finished one after it: in the example 3 - 4 * 0.25 =
    // 2. The end slopes are not touched, and with two stations neither loop runs.
    for (std::size_t i = n - 2; i > 0; --i) m[i] = m[i] - m[i + 1] * factor[i];
    return m;
}

// The first parameter leads from section to section as a chain of cubic spans, the second along
// the sections. One start pole, two per span and one end pole make 2n poles in each row.
Handle(Geom_BSplineSurface) surface_through(const Sections& s, const std::vector<double>& t, bool closed) {
    const int n = static_cast<int>(t.size()), rows = static_cast<int>(s.rows.size());
    TColgp_Array2OfPnt poles(1, 2 * n, 1, rows);
    TColStd_Array2OfReal weights(1, 2 * n, 1, rows);
    for (int j = 0; j < rows; ++j) {
        const Row& p = s.rows[j];
        const std::vector<Pole> m = slopes(t, p, closed);
        int u = 1;
        // Poles leave the weighted form here: the point is divided by its weight, and the weight
        // is kept beside it. `u` moves on with each call, so the order of the calls is the order
        // along the row.
        const auto put = [&](const Pole& q) {
            poles(u, j + 1) = gp_Pnt(q[0] / q[3], q[1] / q[3], q[2] / q[3]);
            weights(u++, j + 1) = q[3];
        };
        put(p[0]);
        for (int i = 0; i + 1 < n; ++i) { // two poles for each span, a third of it inside
            const double third = (t[i + 1] - t[i]) / 3;
            put(p[i] + m[i] * third);
            put(p[i + 1] - m[i + 1] * third);
        }
        put(p[n - 1]);
    }
    TColStd_Array1OfReal u_knots(1, n), v_knots(s.knots.front(), 1, static_cast<int>(s.knots.size()));
    TColStd_Array1OfInteger u_mults(1, n), v_mults(s.multiplicities.front(), 1, static_cast<int>(s.knots.size()));
    std::copy(t.begin(), t.end(), u_knots.begin());
    // Inner knots count twice and the end knots four times, so that the surface begins and ends on
    // its first and last poles. Four sections have 4 + 2 + 2 + 4 = 12 knots, which fits 8 poles of
    // degree 3.
    u_mults.Init(2);
    u_mults(1) = u_mults(n) = 4;
    const Handle(Geom_BSplineSurface) surface =
        new Geom_BSplineSurface(poles, weights, u_knots, v_knots, u_mults, v_mults, 3, s.degree);
    // Lowers the inner knots from double to single, which leaves n + 2 poles along a row. A knot
    // that cannot be lowered within 1e-10 stays double, and the shape is the same.
    for (int i = n - 1; i > 1; --i) surface->RemoveUKnot(i, 1, 1e-10); // the rows bend evenly there
    return surface;
}
} // namespace

BV_ENTITY_t LoftSheet(BV_span given, bool closed, LoftAlong along) {
    BV_list sections(given.begin(), given.end());
    if (sections.size() < 2) return BV_ENTITY_null;
    // The repeated section makes the last span, which leads back to the start. end_slopes relies
    // on this repetition.
    if (closed) sections.push_back(sections.front());
    try {
        const Sections s = in_one_form(sections);
        const Handle(Geom_BSplineSurface) surface = surface_through(s, stations(s.rows), closed);
        if (along == LoftAlong::v) surface->ExchangeUV();
        // The tolerance tells the kernel when a border has shrunk to a point, as at a tip.
        BRepBuilderAPI_MakeFace face(surface, 1e-7);
        return face.IsDone() ? occ_new_body(face.Face()) : BV_ENTITY_null;
    } catch (const Standard_Failure&) { return BV_ENTITY_null; }
}

// One Bezier curve of degree n - 1 passes through all n points. Each point gets a parameter by its
// share of the summed chord lengths, and the poles follow from a linear system.
BV_ENTITY_t PolynomialThrough(std::span<const Point3> points) {
    const int n = static_cast<int>(points.size());
    std::vector<double> way{0};
    for (int i = 1; i < n; ++i) way.push_back(way.back() + distance(points[i - 1], points[i]));
    // This also catches an empty list and a single point, whose way is 0.
    if (way.back() < 1e-9) return BV_ENTITY_null;
    math_Matrix basis(1, n, 1, n);
    for (int i = 0; i < n; ++i) {
        const double t = way[i] / way.back();
        double binomial = 1;
        // A row holds the Bernstein values at t; for three points and t = 0.5 they are 0.25, 0.5,
        // 0.25. The binomial moves on to the next k after its use.
        for (int k = 0; k < n; binomial *= double(n - 1 - k) / (k + 1), ++k)
            basis(i + 1, k + 1) = binomial * std::pow(t, k) * std::pow(1 - t, n - 1 - k);
    }
    const math_Gauss solver(basis);
    // Two neighbouring points in the same place give two equal rows, and such a system has no
    // single solution.
    if (!solver.IsDone()) return BV_ENTITY_null;
    TColgp_Array1OfPnt poles(1, n);
    for (const int axis : {1, 2, 3}) {
        math_Vector values(1, n);
        for (int i = 0; i < n; ++i) values(i + 1) = occ_point(points[i]).Coord(axis);
        // Solve puts the pole coordinates in place of the point coordinates. One decomposition of
        // the matrix serves all three axes.
        solver.Solve(values);
        for (int i = 1; i <= n; ++i) poles(i).SetCoord(axis, values(i));
    }
    const Handle(Geom_Curve) curve = new Geom_BezierCurve(poles);
    return occ_new_curve(BoundedCurve(GeomConvert::CurveToBSplineCurve(curve)));
}

// A ring has two faces: the kernel takes a hundred times as long to cut one that closes in itself.
static TopoDS_Shape faces_on(const Handle(Geom_BSplineSurface) & surface, bool closed) {
    double u0, u1, v0, v1;
    surface->Bounds(u0, u1, v0, v1);
    if (!closed) return BRepBuilderAPI_MakeFace(surface, 1e-7).Face();
    BRepBuilderAPI_Sewing sewing(1e-7);
    // For a range from 0 to 10 the cut lies at 4.7, across the way from section to section. Sewing
    // joins the halves there and where the ring closes.
    const double half = std::lerp(u0, u1, 0.47); // beside what else may lie across
    sewing.Add(BRepBuilderAPI_MakeFace(surface, u0, half, v0, v1, 1e-7).Face());
    sewing.Add(BRepBuilderAPI_MakeFace(surface, half, u1, v0, v1, 1e-7).Face());
    sewing.Perform();
    return sewing.SewedShape();
}

// Sheets that lie side by side are made with one common set of stations. If each had its own, two
// sheets with the same border points would run differently between the sections and gape there.
BV_list LoftSheets(std::span<const BV_list> rows, bool closed) {
    BV_list sheets(rows.size(), BV_ENTITY_null);
    try {
        std::vector<Sections> all;
        std::vector<Row> borders;
        for (BV_list sections : rows) {
            // One row with too few sections leaves the whole list null, since no sheet has been
            // made yet.
            if (sections.size() < 2) return sheets;
            if (closed) sections.push_back(sections.front());
            // The first pole row stands for the whole strip when the stations are measured.
            borders.push_back(all.emplace_back(in_one_form(sections)).rows.front());
        }
        const std::vector<double> t = stations(borders);
        for (std::size_t i = 0; i < all.size(); ++i)
            sheets[i] = occ_new_body(faces_on(surface_through(all[i], t, closed), closed));
    } catch (const Standard_Failure&) {}
    // After a failure the sheets finished so far are kept, and the places from the failing one on
    // are null.
    return sheets;
}

BV_ENTITY_t FlatSheet(BV_span outline, double tol) {
    try {
        const std::vector<BoundedCurve> curves = curves_of(outline);
        const TopoDS_Wire wire = KYR::Shape::wire_through(curves, tol);
        if (!KYR::Shape::is_closed(wire)) return BV_ENTITY_null;
        // Planes alone are asked for, so the cast to Geom_Plane further down holds.
        const BRepLib_FindSurface found(wire, 1e-7, true);
        if (!found.Found()) return BV_ENTITY_null;
        gp_Vec along(curves.front().start(), curves.front().end());
        // A curve that ends where it starts has no chord, so its tangent at the start gives the
        // direction.
        if (along.Magnitude() < 1e-9) along = curves[0].curve->DN(curves[0].first, 1); // closed
        const gp_Dir normal = Handle(Geom_Plane)::DownCast(found.Surface())->Axis().Direction();
        // The length is tested first because a direction cannot be made from a zero vector. A
        // direction along the normal would leave the plane without a first axis.
        if (along.Magnitude() < 1e-9 || normal.IsParallel(along, 1e-3)) return BV_ENTITY_null;
        const BRepBuilderAPI_MakeFace face(gp_Pln(gp_Ax3(curves.front().start(), normal, along)), wire);
        return face.IsDone() ? occ_new_body(KYR::Shape::sheet_of({face.Face()})) : BV_ENTITY_null;
    } catch (const Standard_Failure&) { return BV_ENTITY_null; }
}
