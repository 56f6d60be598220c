// Points on the lines of a weld that belong together.
#include "weld/kinds/fillet/strand.h"
#include "host/math/angle.h"
#include <algorithm>

namespace KYR::Weld::Fillet {

// ---- rails --------------------------------------------------------------------------------------------------------

double Rail::parameter_at(double length) const {
    // The length counts from the start of this part, so what lies before it on the line is added:
    // 20 on a part that begins at 30 is looked up at 50. The clamp keeps the result within the
    // part.
    return std::clamp(m_line->parameter_at(m_line->length(m_line->first(), m_from) + length), m_from, m_to);
}
Point3 Rail::at_share(double share) const {
    return m_line ? m_line->at(parameter(std::clamp(share, 0., 1.))).point : m_point;
}
Vector3 Rail::tangent_at_share(double share) const {
    if (!m_line) return {};
    // At the end the tangent is taken from before, as the one after it would belong to what
    // follows on the line.
    return share >= 1 ? m_line->tangent_before(m_to) : m_line->tangent_after(parameter(share));
}
double Rail::closest(const Point3& p) const {
    const double t = m_line->closest(p).parameter;
    if (t >= m_from && t <= m_to) return t;
    // The closest place lies outside this part, so the nearer of its ends takes over.
    return distance(p, start()) <= distance(p, end()) ? m_from : m_to;
}
Point3 Rail::nearest(const Point3& p) const { return m_line ? m_line->at(closest(p)).point : m_point; }

double Rail::across_from(const Rail& other, double parameter) const {
    const Point3 p = other.line().at(parameter).point;
    // The closest point is the fallback when no cut is near. If it is 10 away, a cut at 11 is
    // taken but one at 40 is not, as the limit is 12; each hit taken then lowers the limit, so the
    // nearest wins.
    double place = closest(p), within = 1.2 * distance(p, m_line->at(place).point); // not on the far side of a ring
    for (const CurveHit& h : m_line->cut(p, other.line().tangent(parameter), 1e-7))
        if (h.parameter >= m_from && h.parameter <= m_to && h.distance < within) {
            within = h.distance;
            place = h.parameter;
        }
    return place;
}
Rail Rail::part(double from, double to) const {
    // A reversed or tiny part shrinks to a point without a line, so callers must ask is_point()
    // before they use line().
    if (to <= from || m_line->length(from, to) < together) return Rail(m_line->at(from).point);
    return {*m_line, from, to};
}
double Rail::turn() const {
    constexpr double steps = 8;
    double sum = 0;
    // Round a full ring the tangents at both ends agree, so comparing those alone would show no
    // turn. A point gives 0.
    for (int i = 0; m_line && i < steps; ++i)
        sum += VEC3_angle_with_sense(tangent_at_share(i / steps), tangent_at_share((i + 1) / steps));
    return sum;
}
BV_list Rail::curves() const { return m_line ? m_line->curves(m_from, m_to) : BV_list{}; }

// ---- strands ------------------------------------------------------------------------------------------------------

Vector3 Section::normal() const {
    Vector3 n = cross(toe[0] - root, toe[1] - root);
    // Legs of 0.001 give a cross product of only 0.000001, hence the tiny limit for what counts as
    // no direction.
    VEC3_unitize(n, 1e-30);
    return n;
}

// The piece of the root on which the toe stands, between the places closest to its ends. Where
// that shrinks to a point the whole root serves.
static Rail feet_of(const Rail& root, const Rail& toe) {
    if (root.is_point() || root.is_ring() || toe.is_point()) return root;
    const Rail feet = root.part(root.closest(toe.start()), root.closest(toe.end()));
    return feet.is_point() ? root : feet;
}
static Triangle between(const Triangle& a, const Triangle& b, double share) {
    return {std::lerp(a[0], b[0], share), std::lerp(a[1], b[1], share), std::lerp(a[2], b[2], share)};
}

// Over the corner of a wall that leans, a toe goes on past the last square section, or begins before the first.
static bool sticks_out(const Rail& toe, const Rail& root) {
    if (root.is_point() || root.is_ring() || toe.is_point()) return false;
    return dot(toe.start() - root.start(), root.tangent_at_share(0)) < -together ||
           dot(toe.end() - root.end(), root.tangent_at_share(1)) > together;
}

Strand::Strand(BV_ENTITY_t e, double a, const Rail& r, const std::array<Rail, 2>& t, std::vector<tag_t> o)
    : edge(e), at(a), root(r), toe(t), origins(std::move(o)), m_feet{feet_of(r, t[0]), feet_of(r, t[1])} {
    for (const int side : {0, 1}) m_sticks_out[side] = sticks_out(toe[side], root);
}

// Beside a short root, as round a tight bend, a toe may lag so far that square sections would cross each other. There
// they are spread evenly over the toe, and so they are where they would not come to its end.
double Strand::place_on_toe(int side, double share) const {
    const Rail &t = toe[side], &feet = m_feet[side];
    // At both ends the toe's own ends are used, so that strands that join there still do.
    if (share <= 0 || share >= 1 || root.is_point()) return t.parameter(share);
    // Square sections need a root longer than twice the distance to the toe: with 6 between them,
    // a root of 10 is too short.
    if (!aslant[side] && !m_sticks_out[side] && root.length() > 2 * distance(root.start(), t.start()))
        return t.across_from(feet, feet.parameter(share));
    // Spread by length: 3 along a root of 10 becomes 6 on a toe of 20.
    return t.parameter_at(t.length() * root.length_to(root.parameter(share)) / root.length());
}

Section Strand::points_at(double share) const {
    Section s{root.at_share(share), {}};
    for (const int k : {0, 1})
        s.toe[k] = toe[k].is_point() ? toe[k].start() : toe[k].line().at(place_on_toe(k, share)).point;
    return s;
}

Section Strand::at_share(double share) const {
    Section s = points_at(share), square = s;
    const Vector3 along = root.tangent_at_share(share);
    // Takes out what a toe runs ahead or behind, so a toe 5 out and 2 ahead counts as 5. A root
    // that is a point has no tangent, and its toes stay put.
    for (Point3& p : square.toe) p = p - along * dot(p - s.root, along);
    s.seen_along_root = square.sides();
    const Triangle yielded = between(m_yielded[0], m_yielded[1], share);
    for (const int k : {0, 1, 2}) s.seen_along_root[k] += yielded[k];
    return s;
}

Strand Strand::part(double from, double to) const {
    const auto cut = [&](const Rail& r) {
        if (r.is_point()) return r;
        const auto place = [&](double share) {
            // Inside the strand a toe is cut across from the cut in the root, not at its own
            // share. Rails are told apart by address, so `cut` must be given the members
            // themselves.
            const bool own = share <= 0 || share >= 1 || root.is_point() || &r == &root;
            const int side = &r == &toe[1];
            if (!own && aslant[side] && root.turn() > 1e-6) return place_on_toe(side, share);
            return own ? r.parameter(share) : r.across_from(root, root.parameter(share));
        };
        return r.part(place(from), place(to));
    };
    // `at` moves on by the length cut off: a strand at 100 cut 30 along its root starts at 130.
    const double before = root.is_point() ? 0 : root.length_to(root.parameter(from));
    Strand s(edge, at + before, cut(root), {cut(toe[0]), cut(toe[1])}, origins);
    // The constructor takes neither of these; without them the piece would place its toes and size
    // its sections unlike the whole.
    s.aslant = aslant;
    s.m_yielded = {between(m_yielded[0], m_yielded[1], from), between(m_yielded[0], m_yielded[1], to)};
    return s;
}

int Strand::steps() const {
    // One step for each 15 of the greatest turn, so 40 needs 3, and a straight strand 1. The small
    // deduction keeps a 30 with rounding noise at 2.
    return std::max(1, static_cast<int>(std::ceil(std::max({root.turn(), toe[0].turn(), toe[1].turn()}) / 15 - 1e-6)));
}

bool Strand::goes_on_in(const Strand& next) const {
    return distance(root.end(), next.root.start()) < fine && distance(toe[0].end(), next.toe[0].start()) < fine &&
           distance(toe[1].end(), next.toe[1].start()) < fine;
}

void Strand::share_section_with(Strand& next) {
    const Triangle mine = end().seen_along_root, other = next.start().seen_along_root;
    // Sides of 5 and 6 meet at 5.5, while a strand whose root is a point takes over its
    // neighbour's.
    const Triangle common = between(mine, other, root.is_point() ? 1 : next.root.is_point() ? 0 : 0.5); // corners yield
    for (const int k : {0, 1, 2}) {
        // Added to earlier corrections, as the sections just read already contain those. at_share
        // lets each fade out towards the other end.
        m_yielded[1][k] += common[k] - mine[k];
        next.m_yielded[0][k] += common[k] - other[k];
    }
}
} // namespace KYR::Weld::Fillet
