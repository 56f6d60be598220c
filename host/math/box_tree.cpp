// A tree of boxes, divided in the middle of its widest direction.
#include "host/math/box_tree.h"
#include <cmath>
#include <numeric>

WayIntoBox::WayIntoBox(const Point3& start, const Vector3& direction) : m_start(start) {
    constexpr double never = 1e200; // a line beside the box stays there
    const auto per_unit = [](double step) { return std::abs(step) < 1e-12 ? never : 1 / step; };
    m_perUnit = {per_unit(direction.x), per_unit(direction.y), per_unit(direction.z)};
}
Box3 common_box(const Box3& a, const Box3& b) {
    return {{std::max(a.lo.x, b.lo.x), std::max(a.lo.y, b.lo.y), std::max(a.lo.z, b.lo.z)},
            {std::min(a.hi.x, b.hi.x), std::min(a.hi.y, b.hi.y), std::min(a.hi.z, b.hi.z)}};
}

BoxTree::BoxTree(std::vector<Box3> boxes) : m_boxes(std::move(boxes)) {}
const std::vector<BoxTree::Node>& BoxTree::nodes() const {
    if (m_nodes.empty() && !m_boxes.empty()) {
        m_order.resize(m_boxes.size());
        std::iota(m_order.begin(), m_order.end(), 0);
        m_nodes.reserve(m_boxes.size());
        build(0, static_cast<int>(m_boxes.size()));
    }
    return m_nodes;
}
int BoxTree::build(int first, int count) const {
    constexpr int leaf = 4;
    const int node = static_cast<int>(m_nodes.size());
    Box3 all = empty_box, middles = empty_box;
    for (int i = first; i < first + count; ++i) {
        grow(all, m_boxes[m_order[i]]);
        grow(middles, KYR::Math::middle(m_boxes[m_order[i]].lo, m_boxes[m_order[i]].hi));
    }
    m_nodes.push_back({all, -1, -1, first, count});
    if (count <= leaf) return node;

    const Vector3 extent = middles.hi - middles.lo;
    const auto place = [&](int i) {
        const Box3& b = m_boxes[i];
        if (extent.x >= extent.y && extent.x >= extent.z) return b.lo.x + b.hi.x;
        return extent.y >= extent.z ? b.lo.y + b.hi.y : b.lo.z + b.hi.z;
    };
    const int half = count / 2;
    const auto begin = m_order.begin() + first;
    std::nth_element(begin, begin + half, begin + count, [&](int a, int b) {
        const double x = place(a), y = place(b);
        return x < y || (x == y && a < b);
    });
    const int left = build(first, half), right = build(first + half, count - half);
    m_nodes[node].left = left;
    m_nodes[node].right = right;
    return node;
}
