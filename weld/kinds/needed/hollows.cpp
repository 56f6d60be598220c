// Looks round a corner between two plates, and how far it is to their surfaces there.
#include "weld/kinds/needed/hollows.h"
#include "host/math/unit.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Needed {
// Whether the surface of the plates is all round a place, in a plane.
double Hollows::widest_round(const Point3& p, const Vector3& axis, const Vector3& x, std::initializer_list<int> plates,
                             double skew) const {
    const Vector3 y = cross(axis, x);
    double widest = 0;
    for (int i = 0; i < 16 && widest < HUGE_VAL; ++i) {
        const double angle = i * std::numbers::pi / 8 + skew;
        double way = HUGE_VAL;
        for (const int plate : plates)
            way = std::min(way, m_plates[plate]->way_to_surface(p, x * std::cos(angle) + y * std::sin(angle)));
        widest = std::max(widest, way);
    }
    return widest;
}
// Where all walls rise to: that of a cone leans, and from an end that is cut aslant the way into a wall does.
Vector3 Hollows::axis_of(const Spot& s, int plate) const {
    const Vector3 axis = s.side[plate]->axis().value_or(s.way[plate]);
    return dot(axis, s.way[plate]) < 0 ? -axis : axis;
}
// Of the hole of a plate, or the hollow of a tube, some way up its wall.
double Hollows::width_at(const Spot& s, int plate, double above) const {
    const Vector3 axis = axis_of(s, plate), up = square_to(s.normal[plate], axis);
    if (m_plates[plate]->way_to_surface(s.at, up) < above) return HUGE_VAL;
    Vector3 aside = cross(s.along, axis);
    VEC3_unitize(aside);
    return widest_round(s.at + up * above, axis, aside, {plate}, 0.03); // beside the borders of triangles
}
double Hollows::width_of_tube(const Spot& s, int plate, const std::array<double, 3>& heights) const {
    double width = HUGE_VAL;
    for (const double above : heights) width = std::min(width, width_at(s, plate, above));
    return width;
}
bool Hollows::is_in_tube(const Spot& s, int plate) const { return width_of_tube(s, plate, m_upTube) < HUGE_VAL; }
// Somewhere along its inner wall the plate goes all round, even if it is slotted for a gusset or ends in a mitre.
bool Hollows::is_closed_alone(const Spot& s, int plate) const {
    return std::ranges::any_of(std::array{s.way[plate], s.along}, [&](const Vector3& axis) {
        return IsWallOfHole(*m_plates[plate], *s.side[plate], axis);
    });
}
bool Hollows::is_in_reach(const Run& r, When when) const {
    tag_list first;
    if (when == When::before_others)
        first = m_search.first_plates(m_plates, std::array{r.place(0.25).at, r.place(0.5).at, r.place(0.75).at});
    const bool is_ring = distance(r.places.front().at, r.places.back().at) < 1.5 * r.places.front().length;
    return is_mostly(is_ring, [&](double share) {
        const Spot& s = r.place(share);
        const Vector3 up = s.way[0] + s.way[1];
        return first.empty() ? m_search.is_open_to(s.at, up, s.along) : m_search.is_open_to(s.at, up, s.along, first);
    });
}
// The other plate closes it. Nobody fills a washer above the hole for its bolt.
bool Hollows::has_bottom(const Spot& s, int plate) const {
    const double width = m_plates[plate]->way_to_surface(s.at, s.normal[plate]);
    return m_plates[1 - plate]->way_to_surface(s.at + s.normal[plate] * (width / 2), -s.way[plate]) < 2 * m_fit.leg;
}
Hollow Hollows::of(const Run& r) {
    const Hollow amid = at(r);
    return amid.inside == at(r.place(0.3)).inside ? amid : at(r.place(0.7));
}
Hollow Hollows::at(const Spot& s) {
    if (const double width = widest_round(s.at, s.along, s.normal[0], {0, 1}, 0); !is_at_most(for_a_welder, width)) {
        const bool is_between_walls =
            s.standing >= 0 && m_plates[1 - s.standing]->way_to_surface(s.at, s.way[s.standing]) < HUGE_VAL;
        const bool is_tube = !is_between_walls && (is_closed_alone(s, 0) || is_closed_alone(s, 1));
        return {is_tube ? Inside::tube : Inside::hollow, width};
    }
    if (s.standing < 0) return {};
    const auto hole_in = [&](int plate, double width) {
        return Hollow{has_bottom(s, plate) ? Inside::hole : Inside::tube, width};
    };
    if (const int ground = 1 - s.standing; !s.side[ground]->is_flat)
        if (const double width = width_at(s, ground, 0); is_at_most(width, for_a_screw)) return hole_in(ground, width);
    const Stand& stand = m_stands.of(s);
    const Loop* outline = stand.outline;
    const bool is_closed = outline && outline->is_hole();
    double width = width_of_tube(s, s.standing, m_upTube);
    if (is_closed) width = std::min(width, 4 * outline->area / -outline->length);
    if (width == HUGE_VAL) return {};
    if (is_closed && !outline->is_upright)
        if (const double least = RectangleLike(-outline->area, outline->length).thickness;
            is_at_most(least, for_a_screw))
            return stand.is_at_small_hole() ? hole_in(s.standing, least) : Hollow{Inside::tube, least};
    if (is_at_most(for_a_welder, width) || !(is_closed || is_closed_alone(s, s.standing)))
        return {Inside::hollow, width}; // or behind a lip
    // Over the wall a torch gets down to the far side without standing steeply. One that narrows upwards hides that.
    const bool is_free_above = m_plates[s.standing]->way_to_surface(s.at, s.way[s.standing]) == HUGE_VAL,
               is_low = is_closed && is_free_above &&
                        width_of_tube(s, s.standing, {0.4 * width, width, 2.5 * width}) == HUGE_VAL;
    return {is_low ? Inside::ring : Inside::tube, width};
}
} // namespace KYR::Weld::Needed
