// Looks for the neighbours of one curve after the other.
#include "host/math/chain.h"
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
        const bool turn = closed ? 2 * ahead > static_cast<long>(c.size()) : second < first;
        turn_to(c, c[static_cast<std::size_t>(first)].reversed != turn, closed);
        return c;
    }

    std::span<const std::array<Point3, 2>> m_ends;
    double m_tol;
    std::vector<bool> m_used;
};
} // namespace

std::vector<ChainOrder> order_chains(std::span<const std::array<Point3, 2>> ends, double tol) {
    ChainFinder finder(ends, tol);
    std::vector<ChainOrder> chains;
    for (int i = 0; i < static_cast<int>(ends.size()); ++i)
        if (!finder.is_used(i)) chains.push_back(finder.from(i));
    return chains;
}
void turn_to(ChainOrder& chain, bool reversed, bool closed) {
    const auto first = [&] { return std::ranges::min_element(chain, {}, &ChainLink::index); };
    if (first()->reversed != reversed) {
        std::ranges::reverse(chain);
        for (ChainLink& l : chain) l.reversed = !l.reversed;
    }
    if (closed) std::ranges::rotate(chain, first());
}
