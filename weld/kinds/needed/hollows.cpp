// Looks round a corner between two plates.
#include "weld/kinds/needed/hollows.h"
#include "host/math/unit.h"
#include <algorithm>

namespace KYR::Weld::Needed {
bool Hollows::is_in_reach(const Run& r, When when) const {
    tag_list first;
    if (when == When::before_others)
        first = m_search.first_plates(m_plates, std::array{r.place(0.25).at, r.place(0.5).at, r.place(0.75).at});
    const bool is_ring = distance(r.places.front().at, r.places.back().at) < 1.5 * r.places.front().length;
    return is_mostly(is_ring, [&](double share) {
        const Spot& s = r.place(share);
        return m_search.is_open_to(s.at, s.way[0] + s.way[1], s.along, first);
    });
}
// Somewhere along that wall the plate goes all round, even if it is slotted for a gusset or ends in a mitre.
Rectangle Hollows::hole_in(const Spot& s, int plate) const {
    const Side& wall = *s.side[plate];
    if (plate == 1 - s.standing && m_plates[plate]->way_to_surface(s.at, s.normal[plate]) == HUGE_VAL) return endless;
    const Rectangle up = HoleBehind(*m_plates[plate], wall, wall.axis().value_or(s.way[plate]));
    return up.length < HUGE_VAL ? up : HoleBehind(*m_plates[plate], wall, s.along);
}
// Over a low wall a torch gets down to the far side without standing steeply.
bool Hollows::is_deep(const Spot& s, int plate, const Rectangle& hole) const {
    const Vector3& up = plate == s.standing ? s.normal[1 - plate] : s.way[plate]; // its wall may lean
    return m_plates[plate]->way_to_surface(s.at + up * (0.4 * hole.length), square_to(up, s.normal[plate])) < HUGE_VAL;
}
// Nobody fills a washer above the hole for its bolt.
bool Hollows::has_bottom(const Spot& s) const {
    const Vector3& into = s.normal[s.standing];
    const double width = m_plates[s.standing]->way_to_surface(s.at, into);
    return m_plates[1 - s.standing]->way_to_surface(s.at + into * (width / 2), -s.way[s.standing]) < HUGE_VAL;
}
} // namespace KYR::Weld::Needed
