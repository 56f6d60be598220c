// Points on the lines of a weld that belong together.
#include "weld/fillet/strand.h"
#include <algorithm>

namespace KYR::Weld::Fillet {

// Finds the places on the root and the toes that lie in one section, and cuts strands so that this
// relation holds in their parts. A share counts along the root's parameters, and place_on_toe()
// turns it into a toe parameter by way of the feet that the constructor works out. Both at_share()
// and part() use it, so a cut ends in the same section that at_share() gives there.
double Rail::parameter_at(double length) const {
    return std::clamp(m_line->parameter_at(m_line->length(m_line->first(), m_from) + length), m_from, m_to);
}
Point3 Rail::at_share(double share) const {
    if (share <= 0) return start();
    if (share >= 1) return end();
    return m_line ? m_line->at(parameter(share)).point : m_point;
}
double Rail::closest(const Point3& p) const { return std::clamp(m_line->closest(p).parameter, m_from, m_to); }
BV_list Rail::curves() const { return m_line ? m_line->curves(m_from, m_to) : BV_list{}; }

Vector3 Section::normal() const {
    Vector3 n = cross(toe[0] - root, toe[1] - root);
    VEC3_unitize(n, 1e-30);
    return n;
}

static Rail feet_of(const Rail& root, const Rail& toe) {
    if (root.is_point() || root.is_ring() || toe.is_point()) return root;
    const double from = root.closest(toe.start()), to = root.closest(toe.end());
    // Feet that coincide or run backwards give no usable stretch, so the whole root serves
    // instead.
    return from < to ? root.part(from, to) : root;
}
Strand::Strand(BV_ENTITY_t e, double a, const Rail& r, const std::array<Rail, 2>& t, std::vector<tag_t> o)
    : edge(e), at(a), root(r), toe(t), origins(std::move(o)), m_feet{feet_of(r, t[0]), feet_of(r, t[1])} {}

double Strand::place_on_toe(int side, double share) const {
    const Rail &t = toe[side], &feet = m_feet[side];
    if (feet.is_point()) return t.parameter(share);
    const double foot = feet.parameter(share);
    const Point3 p = feet.line().at(foot).point;
    // The toe's own parameter at this share stands when the section plane misses the stretch; of
    // several hits within it, the one nearest to the foot wins.
    double nearest = 1e300, place = t.parameter(share);
    for (const CurveHit& h : t.line().cut(p, feet.line().tangent(foot), 1e-7))
        if (h.parameter >= t.from() && h.parameter <= t.to() && h.distance < nearest) {
            nearest = h.distance;
            place = h.parameter;
        }
    return place;
}

Section Strand::at_share(double share) const {
    if (share <= 0) return start();
    if (share >= 1) return end();
    Section s{root.at_share(share), {}};
    for (const int k : {0, 1})
        s.toe[k] = toe[k].is_point() ? toe[k].start() : toe[k].line().at(place_on_toe(k, share)).point;
    return s;
}

Strand Strand::part(double from, double to) const {
    const auto cut = [&](const Rail& r) { return r.is_point() ? r : r.part(r.parameter(from), r.parameter(to)); };
    Strand s = *this;
    s.root = cut(root);
    // A strand at 40 whose first 10 are cut off is then at 50; a corner keeps its place.
    if (!root.is_point()) s.at += root.line().length(root.from(), s.root.from());
    for (const int k : {0, 1}) {
        // The feet are cut by the same shares, not worked out anew, so sections lean as they did
        // in the whole strand.
        s.m_feet[k] = cut(m_feet[k]);
        if (!toe[k].is_point())
            s.toe[k] = toe[k].part(from <= 0 ? toe[k].from() : place_on_toe(k, from),
                                   to >= 1 ? toe[k].to() : place_on_toe(k, to));
    }
    return s;
}
} // namespace KYR::Weld::Fillet
