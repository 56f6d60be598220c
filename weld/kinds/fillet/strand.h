// The lines that a fillet weld follows, cut into strands: a stretch of the root with the toes beside it. In metres.
#pragma once
#include "host/geometry/curve.h"
#include <optional>

namespace KYR::Weld::Fillet {
inline constexpr double together = 1e-6; // lines that end no farther apart meet

// A stretch of a line, or one point, where the weld turns about it.
class Rail {
  public:
    explicit Rail(const Point3& p) : m_point(p) {}
    explicit Rail(CurveEvaluator line) : Rail(line, line.first(), line.last()) {}
    Rail(CurveEvaluator line, double from, double to) : m_line(std::move(line)), m_from(from), m_to(to) {}

    bool is_point() const { return !m_line; }
    bool is_ring() const { return m_line && distance(start(), end()) < together; }
    Point3 start() const { return m_line ? m_line->at(m_from).point : m_point; }
    Point3 end() const { return m_line ? m_line->at(m_to).point : m_point; }
    double length() const { return m_line ? m_line->length(m_from, m_to) : 0; }
    Point3 at_share(double share) const;    // 0 to 1, of the parameters
    Vector3 tangent_at_share(double) const; // zero for a point
    Point3 nearest(const Point3&) const;
    double turn() const;    // DEGREES, all bends together
    BV_list curves() const; // new kernel curves, owned by the caller; none for a point

    // The next functions need a strand with a line.
    double parameter(double share) const { return m_from + share * (m_to - m_from); }
    double share(double parameter) const { return (parameter - m_from) / (m_to - m_from); }
    const CurveEvaluator& line() const { return *m_line; }
    double from() const { return m_from; }
    double to() const { return m_to; }
    double parameter_at(double length) const; // from its start
    double length_to(double parameter) const { return m_line->length(m_from, parameter); }
    double closest(const Point3&) const; // a parameter of the stretch
    // Where it passes the plane square to the other rail at that parameter; its nearest place when it ends before.
    double across_from(const Rail& other, double parameter) const;
    Rail part(double from, double to) const; // a point when nothing lies between them

  private:
    std::optional<CurveEvaluator> m_line;
    double m_from = 0, m_to = 0;
    Point3 m_point;
};

using Triangle = std::array<double, 3>; // its sides: from the root to either toe, and from toe to toe

struct Section { // a plane across the joint: where it meets the root and the toes
    Point3 root;
    std::array<Point3, 2> toe;
    // How it looks along the root. In a mitre the plane stands aslant, and the contour is drawn out as in a slanting
    // cut through a moulding.
    Triangle seen_along_root{};

    Vector3 normal() const; // unit
    Triangle sides() const { return {distance(root, toe[0]), distance(root, toe[1]), distance(toe[0], toe[1])}; }
};

// All three begin in one section and end in another. At a corner the root is a point.
class Strand {
  public:
    Strand(BV_ENTITY_t edge, double at, const Rail& root, const std::array<Rail, 2>& toe, std::vector<tag_t> origins);

    BV_ENTITY_t edge; // of the root; null at a corner
    double at;        // length of the path up to here
    Rail root;
    std::array<Rail, 2> toe;
    std::vector<tag_t> origins;   // the host faces beside it
    BV_interval of_turn{0, 1};    // at a corner: the shares of the whole turn between which it lies
    std::array<bool, 2> aslant{}; // the toe lies ahead of the root or behind it, and all sections lean with it

    Section at_share(double) const;
    Section start() const { return at_share(0); }
    Section end() const { return at_share(1); }
    Strand part(double from_share, double to_share) const; // shares of the root's parameters; cut square to it
    int steps() const;                                     // of 15 degrees, by which its lines turn; at least one

    bool goes_on_in(const Strand& next) const;
    void share_section_with(Strand& next); // both see it alike, so that their contours meet

  private:
    double place_on_toe(int side, double share) const;
    Section points_at(double share) const;

    // The stretch of the root from the foot of each toe's start to that of its end. Where a toe is a little short, all
    // sections lean a little, in place of a sudden turn at the end.
    std::array<Rail, 2> m_feet;
    std::array<bool, 2> m_sticks_out{};
    std::array<Triangle, 2> m_yielded{}; // to the neighbours at its start and end; it fades along the strand
};
} // namespace KYR::Weld::Fillet
