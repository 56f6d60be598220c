// The lines that a fillet weld follows, cut into strands: a stretch of the root with the toes beside it. In metres.
#pragma once
#include "host/geometry/curve.h"
#include <optional>

namespace KYR::Weld::Fillet {

// A stretch of a line, or one point, where the weld turns about it.
class Rail {
  public:
    explicit Rail(const Point3& p) : m_point(p) {}
    explicit Rail(CurveEvaluator line) : Rail(line, line.first(), line.last()) {}
    Rail(CurveEvaluator line, double from, double to) : m_line(std::move(line)), m_from(from), m_to(to) {}

    bool is_point() const { return !m_line; }
    bool is_ring() const { return m_line && distance(start(), end()) < 1e-6; }
    Point3 start() const { return m_line ? m_line->at(m_from).point : m_point; }
    Point3 end() const { return m_line ? m_line->at(m_to).point : m_point; }
    double length() const { return m_line ? m_line->length(m_from, m_to) : 0; }
    Point3 at_share(double share) const; // 0 to 1, of the parameters

    // These want a line.
    double parameter(double share) const { return m_from + share * (m_to - m_from); }
    const CurveEvaluator& line() const { return *m_line; }
    double from() const { return m_from; }
    double to() const { return m_to; }
    double parameter_at(double length) const; // from its start
    double closest(const Point3&) const;      // a parameter of the stretch
    Rail part(double from, double to) const { return {*m_line, from, to}; }

    BV_list curves() const; // new kernel curves, owned by the caller; none for a point

  private:
    std::optional<CurveEvaluator> m_line;
    double m_from = 0, m_to = 0;
    Point3 m_point;
};

struct Section { // a plane across the joint: where it meets the root and the toes
    Point3 root;
    std::array<Point3, 2> toe;
    Vector3 normal() const; // unit
};

// All three begin in one section and end in another. At a corner the root is a point.
class Strand {
  public:
    Strand(BV_ENTITY_t edge, double at, const Rail& root, const std::array<Rail, 2>& toe, std::vector<tag_t> origins);

    BV_ENTITY_t edge; // of the root; null at a corner
    double at;        // length of the path up to here
    Rail root;
    std::array<Rail, 2> toe;
    std::vector<tag_t> origins; // the host faces beside it

    Section at_share(double) const;
    Strand part(double from_share, double to_share) const; // shares of the root's parameters
    Section start() const { return {root.start(), {toe[0].start(), toe[1].start()}}; }
    Section end() const { return {root.end(), {toe[0].end(), toe[1].end()}}; }

  private:
    double place_on_toe(int side, double share) const;
    // The stretch of the root from the foot of each toe's start to that of its end. Where a toe is a little short, all
    // sections lean a little, in place of a sudden turn at the end.
    std::array<Rail, 2> m_feet;
};
} // namespace KYR::Weld::Fillet
