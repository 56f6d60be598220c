// Cuts plates a little above what they stand on.
#include "weld/kinds/needed/stands.h"
#include "host/math/unit.h"
#include <algorithm>

namespace KYR::Weld::Needed {
const Stand& Stands::of(const Spot& s) {
    const Stand* stand = above(s, s.face[s.standing]);
    if (!stand)
        if (const auto low = low_side(s)) stand = above(s, *low);
    return stand ? *stand : m_none;
}
const Stand* Stands::above(const Spot& s, int side) {
    const Vector3& up = s.normal[1 - s.standing];
    std::vector<Cutting>& known = m_known[{s.standing, s.face[1 - s.standing]}];
    for (double above = m_fit.leg / 2; above > m_fit.leg / 20; above /= 3) { // it may be very thin
        const Point3 p = s.root + up * above;
        auto own = std::ranges::find_if(known, [&](const Cutting& k) { // on a rounding each place has its own
            return dot(k.up, up) > 0.985 && std::abs(dot(p - k.on, k.up)) < above / 2;
        });
        if (own == known.end())
            own = known.insert(own, {p, up, std::make_unique<Outline>(*m_plates[s.standing], p, up), {}});
        if (const Loop* loop = own->outline->at(p, side)) {
            const auto [stand, is_new] = own->stands.try_emplace(loop, Stand{loop, own->outline.get()});
            if (is_new) stand->second.covered = covered(*loop, s, up * above);
            return &stand->second;
        }
    }
    return nullptr;
}
// The toe of an angle is flat for a little way, and then round.
std::optional<int> Stands::low_side(const Spot& s) const {
    const Skin& plate = *m_plates[s.standing];
    const int side = s.face[s.standing];
    const auto is_at_root = [&](int f) {
        const auto near = plate.nearest(f, s.root, m_fit.play());
        return near && dot(near->normal, s.way[s.standing]) > -hardly;
    };
    if (plate.is_flat(side) || is_at_root(side)) return {};
    for (int f = 0; f < plate.faces(); ++f)
        if (plate.hang_together(f, side) && is_at_root(f)) return f;
    return {};
}
double Stands::end_crossed(const Spot& s, int plate) const {
    if (!m_plates[plate]->is_flat(s.face[plate])) return 0;
    const Vector3& out = s.normal[plate];
    const double off = dot(s.root - m_plates[plate]->nearest(s.face[plate], s.root, HUGE_VAL)->point, out);
    const Point3 below = s.root - out * (off + m_fit.leg / 20); // also where the face ends before, and in thin walls
    const Outline end(*m_plates[plate], below, out);
    constexpr double aslant = 0.45; // as that of a stair's string
    const Loop* outline = end.at(below);
    if (!outline || length(outline->across) > 0) return end_crossed(s, outline, aslant);
    // That of a profile or a folded sheet is as narrow as its wall.
    const auto way = [&](const Vector3& along) { return m_plates[plate]->way_to_surface(below, along); };
    const double wall = way(s.along) + way(-s.along);
    return RectangleLike(outline->area, outline->length).is_of_plate() && is_at_most(wall, slim * m_fit.leg) ? wall : 0;
}
double Stands::end_crossed(const Spot& s, const Loop* plate, double across) const {
    const bool is_end =
        plate && is_at_most(plate->thickness, slim * m_fit.leg) && std::abs(dot(s.along, plate->across)) > across;
    return is_end ? plate->thickness : 0;
}

// Its foot is rounded, too.
std::optional<int> Stands::round_foot(const Spot& s, const Vector3& up) const {
    const Skin& plate = *m_plates[s.standing];
    for (int f = 0; f < plate.faces(); ++f)
        if (!plate.is_flat(f))
            if (const auto foot = plate.nearest(f, s.root, m_fit.leg / 4);
                foot && dot(foot->normal, up) < -mostly * length(up))
                return f;
    return {};
}
double Stands::covered(const Loop& loop, const Spot& s, const Vector3& up) const {
    const Skin &plate = *m_plates[s.standing], &ground = *m_plates[1 - s.standing];
    if (const int below = s.face[1 - s.standing]; !ground.is_flat(below)) {
        const auto foot = round_foot(s, up);
        const double gap = m_fit.most_play(); // no shell stands on its fin
        const bool rests =
            foot ? plate.share_near(*foot, ground, gap) > ground.share_near(below, plate, gap) / 4 : loop.is_upright;
        return rests ? loop.length : 0;
    }
    const Box3 near = FACETOPS_increase_box_3d(ground.plate().box, m_fit.most_play());
    double rests = 0;
    for (const Cut& c : loop.cuts) { // of a long plate only what lies there is asked
        const Point3 start = c.from - up, end = c.to - up;
        const Vector3 along = unit(end - start);
        const double from = way_into_box(near, start, along),
                     to = distance(start, end) - way_into_box(near, end, -along);
        if (!(from < to)) continue;
        const Steps steps(to - from, std::max(m_fit.leg / 2, (to - from) / 50));
        for (int i = 0; i < steps.count; ++i) {
            const Point3 p = start + along * (from + steps.middle(i));
            if (ground.is_near(p, m_fit.most_play()) && plate.is_near(p, m_fit.most_play() + 2 * length(up)))
                rests += steps.length; // its edges may be rounded
        }
    }
    return rests;
}
} // namespace KYR::Weld::Needed
