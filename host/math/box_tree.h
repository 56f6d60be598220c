// Boxes in, near pairs out: the time grows with the boxes and pairs, not with their product.
#pragma once
#include "host/math/math.h"
#include <algorithm>
#include <array>
#include <functional>
#include <limits>
#include <vector>

inline double squared_gap(const Box3& a, const Box3& b) {
    const auto gap = [](double before, double behind) { return before > 0 ? before : behind > 0 ? behind : 0; };
    const double x = gap(a.lo.x - b.hi.x, b.lo.x - a.hi.x), y = gap(a.lo.y - b.hi.y, b.lo.y - a.hi.y),
                 z = gap(a.lo.z - b.hi.z, b.lo.z - a.hi.z);
    return x * x + y * y + z * z;
}
inline bool lie_near(const Box3& a, const Box3& b, double reach) { return squared_gap(a, b) < reach * reach; }
inline constexpr Box3 empty_box{{1e300, 1e300, 1e300}, {-1e300, -1e300, -1e300}};
class WayIntoBox { // of a line: ahead; 0 from inside, infinite past it
  public:
    WayIntoBox(const Point3& start, const Vector3& direction);
    double operator()(const Box3&, double spare = 0) const; // that much larger on each side

  private:
    Point3 m_start;
    Vector3 m_perUnit; // how far it is ahead for each unit along an axis
};
inline double way_into_box(const Box3& box, const Point3& p, const Vector3& direction) {
    return WayIntoBox(p, direction)(box);
}
inline void grow(Box3& b, const Point3& p) {
    b.lo = {std::min(b.lo.x, p.x), std::min(b.lo.y, p.y), std::min(b.lo.z, p.z)};
    b.hi = {std::max(b.hi.x, p.x), std::max(b.hi.y, p.y), std::max(b.hi.z, p.z)};
}
inline void grow(Box3& b, const Box3& c) {
    grow(b, c.lo);
    grow(b, c.hi);
}
Box3 common_box(const Box3&, const Box3&); // in which two bodies may touch

class BoxTree { // divided when it is first asked: of many bodies nobody asks what is near
  public:
    BoxTree() = default;
    explicit BoxTree(std::vector<Box3>);
    void Divide() const { nodes(); } // now, as many will ask
    std::size_t size() const { return m_boxes.size(); }
    const Box3& box(int i) const { return m_boxes[i]; }
    Box3 whole() const { return nodes().empty() ? empty_box : nodes()[0].box; }

    // Calls visit(i, j) for boxes i of a and j of b no farther apart than reach(), in nearer regions first. reach() is
    // asked again and again, so it may shrink on the way; below 0 it ends the search. place() takes boxes of b to where
    // a is.
    template <class Reach, class Visit, class Place = std::identity> static void
    each_near_pair(const BoxTree& a, const BoxTree& b, const Reach& reach, const Visit& visit, const Place& place = {});

    // Calls visit(i) for the boxes no farther than reach() from that one, as above.
    template <class Reach, class Visit> void each_near(const Box3&, const Reach& reach, const Visit& visit) const;

    // Whether `is_it` holds for one of the boxes that a line comes as near to, ahead of its start.
    template <class Test> bool any_along(const Point3& start, const Vector3& direction, double reach, const Test& is_it,
                                         double within = std::numeric_limits<double>::max()) const;

  private:
    struct Node {
        Box3 box;
        int left, right; // -1: a leaf
        int first, count;
    };
    const std::vector<Node>& nodes() const;
    int build(int first, int count) const;
    // Visits the boxes that measure no more than most(), the lesser regions first. Nothing measures less than 0.
    template <class Measure, class Most, class Visit> void search(const Measure&, const Most&, const Visit&) const;

    std::vector<Box3> m_boxes;
    mutable std::vector<int> m_order;
    mutable std::vector<Node> m_nodes;
};

