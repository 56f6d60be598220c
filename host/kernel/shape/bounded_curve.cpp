// Stretches of curves: of plain form, and as links of a chain.
#include "host/kernel/shape/bounded_curve.h"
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
        const gce_MakeCirc fit(first, points[n / 3], points[2 * n / 3]);
        if (n <= 6 || !fit.IsDone() || !all_on(fit.Value())) return {};
        const gp_Ax1 axis = fit.Value().Axis();
        const gp_Ax2 frame(axis.Location(), axis.Direction(), gp_Vec(axis.Location(), first));
        return BoundedCurve(new Geom_Circle(frame, fit.Value().Radius()));
    }
    const gp_Lin line(first, gp_Vec(first, last));
    const auto turns_back = [&](const gp_Pnt& p, const gp_Pnt& q) { return gp_Vec(p, q) * line.Direction() < -tol; };
    if (all_on(line) && std::ranges::adjacent_find(points, turns_back) == points.end())
        return BoundedCurve(new Geom_Line(line), 0, chord);
    constexpr double flattest = 1e3; // radius for each length of chord
    const GC_MakeArcOfCircle arc(first, points[n / 2], last);
    if (n <= 4 || !arc.IsDone()) return {};
    const gp_Circ circle = Handle(Geom_Circle)::DownCast(arc.Value()->BasisCurve())->Circ();
    return circle.Radius() < flattest * chord && all_on(circle) ? std::optional(BoundedCurve(arc.Value()))
                                                                : std::nullopt;
}

static Point3 place(const gp_Pnt& p) { return {p.X(), p.Y(), p.Z()}; }

std::vector<ChainOrder> order_chains(std::span<const BoundedCurve> curves, double tol) {
    std::vector<std::array<Point3, 2>> ends;
    for (const BoundedCurve& c : curves) ends.push_back({place(c.start()), place(c.end())});
    return order_chains(ends, tol);
}
std::vector<BoundedCurve> in_order(std::span<const BoundedCurve> curves, const ChainOrder& order) {
    std::vector<BoundedCurve> chain;
    for (const auto& [index, reversed] : order) chain.push_back(reversed ? curves[index].reversed() : curves[index]);
    return chain;
}
