// Boxes in, near pairs out: time grows with the boxes and pairs, not with their product.
#pragma once
#include "host/geometry/math.h"
#include <vector>

class BoxTree {
  public:
    BoxTree() = default;
    explicit BoxTree(std::vector<Box3>);
    std::size_t size() const { return m_boxes.size(); }
    const Box3& box(int i) const { return m_boxes[i]; }
    Box3 whole() const { return m_nodes.empty() ? Box3{} : m_nodes[0].box; }

    // Calls visit(i, j) for boxes i of a and j of b no farther apart than reach(), the nearer regions first. reach() is
    // asked again and again, so it may shrink on the way; below 0 ends the search.
    template <class Reach, class Visit>
    static void each_near_pair(const BoxTree& a, const BoxTree& b, const Reach& reach, const Visit& visit);
    template <class Visit> void each_near(const Box3&, double reach, const Visit&) const; // visit(i)

  private:
    struct Node {
        Box3 box;
        int left, right; // -1: a leaf
        int first, count;
    };
    int build(int first, int count);

    std::vector<Box3> m_boxes;
    std::vector<int> m_order;
    std::vector<Node> m_nodes;
};
double squared_gap(const Box3&, const Box3&);