inline double WayIntoBox::operator()(const Box3& box, double spare) const {
    double from = 0, to = std::numeric_limits<double>::max();
    const auto cut = [&](double lo, double hi, double at, double per_unit) {
        const double a = (lo - spare - at) * per_unit, b = (hi + spare - at) * per_unit;
        from = std::max(from, std::min(a, b));
        to = std::min(to, std::max(a, b));
    };
    cut(box.lo.x, box.hi.x, m_start.x, m_perUnit.x);
    cut(box.lo.y, box.hi.y, m_start.y, m_perUnit.y);
    cut(box.lo.z, box.hi.z, m_start.z, m_perUnit.z);
    return from > to + 1e-9 ? std::numeric_limits<double>::infinity() : from;
}
template <class Measure, class Most, class Visit>
void BoxTree::search(const Measure& measure, const Most& most, const Visit& visit) const {
    std::array<std::pair<double, int>, 64> open; // each level adds one, and halves the boxes
    std::size_t count = 0;
    const std::vector<Node>& nodes = this->nodes();
    const auto add = [&](int node) { open[count++] = {measure(nodes[node].box), node}; };
    if (!nodes.empty()) add(0);
    while (count > 0) {
        const auto [least, at] = open[--count];
        if (least > most()) continue;
        const Node& node = nodes[at];
        if (node.left >= 0) {
            add(node.left);
            add(node.right);
            if (open[count - 2].first < open[count - 1].first) std::swap(open[count - 2], open[count - 1]);
            continue;
        }
        for (int k = node.first; k < node.first + node.count; ++k)
            if (measure(m_boxes[m_order[k]]) <= most()) visit(m_order[k]);
    }
}
template <class Test> // in any order, as it ends with the first
bool BoxTree::any_along(const Point3& start, const Vector3& way, double reach, const Test& is_it, double within) const {
    const WayIntoBox way_into(start, way);
    const std::vector<Node>& nodes = this->nodes();
    std::array<int, 64> open; // each level adds one, and halves the boxes
    int count = 0;
    if (!nodes.empty()) open[count++] = 0;
    while (count > 0) {
        const Node& node = nodes[open[--count]];
        if (way_into(node.box, reach) > within) continue;
        if (node.left >= 0) {
            open[count++] = node.left;
            open[count++] = node.right;
            continue;
        }
        for (int k = node.first; k < node.first + node.count; ++k)
            if (way_into(m_boxes[m_order[k]], reach) <= within && is_it(m_order[k])) return true;
    }
    return false;
}
template <class Reach, class Visit>
void BoxTree::each_near(const Box3& box, const Reach& reach, const Visit& visit) const {
    const auto most = [&] {
        const double r = reach();
        return r < 0 ? r : r * r;
    };
    search([&](const Box3& b) { return squared_gap(b, box); }, most, visit);
}
template <class Reach, class Visit, class Place> void BoxTree::each_near_pair(const BoxTree& a, const BoxTree& b,
                                                                              const Reach& reach, const Visit& visit,
                                                                              const Place& place) {
    const std::vector<Node>&of_a = a.nodes(), &of_b = b.nodes();
    if (of_a.empty() || of_b.empty()) return;
    std::vector<std::pair<int, int>> open{{0, 0}};
    while (!open.empty()) {
        const auto [i, j] = open.back();
        open.pop_back();
        const Node &x = of_a[i], &y = of_b[j];
        double r = reach();
        if (r < 0) return;
        const Box3 y_box = place(y.box);
        if (squared_gap(x.box, y_box) > r * r) continue;
        if (x.left < 0 && y.left < 0) {
            for (int k = x.first; k < x.first + x.count; ++k)
                for (int l = y.first; l < y.first + y.count; ++l) {
                    if ((r = reach()) < 0) return;
                    const int p = a.m_order[k], q = b.m_order[l];
                    if (squared_gap(a.m_boxes[p], place(b.m_boxes[q])) <= r * r) visit(p, q);
                }
        } else if (y.left < 0 || (x.left >= 0 && x.count >= y.count)) { // divide the larger; the nearer half comes next
            const bool left_first = squared_gap(of_a[x.left].box, y_box) < squared_gap(of_a[x.right].box, y_box);
            open.push_back({left_first ? x.right : x.left, j});
            open.push_back({left_first ? x.left : x.right, j});
        } else {
            const bool left_first =
                squared_gap(place(of_b[y.left].box), x.box) < squared_gap(place(of_b[y.right].box), x.box);
            open.push_back({i, left_first ? y.right : y.left});
            open.push_back({i, left_first ? y.left : y.right});
        }
    }
}
