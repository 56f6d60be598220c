// Stretches of curves as links of a chain.
#include "host/kernel/shape/bounded_curve.h"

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
