// Stretches of curves: of plain form, and as links of a chain.
#include "host/kernel/shape/bounded_curve.h"
#include "host/kernel/occ.h"
#include <GC_MakeArcOfCircle.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <algorithm>
#include <gce_MakeCirc.hxx>
#include <gp_Lin.hxx>

std::optional<BoundedCurve> plain_curve_through(std::span<const gp_Pnt> points, double tol) {
    const gp_Pnt &first = points.front(), &last = points.back();
    const std::size_t n = points.size();
    const auto all_on = [&](const auto& form) {
        return std::ranges::all_of(points, [&](const gp_Pnt& p) { return form.Distance(p) <= tol; });
    };
    const double chord = first.Distance(last);
    if (chord <= tol) {
        if (n <= 6) return {};
        const gce_MakeCirc fit(first, points[n / 3], points[2 * n / 3]);
        if (!fit.IsDone() || !all_on(fit.Value())) return {};
        return BoundedCurve(new Geom_Circle(fit.Value()));
    }
    const gp_Lin line(first, gp_Vec(first, last));
    if (all_on(line)) return BoundedCurve(new Geom_Line(line), 0, chord);
    if (n <= 4) return {};
    constexpr double flattest = 1e3; // radius for each length of chord
    const GC_MakeArcOfCircle arc(first, points[n / 2], last);
    if (!arc.IsDone()) return {};
    const gp_Circ circle = Handle(Geom_Circle)::DownCast(arc.Value()->BasisCurve())->Circ();
    return circle.Radius() < flattest * chord && all_on(circle) ? std::optional(BoundedCurve(arc.Value()))
                                                                : std::nullopt;
}

std::vector<ChainOrder> order_chains(std::span<const BoundedCurve> curves, double tol) {
    std::vector<std::array<Point3, 2>> ends;
    for (const BoundedCurve& c : curves) ends.push_back({occ_point(c.start()), occ_point(c.end())});
    return order_chains(ends, tol);
}
std::vector<BoundedCurve> in_order(std::span<const BoundedCurve> curves, const ChainOrder& order) {
    std::vector<BoundedCurve> chain;
    for (const auto& [index, reversed] : order) chain.push_back(reversed ? curves[index].reversed() : curves[index]);
    return chain;
}
