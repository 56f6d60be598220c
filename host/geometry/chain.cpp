// Curves and edges put in order, end to end.
#include "host/geometry/make_curve.h"
#include "host/geometry/shapes.h"
#include "host/math/angle.h"
#include <algorithm>
#include <deque>

namespace {
class ChainFinder {
  public:
    ChainFinder(std::span<const std::array<Point3, 2>> ends, double tol)
        : m_ends(ends), m_tol(tol), m_used(ends.size()) {}

    ChainOrder from(int first) { // the lowest one that is left
        std::deque<ChainLink> chain{{first, false}};
        m_used[first] = true;
        while (const auto next = neighbour(end(chain.back()), start(chain.front()))) chain.push_back(*next);
        if (distance(start(chain.front()), end(chain.back())) > m_tol || chain.size() == 1)
            while (const auto next = neighbour(start(chain.front()), end(chain.back())))
                chain.push_front({next->index, !next->reversed});
        return in_sense_of_list({chain.begin(), chain.end()});
    }
    bool is_used(int i) const { return m_used[i]; }

  private:
    const Point3& start(const ChainLink& l) const { return m_ends[l.index][l.reversed]; }
    const Point3& end(const ChainLink& l) const { return m_ends[l.index][!l.reversed]; }

    // The nearest curve that is left and goes on from here; of those equally near the first. None when the chain's
    // other end is no farther: it is closed. Where loops touch, rounding must not lead from one to the other.
    std::optional<ChainLink> neighbour(const Point3& from, const Point3& other_end) {
        constexpr double noise = 1e-9;
        double best = m_tol;
        std::optional<ChainLink> found;
        for (int i = 0; i < static_cast<int>(m_ends.size()); ++i)
            for (int e = 0; !m_used[i] && e < 2; ++e)
                if (const double d = distance(from, m_ends[i][e]); found ? d < best - noise : d <= best) {
                    best = d;
                    found = ChainLink{i, e == 1};
                }
        if (!found || distance(from, other_end) <= best + noise) return {};
        m_used[found->index] = true;
        return found;
    }

    // The first one listed comes before the second; a closed chain starts with the first.
    ChainOrder in_sense_of_list(ChainOrder c) const {
        if (c.size() < 2) return c;
        const auto place = [&](int index) {
            return std::find_if(c.begin(), c.end(), [&](const ChainLink& l) { return l.index == index; }) - c.begin();
        };
        std::vector<int> listed;
        for (const ChainLink& l : c) listed.push_back(l.index);
        std::partial_sort(listed.begin(), listed.begin() + 2, listed.end());
        const bool closed = distance(start(c.front()), end(c.back())) <= m_tol;
        const auto first = place(listed[0]), second = place(listed[1]);
        const auto ahead = (second - first + static_cast<long>(c.size())) % static_cast<long>(c.size());
        if (closed ? 2 * ahead > static_cast<long>(c.size()) : second < first) {
            std::reverse(c.begin(), c.end());
            for (ChainLink& l : c) l.reversed = !l.reversed;
        }
        if (closed) std::rotate(c.begin(), c.begin() + place(listed[0]), c.end());
        return c;
    }

    std::span<const std::array<Point3, 2>> m_ends;
    double m_tol;
    std::vector<bool> m_used;
};

template <class List, class Item>
std::vector<List> lists(const std::vector<ChainOrder>& chains, std::span<const Item> items) {
    std::vector<List> r;
    for (const ChainOrder& c : chains) {
        r.emplace_back();
        for (const ChainLink& l : c) r.back().push_back(items[l.index]);
    }
    return r;
}
template <class Span> std::vector<std::array<Point3, 2>> ends_of(const Span& curves) {
    std::vector<std::array<Point3, 2>> r;
    for (const auto& t : curves) {
        const BoundedCurve c = curve_of(t);
        r.push_back({occ_point(c.curve->Value(c.first)), occ_point(c.curve->Value(c.last))});
    }
    return r;
}
double to_metres(tag_span tags, double tol) { return tags.empty() ? tol : tol * scale_of(tags[0]).to_kernel; }
} // namespace

std::vector<ChainOrder> order_chains(std::span<const std::array<Point3, 2>> ends, double tol) {
    ChainFinder finder(ends, tol);
    std::vector<ChainOrder> chains;
    for (int i = 0; i < static_cast<int>(ends.size()); ++i)
        if (!finder.is_used(i)) chains.push_back(finder.from(i));
    return chains;
}
std::vector<tag_list> GEN_BVTPAD__sort_curves(tag_span curves, double tol) {
    return lists<tag_list>(order_chains(ends_of(curves), to_metres(curves, tol)), curves);
}
std::vector<BV_list> DFM_sort_bv_edges(BV_span edges, double tol) {
    return lists<BV_list>(order_chains(ends_of(edges), tol), std::span<const BV_ENTITY_t>(edges));
}
std::optional<ChainOrder> GEN_BVTPAD_order_curves(double tol, tag_span curves) {
    auto chains = order_chains(ends_of(curves), to_metres(curves, tol));
    if (chains.size() != 1) return {};
    return std::move(chains[0]);
}

std::vector<BV_list> GEN_BVTPAD_sort_edges_into_g1_strings(BV_span edges, double angle, double tol) {
    std::vector<BV_list> strings;
    for (const ChainOrder& chain : order_chains(ends_of(edges), tol)) {
        const auto n = chain.size();
        std::vector<CurveEnds> ends;
        for (const ChainLink& l : chain) {
            const CurveEnds e = CurveEvaluator(edges[l.index]).ends();
            ends.push_back(l.reversed ? CurveEnds{e.end, -e.end_direction, e.start, -e.start_direction} : e);
        }
        const auto corner_before = [&](std::size_t i) {
            const CurveEnds& before = ends[(i + n - 1) % n];
            return distance(before.end, ends[i].start) > tol ||
                   VEC3_angle_with_sense(before.end_direction, ends[i].start_direction) > angle;
        };
        std::size_t first = 0;
        while (first < n && !corner_before(first)) ++first;
        for (std::size_t k = 0; k < n; ++k) {
            const std::size_t i = (first % n + k) % n;
            if (k == 0 || corner_before(i)) strings.emplace_back();
            strings.back().push_back(edges[chain[i].index]);
        }
    }
    return strings;
}
