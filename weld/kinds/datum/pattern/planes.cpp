// Cuts the path with planes square to the axes of the part, and keeps those that it crosses steeply.
#include "weld/kinds/datum/pattern/planes.h"
#include "host/part/occurrence.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace KYR::Weld {
PatternPath::PatternPath(const SC_section& section) {
    const SC_loops loops = section.AskLoops();
    if (loops.closed.size() > 1) return;
    for (const SC_loop& loop : loops.all) {
        if (loop.IsPoint()) continue;
        Loop& curves = m_loops.emplace_back();
        for (const auto& [shown, reversed] : loop.AskCurves()) {
            const PlacedCurve placed{DIEDES_UTILS_OCC_ask_prototype_of_tag(shown), reversed, WayToWork(shown)};
            curves.emplace_back(std::span(&placed, 1), section.ask_part());
        }
    }
}
PatternPath PatternPath::Without(const Point3& end, const Point3& start, double tol) const {
    PatternPath rest(*this);
    for (Loop& loop : rest.m_loops)
        std::erase_if(loop, [&](const CurveEvaluator& c) {
            return c.closest(end).distance <= tol && c.closest(start).distance > tol;
        });
    return rest;
}
std::optional<Point3> PatternPath::Nearest(const Point3& p) const {
    std::optional<CurveHit> best;
    for (const Loop& loop : m_loops)
        for (const CurveEvaluator& curve : loop)
            if (const CurveHit hit = curve.closest(p); !best || hit.distance < best->distance) best = hit;
    return best ? std::optional(best->point) : std::nullopt;
}

Point3 PatternPath::Along(const Point3& place, double step) const {
    const CurveEvaluator* nearest = nullptr;
    double least = HUGE_VAL, at = 0;
    for (const Loop& loop : m_loops)
        for (const CurveEvaluator& curve : loop)
            if (const CurveHit hit = curve.closest(place); hit.distance < least)
                least = hit.distance, nearest = &curve, at = curve.length(curve.first(), hit.parameter);
    if (!nearest) return place;
    return nearest->at(nearest->parameter_at(at < nearest->length() / 2 ? at + step : at - step)).point;
}

// The path is looked at along the axis about which it turns away from the normal, as on a drawing of the panel.
static double deviation_of(const Vector3& tangent, const Vector3& normal) {
    constexpr double as_good_as_square = 5;
    if (DFM_abs_angle_between_vecs(normal, tangent) <= as_good_as_square) return 0;
    const Matrix3 part;
    const auto lean = [turn = cross(normal, tangent)](const Vector3& a) { return DFM_abs_angle_between_vecs(turn, a); };
    const Vector3 view = std::ranges::min({part.z, part.y, part.x}, {}, lean);
    return DFM_abs_angle_between_vecs(normal, cross(cross(view, tangent), view));
}

static std::vector<double> coordinates_of_planes(const CurveEvaluator& curve, const Vector3& normal,
                                                 const PlaneRules& rules) {
    if (rules.only_at) return {*rules.only_at};
    // Between two samples the curve gets no farther from them than they are apart.
    constexpr int samples = 64;
    const double margin = curve.length() / (samples - 1);
    const auto along = [&](const Point3& p) { return dot(p - Point3{}, normal); };
    const auto [low, high] = std::ranges::minmax(curve.equal_points(samples), {}, along);
    std::vector<double> out;
    for (double line = std::ceil((along(low) - margin) / rules.grid); line * rules.grid <= along(high) + margin; ++line)
        out.push_back(line * rules.grid);
    return out;
}

std::vector<PatternPlane> LayPlanes(const PatternPath& path, const PlaneRules& rules) {
    if (!path.Loops().empty() && !rules.only_at && !(rules.grid > rules.tol))
        ERROR_raise(Fault::wrong_argument, "The GridIncrement of a pattern must be above its distance tolerance");
    std::vector<PatternPlane> planes;
    const auto add = [&](const PatternPlane& plane) { // two curves may meet on it
        const auto is_same = [&](const PatternPlane& p) {
            return p.normal == plane.normal && distance(p.base, plane.base) <= rules.tol;
        };
        if (plane.deviation <= rules.steepest && std::ranges::none_of(planes, is_same)) planes.push_back(plane);
    };
    for (const PatternPath::Loop& loop : path.Loops())
        for (const CurveEvaluator& curve : loop)
            for (const Vector3& normal : rules.normals)
                for (const double at : coordinates_of_planes(curve, normal, rules))
                    for (const CurveHit& hit : curve.cut(Point3{} + normal * at, normal, rules.tol))
                        add({hit.point, hit.tangent, normal, deviation_of(hit.tangent, normal)});
    return planes;
}
} // namespace KYR::Weld
