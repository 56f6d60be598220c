// Each hole is joined to the outline by a bridge to and fro. Then corners that bulge are cut off, one after another.
#include "host/math/outline.h"
#include "host/math/box_tree.h"
#include <algorithm>
#include <queue>
#include <ranges>

namespace {
// A distance. Where it is held against a product of left_of, it is first multiplied by the length
// of the line in question.
constexpr double least_bulge = 1e-9;

// Positive when p lies to the left, 0 on the line; z plays no part. From (0, 0) to (2, 0), a p at
// (1, 3) gives 2 * 3 = 6, which is also twice the area of the triangle.
double left_of(const Point3& a, const Point3& b, const Point3& p) { // how far, times the length from a to b
    return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x);
}
// The ends of each must lie on different sides of the other. A product of 0 counts, so a mere
// touch is a crossing. Those that share an end are let pass, or the sides at its own corners would
// stop every bridge.
bool cross_each_other(const Point3& a, const Point3& b, const Point3& p, const Point3& q) {
    return a != p && a != q && b != p && b != q && left_of(a, b, p) * left_of(a, b, q) <= 0 &&
           left_of(p, q, a) * left_of(p, q, b) <= 0;
}

// The constructor links all loops into one ring of nodes and triangles() takes that ring apart, so
// it can run only once for each object. Corners keep the border as it was given; nodes carry the
// links that change. Below m_corners.size() a node, its corner and the side that starts there
// share one index; the nodes after that come from bridges.
class Outline {
  public:
    explicit Outline(std::span<const std::vector<Point3>> loops) {
        std::vector<Box3> sides;
        std::vector<int> holes; // their leftmost corners
        int outer = 0;
        for (const std::vector<Point3>& loop : loops) {
            const int first = static_cast<int>(m_corners.size()), end = first + static_cast<int>(loop.size());
            for (int i = first; i < end; ++i) {
                m_corners.push_back({loop[i - first], i + 1 < end ? i + 1 : first});
                m_nodes.push_back({i, i > first ? i - 1 : end - 1, m_corners[i].next});
            }
            for (int i = first; i < end; ++i) {
                sides.push_back({at(i), at(i)});
                grow(sides.back(), at(m_corners[i].next));
            }
            // No bridge leads out of this loop yet, so the area is its own. A unit square gives 2
            // when it runs counter-clockwise, as an outer loop, and -2 when clockwise, as a hole.
            if (area_round(first) < 0)
                holes.push_back(std::ranges::min(std::views::iota(first, end), {}, [&](int i) { return at(i).x; }));
            else
                ++outer, take_in(first);
        }
        m_sides = BoxTree(std::move(sides));
        std::ranges::sort(holes, {}, [&](int i) { return at(i).x; }); // to the left of each, all is joined by then
        m_isWhole = outer == 1 && std::ranges::all_of(holes, [&](int hole) { return join(hole); });
    }
    std::vector<std::array<int, 3>> triangles() {
        std::vector<std::array<int, 3>> cut;
        // Each cut takes one node away and each bridge has added two: a square with a square hole
        // has 4 + 4 + 2 = 10 nodes and gives 8 triangles.
        int left = m_isWhole ? static_cast<int>(m_nodes.size()) : 0, last = 0;
        for (int i = 0; i < left; ++i) offer(i);
        while (left > 2 && !m_ears.empty()) {
            const Ear ear = m_ears.top();
            m_ears.pop();
            const auto [corner, before, next, version] = m_nodes[ear.node];
            if (version != ear.version) continue; // another one beside it has been cut off since
            cut.push_back({m_nodes[before].corner, corner, m_nodes[next].corner});
            --left;
            --m_corners[corner].uses;
            m_nodes[before].next = next;
            m_nodes[next].before = before;
            offer(before);
            offer(next);
            last = next;
        }
        // With two nodes left the area is 0. If the ears run out earlier and some area remains,
        // all triangles are dropped rather than answering a part. `last` was not cut off itself,
        // so the walk starts within the ring.
        if (std::abs(area_round(last)) > least_bulge) cut.clear(); // else what is left lies in one line
        return cut;
    }

  private:
    struct Corner {
        Point3 at;
        int next; // along the border
        // How many nodes of the ring still stand here. At 0 the corner no longer hinders a cut.
        int uses = 1;
        bool is_joined = false;
    };
    struct Node { // a corner of what is left. Where a bridge ends, there are two
        int corner, before, next, version = 0;
    };
    struct Ear {
        double across;
        int node, version;
        // Reversed, since a priority_queue hands out its greatest first: the shortest cut comes on
        // top.
        bool operator<(const Ear& other) const { return across > other.across; }
    };
    const Point3& at(int corner) const { return m_corners[corner].at; }
    const Point3& of(int node) const { return at(m_nodes[node].corner); }

