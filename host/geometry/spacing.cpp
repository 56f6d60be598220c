// Points laid out along a chain.
#include "host/geometry/join.h"
#include <algorithm>

namespace KYR::Join {
namespace {
// Where the points lie on a way of this length. Round: its end is its start, which counts once.
std::vector<double> places(double length, const Spacing& s, bool round, double tol) {
    if (length < -tol) return {};
    if (length <= tol) return {0}; // room for one
    const double d = s.spacing;
    if (s.option != Number && d < 1e-10) return round ? std::vector<double>{0} : std::vector<double>{0, length};

    constexpr double most = 1e5; // more come of a slip of the hand, and would take all time and memory
    if (!((s.option == Number ? d : length / d) <= most))
        ERROR_raise(Fault::wrong_argument, "The spacing would give more than 100,000 points on one curve");

    std::vector<double> r;
    const auto evenly = [&](double n) {
        const double gaps = round ? n : std::max(1., n - 1);
        for (int i = 0; i < n; ++i) r.push_back(length * i / gaps);
    };
    switch (s.option) {
    case Number:
        evenly(std::round(d));
        break;
    case MinimumDistance:
        if (!round && length + tol < d) return {length / 2};
        evenly(std::max(1., std::floor((length + tol) / d) + (round ? 0 : 1)));
        break;
    case Distance:
        for (int i = 0; i * d <= length + tol; ++i) r.push_back(std::min(i * d, length));
        if (round && r.size() > 1 && length - r.back() <= tol) r.pop_back();
        break;
    }
    return r;
}
Vector3 plane_normal(SpacingMethod m) {
    return m == ParallelXPlane ? Vector3{1, 0, 0} : m == ParallelYPlane ? Vector3{0, 1, 0} : Vector3{0, 0, 1};
}
} // namespace

Layout CalculateWeldPointCoordinates(const CurveEvaluator& chain, const Spacing& s, double tol) {
    if (std::min(s.start, s.end) < -tol)
        ERROR_raise(Fault::wrong_argument, "A row of points cannot begin before its curve, or end behind it");
    const double stretch = chain.length() - s.start - s.end;
    if (stretch < -tol) return {};
    const bool round = s.start == 0 && s.end == 0 && chain.closed(tol);
    std::vector<double> parameters;
    if (s.method < ParallelXPlane || s.method > ParallelZPlane) {
        for (double at : places(stretch, s, round, tol)) parameters.push_back(chain.parameter_at(s.start + at));
    } else {
        // Planes from the start point to the end point; each counts where the chain first comes through it.
        const double first = chain.parameter_at(s.start), last = chain.parameter_at(s.start + stretch);
        const Point3 from = chain.at(first).point;
        const Vector3 axis = plane_normal(s.method);
        const double way = dot(chain.at(last).point - from, axis), sense = way < 0 ? -1 : 1;
        double reached = first;
        for (double at : places(std::abs(way), s, false, tol)) {
            if (at == 0) {
                parameters.push_back(first);
                continue;
            }
            const std::vector<CurveHit> cuts = chain.cut(from + axis * (sense * at), axis, tol);
            const auto next = std::ranges::find_if(
                cuts, [&](const CurveHit& h) { return h.parameter >= reached - 1e-9 && h.parameter <= last + 1e-9; });
            if (next == cuts.end()) continue;
            parameters.push_back(next->parameter);
            reached = next->parameter;
        }
    }
    Layout l;
    for (double t : parameters) {
        l.points.push_back(chain.at(t).point);
        l.directions.push_back(t >= chain.last() ? chain.tangent_before(t) : chain.tangent_after(t));
    }
    return l;
}
Layout CalculateWeldPointCoordinates(tag_span chain, const Spacing& s) {
    const double tol = TOLER_ask_distance_tol();
    return CalculateWeldPointCoordinates(CurveEvaluator(chain, tol), s, tol);
}
} // namespace KYR::Join
