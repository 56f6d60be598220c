// Finds places between the rungs of a run, and where beside it a point lies.
#include "weld/kinds/autopoint/line.h"
#include "host/math/triangle.h"
#include <algorithm>

namespace KYR::Weld {
// Lays the run out as a length: a rung's station is the sum of the steps between the centres up to
// it, so rungs whose centres are 10 and 15 apart get 0, 10 and 25. Run and rules are kept by
// reference and must outlive the line.
Line::Line(const Run& run, const PlacementRules& rules) : m_run(run), m_rules(rules), m_stations{0} {
    for (std::size_t i = 1; i < run.size(); ++i)
        m_stations.push_back(m_stations.back() + distance(run[i].centre(), run[i - 1].centre()));
}
int Line::sides() const {
    const auto is_wide = [&](const Rung& r) { return r.width() >= 0.999 * m_rules.centreline_width; };
    return std::ranges::any_of(m_run, is_wide) ? 2 : 1;
}
std::optional<Line::Place> Line::at(double station, int side) const {
    // The search stops short of both ends, so a station beyond them is carried on from the
    // outermost pair of rungs: with rungs at 0, 10 and 20, station 25 gives t = 2 and f = 1.5. It
    // needs two rungs.
    const auto behind = std::lower_bound(m_stations.begin() + 1, m_stations.end() - 1, station);
    const std::size_t t = behind - m_stations.begin();
    const double f = (station - m_stations[t - 1]) / (m_stations[t] - m_stations[t - 1]);
    const Vector3 along_a = m_run[t].a - m_run[t - 1].a, along_b = m_run[t].b - m_run[t - 1].b;
    const Vector3 forward = m_run[t].centre() - m_run[t - 1].centre();
    const Rung rung{m_run[t - 1].a + along_a * f, m_run[t - 1].b + along_b * f};
    const bool has_room_for_two = rung.width() > 2 * m_rules.edge_offset + m_rules.Millimetres(1);
    if (rung.width() >= m_rules.centreline_width - m_rules.Millimetres(1e-7) && has_room_for_two &&
        DFM_abs_angle_between_vecs(forward, rung.b - rung.a) >= 60) {
        const Vector3 inwards = rung.across() * m_rules.edge_offset;
        // The far edge runs backwards, so the two welds of a pair look opposite ways.
        if (side) return Place{rung.b - inwards, -along_b, true, m_run[t]};
        return Place{rung.a + inwards, along_a, true, m_run[t]};
    }
    // Only side 0 answers with the middle; otherwise a weld would be placed twice there.
    if (side || rung.width() <= 5 * m_rules.Tolerance()) return {};
    return Place{rung.centre(), forward, false, m_run[t]};
}
Line::Foot Line::nearest(const Point3& p) const {
    Foot foot{0, HUGE_VAL, 0};
    for (std::size_t t = 1; t < m_run.size(); ++t) {
        const Point3 from = m_run[t - 1].centre(), on = nearest_between(from, m_run[t].centre(), p);
        // Of equally near steps the first stays.
        if (const double away = distance(on, p); away < foot.away)
            foot = {m_stations[t - 1] + distance(from, on), away, distance(p, m_run[t].a) > distance(p, m_run[t].b)};
    }
    return foot;
}
} // namespace KYR::Weld