    double area_round(int node) const { // twice
        double area = 0;
        for (int i = m_nodes[node].next; i != node; i = m_nodes[i].next)
            area += left_of(of(node), of(i), of(m_nodes[i].next));
        return area;
    }
    void take_in(int loop) {
        for (int i = loop; !m_corners[i].is_joined; i = m_corners[i].next) m_corners[i].is_joined = true;
    }
    // Where the outline bulges, p must be to the left of both sides; where it turns inwards, one
    // of them is enough.
    bool looks_inside(int node, const Point3& p) const { // from that corner
        const Point3 &before = of(m_nodes[node].before), &here = of(node), &next = of(m_nodes[node].next);
        const bool left_of_last = left_of(before, here, p) > 0, left_of_next = left_of(here, next, p) > 0;
        return left_of(before, here, next) > 0 ? left_of_last && left_of_next : left_of_last || left_of_next;
    }
    // The box of side i also holds corner i, so one search serves for sides and for single
    // corners.
    template <class Test> bool none_near(std::initializer_list<Point3> place, const Test& is_in_way) const {
        Box3 box = empty_box;
        for (const Point3& p : place) grow(box, p);
        bool is_free = true;
        m_sides.each_near(
            box, [&] { return is_free ? 0. : -1.; }, [&](int i) { is_free &= !is_in_way(m_corners[i]); });
        return is_free;
    }
    bool join(int hole) { // to the nearest corner that it sees
        const Point3 from = at(hole);
        double least = HUGE_VAL;
        int best = -1;
        m_sides.each_near(
            {from, from}, [&] { return least; },
            [&](int i) {
                const Point3& to = at(i);
                const auto is_crossed_by = [&](const auto& b) { return cross_each_other(b[0], b[1], from, to); };
                // The hole's own corners are not joined yet, so it can't be tied to itself.
                // Bridges are tested apart because m_sides holds borders only.
                if (!m_corners[i].is_joined || distance(from, to) >= least ||
                    std::ranges::any_of(m_bridges, is_crossed_by) || !none_near({from, to}, [&](const Corner& c) {
                        return is_crossed_by(std::array{c.at, at(c.next)});
                    }))
                    return;
                // Looks at node i, then at those added by bridges, as the ones between belong to
                // other corners. Of several at one corner, the bridge must start from one whose
                // angle it enters, or the ring would cross itself.
                for (int node = i; node < static_cast<int>(m_nodes.size());
                     node = std::max(node + 1, static_cast<int>(m_corners.size()))) // bridges have added some
                    if (m_nodes[node].corner == i && looks_inside(node, from)) least = distance(from, to), best = node;
            });
        if (best < 0) return false;
        take_in(hole);
        const int hole_again = static_cast<int>(m_nodes.size()), best_again = hole_again + 1;
        // Copies, because push_back may move the nodes and the old links are overwritten below.
        // Afterwards the ring runs from best to hole, round the hole to hole_again, then
        // best_again and the old next of best.
        const Node there = m_nodes[best], here = m_nodes[hole];
        m_nodes.push_back({here.corner, here.before, best_again});
        m_nodes.push_back({there.corner, hole_again, there.next});
        m_nodes[here.before].next = hole_again;
        m_nodes[there.next].before = best_again;
        m_nodes[best].next = hole;
        m_nodes[hole].before = best;
        ++m_corners[here.corner].uses;
        ++m_corners[there.corner].uses;
        m_bridges.push_back({from, at(there.corner)});
        return true;
    }
    void offer(int node) { // to be cut off, if nothing lies between its neighbours
        Node& tip = m_nodes[node];
        // Makes entries already queued for this node stale, even if no new one follows.
        ++tip.version;
        const Point3 &a = of(tip.before), &b = of(node), &c = of(tip.next);
        const double across = distance(a, c);
        const auto is_in_way = [&](const Corner& corner) {
            const Point3& p = corner.at;
            // A corner on the cut from c to a is in the way, one on the two sides is not.
            // Comparing places instead of indices lets the twin nodes of a bridge pass.
            return corner.uses && p != a && p != b && p != c && left_of(a, b, p) > 0 && left_of(b, c, p) > 0 &&
                   left_of(c, a, p) >= -least_bulge * across;
        };
        // left_of is here the height of b over the cut, times `across`. A corner refused now gets
        // another chance when one beside it is cut off.
        if (left_of(a, b, c) > least_bulge * across && none_near({a, b, c}, is_in_way))
            m_ears.push({across, node, tip.version});
    }

    std::vector<Corner> m_corners;
    std::vector<Node> m_nodes;
    std::vector<std::array<Point3, 2>> m_bridges;
    BoxTree m_sides; // each from its corner on
    std::priority_queue<Ear> m_ears;
    bool m_isWhole = false;
};
} // namespace

std::vector<std::array<int, 3>> KYR::Math::divided(std::span<const std::vector<Point3>> loops) {
    return loops.empty() ? std::vector<std::array<int, 3>>{} : Outline(loops).triangles();
}
