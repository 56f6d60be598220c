// Cuts plates a little above what they stand on.
#include "weld/kinds/needed/stands.h"
#include "host/math/unit.h"
#include <algorithm>

namespace KYR::Weld::Needed {
// Finds the outline of a plate where it stands on another, and how much of it rests there.
// Stands::at cuts the plate a little above the ground, feet_of makes a foot of each loop, and the
// one that the asked side ends in is chosen. Only then does covered measure what rests, and the
// result stays with the foot for later spots. Outlines are kept in lists, so that a foot handed
// out stays in place when others are added. HoleBehind and HoleIn cut by themselves, to measure
// the hole that a wall belongs to.
static bool lies_in(const Box3& a, const Box3& b) {
    return FACETOPS_ask_is_pt_in_box_3d(a.lo, b) && FACETOPS_ask_is_pt_in_box_3d(a.hi, b);
}

static Vector3 diagonal_of(const Skin::Loop& loop) {
    const auto farthest = [&](const Point3& from) {
        return std::ranges::max(loop.cuts, {}, [&](const Skin::Cut& c) { return distance(c.from, from); }).from;
    };
    // The start is arbitrary, so the first search only leads to an end, and the second goes from
    // there to the other. The loop needs at least one cut, and the direction may come out either
    // way round.
    const Point3 end = farthest(loop.cuts[0].from);
    return farthest(end) - end;
}
static std::vector<Foot> feet_of(const Plate& plate, const Point3& on_plane, const Vector3& up) {
    std::vector<Foot> feet = each(plate.loops(on_plane, up), [](const Skin::Loop& l) { return Foot{l}; });
    bool is_upright = false;
    for (Foot& foot : feet) {
        foot.diagonal = diagonal_of(foot);
        if (foot.is_hole()) continue;
        double area = foot.area, round = foot.length;
        // The area of a hole is negative, so adding it takes it away, while its border adds to the
        // whole.
        for (const Foot& hole : feet)
            if (hole.is_hole() && lies_in(hole.box, foot.box)) area += hole.area, round += hole.length;
        // Compares height with four times area by border, about twice the thickness for a long
        // foot: 0.2 by 0.01 needs more than 0.019. One such foot makes the whole plate upright.
        is_upright |= plate.volume > 4 * area * area / round;
        Rectangle section = RectangleLike(area, round);
        // A tube unrolls into a long thin rectangle, too. One 0.1 across gives a length of about
        // 0.3, far more than its diagonal, and so is not straight.
        const bool is_straight = section.length < 1.1 * length(foot.diagonal);
        std::array<double, 2> border{}, upright{}; // along the foot, and at its ends
        for (const Skin::Cut& c : foot.cuts) {
            const double own = distance(c.from, c.to);
            const int is_end = std::abs(dot(c.to - c.from, foot.diagonal)) < mostly * own * length(foot.diagonal);
            border[is_end] += own;
            // Weighs each stretch by the cosine of its lean. A plate that leans by 30 degrees has
            // a foot of 11.5 mm for a thickness of 10 mm, and 0.866 brings it back.
            upright[is_end] +=
                own * (plate.side(c.face).is_flat ? length(cross(up, c.normal)) : 1); // a rounding leans only there
        }
        if (border[0] > 0) section.thickness *= upright[0] / border[0]; // a plate that leans is thinner than its foot,
        if (border[1] > 0) section.length *= upright[1] / border[1];    // and a bar not as long
        foot.thickness = section.thickness;
        const double height = plate.volume / area; // of a bar, whatever side it turns to the other plate, two are small
        foot.is_of_plate = is_straight && section.is_of_plate() && Rectangle{height, foot.thickness}.is_of_plate();
    }
    for (Foot& foot : feet)
        foot.is_upright = is_upright, foot.longest = std::ranges::max(each(feet, &Foot::length)), foot.covered = {};
    return feet;
}
Rectangle HoleBehind(const Plate& plate, const Side& side, const Vector3& axis) {
    double low = HUGE_VAL, high = -HUGE_VAL;
    for (const auto& t : side.triangles())
        for (const Point3& p : {t.a, t.b, t.c})
            low = std::min(low, dot(p - Point3{}, axis)), high = std::max(high, dot(p - Point3{}, axis));
    // Looks outwards from the middle of a stretch, a touch off the wall so as not to meet the wall
    // itself. Where no stretch faces the plate again, it closes round nothing at that height.
    const auto looks_at_plate = [&](const Skin::Cut& c) { // before all loops are sought
        const Vector3 out = square_to(axis, c.normal);
        return plate.way_to_surface(c.from + (c.to - c.from) * 0.5 + out * touching, out) < HUGE_VAL;
    };
    // The middle is tried first, then places towards the ends, so that a slot or a slanted end at
    // one height does not hide the hole.
    for (const double share : {0.5, 0.1, 0.9, 0.3, 0.7}) {
        const Point3 on = Point3{} + axis * (low + (high - low) * share);
        if (std::ranges::any_of(side.cut(on, axis), looks_at_plate))
            for (const Skin::Loop& l : plate.loops(on, axis))
                if (l.is_hole() && l.runs_along(side.place)) return RectangleLike(-l.area, l.length);
    }
    return endless;
}

Rectangle HoleIn(const Plate& own, const Spot& s, int plate) {
    const Side& wall = *s.side[plate];
    // When nothing of the plate lies ahead of the side that the other stands on, no hole can
    // surround it, and the cuts are saved.
    if (plate == 1 - s.standing && own.way_to_surface(s.at, s.normal[plate]) == HUGE_VAL) return endless;
    const auto axis = wall.axis();
    const Rectangle up = HoleBehind(own, wall, axis ? axis->direction : s.way[plate]);
    return up.length < HUGE_VAL ? up : HoleBehind(own, wall, s.along);
}

// ---- how much of it rests on the other ----------------------------------------------------------------------------

const Foot& Stands::at(const Spot& s, const Side& side) {
    const Vector3& up = s.normal[1 - s.standing];
    std::list<Outline>& known = m_known[{s.standing, s.side[1 - s.standing]}];
    // For a leg of 6 mm it cuts at 3, 1 and 0.33 mm, and goes lower only if the side does not show
    // up in the cut.
    for (double above = m_fit.leg / 2; above > m_fit.leg / 20; above /= 3) { // it may be very thin
        const Point3 p = s.root + up * above;
        auto own = std::ranges::find_if(known, [&](const Outline& k) { // on a rounding each place has its own
            // An outline serves again if it faces within about 10 degrees and lies within half the
            // height asked for. One cut at 3 mm is therefore not taken for 1 mm.
            return dot(k.up, up) > 0.985 && std::abs(dot(p - k.on, k.up)) < above / 2;
        });
        if (own == known.end()) own = known.insert(own, {p, up, feet_of(*m_plates[s.standing], p, up)});
        Foot* nearest = nullptr;
        double least = HUGE_VAL;
        for (Foot& foot : own->feet)
            for (const Skin::Cut& c : foot.cuts)
                if (const double d = distance(p, nearest_between(c.from, c.to, p)); c.face == side.place && d < least)
                    least = d, nearest = &foot;
        if (!nearest) continue;
        // Tests whether it was asked, not whether it is zero, so a foot that rests nowhere is not
        // measured again.
        if (!nearest->covered) nearest->covered = covered(*nearest, s, up * above);
        return *nearest;
    }
    // Its length and cover are zero, so it neither lies nor rests.
    return m_none;
}
// Its foot is rounded, too.
const Side* Stands::round_foot(const Spot& s, const Vector3& up) const {
    for (const Side& f : m_plates[s.standing]->sides)
        if (!f.is_flat)
            if (const auto foot = f.nearest(s.root, m_fit.leg / 4);
                foot && dot(foot->normal, up) < -mostly * length(up))
                return &f;
    return nullptr;
}
double Stands::covered(const Foot& border, const Spot& s, const Vector3& up) const {
    const Plate &plate = *m_plates[s.standing], &ground = *m_plates[1 - s.standing];
    if (const Side& below = *s.side[1 - s.standing]; !below.is_flat) {
        const Side* foot = round_foot(s, up);
        const double gap = m_fit.most_play(); // no shell stands on its fin
        // On a curved side it is all or nothing: a rounded foot must have a greater share of its
        // border near the ground than a quarter of the share that the ground has near the plate.
        const bool rests = foot ? foot->share_near(ground, gap) > below.share_near(plate, gap) / 4 : border.is_upright;
        return rests ? border.length : 0;
    }
    // By its area, of which parallel lines across it tell: what hangs over a little rests there, too. So does a cap on
    // the thin wall of a tube, by its border.
    const Box3 near = FACETOPS_increase_box_3d(ground.box, m_fit.most_play() + border.thickness);
    const Vector3 high = unit(up), across = unit(cross(up, border.diagonal));
    const double deep = length(up) + m_fit.most_play();
    double all = 0, rests = 0, held = 0;
    for (const Skin::Cut& c : border.cuts) {
        const Point3 start = c.from - up, end = c.to - up;
        // The lines run across the foot, away from the outer side. In a plain outline they come
        // from both sides, which doubles `all` and `rests` alike and leaves their ratio.
        const Vector3 along = unit(end - start), inwards = across * (dot(across, c.normal) > 0 ? -1 : 1);
        const auto add = [&](double from, double to, bool is_there) {
            const Point3 p = start + up + along * ((from + to) / 2) + inwards * touching;
            const double broad = plate.way_to_surface(p, inwards),
                         area = broad < HUGE_VAL ? length(cross(along, across)) * (to - from) * broad : 0;
            all += area;
            if (!is_there) return;
            const auto rests_at = [&](double share) { // its edges may be rounded
                const Point3 q = share > 0 ? p + inwards * (broad * share) : p;
                return ground.way_to_surface(q, -high) < deep && plate.is_near(q - up, deep + length(up));
            };
            constexpr double step = 0.25;
            bool is_on = rests_at(0);
            if (is_on) held += to - from;
            if (area == 0) return;
            for (double share = step; share <= 1; share += step) {
                double on = share - step, off = share;
                const bool was_on = is_on;
                is_on = rests_at(share);
                if (is_on && !was_on) std::swap(on, off);
                // Between two samples that differ, five halvings find the edge to within 1/32 of a
                // step. If the plate rests up to 0.6 of its breadth, two whole steps and 0.094 of
                // the third add up to 0.594.
                for (int i = 0; i < 5 && is_on != was_on; ++i) (rests_at((on + off) / 2) ? on : off) = (on + off) / 2;
                rests += area * (is_on == was_on ? is_on * step : std::abs(on - (is_on ? share : share - step)));
            }
        };
        const double whole = distance(start, end), from = std::min(way_into_box(near, start, along), whole),
                     to = std::max(whole - way_into_box(near, end, -along), from);
        add(0, from, false), add(to, whole, false); // of a long plate only what lies there is asked
        // No more than 50 steps for a stretch: with a leg of 6 mm, 0.3 m is asked every 6 mm and
        // not every 3.
        const Steps steps(to - from, std::max(m_fit.leg / 2, (to - from) / 50));
        for (int i = 0; i < steps.count; ++i) add(from + i * steps.length, from + (i + 1) * steps.length, true);
    }
    // The greater one counts, so a cap that rests by its border is not judged by its hollow
    // middle. Without any area, the border alone decides.
    return std::max(held, all > 0 ? border.length * rests / all : 0);
}
} // namespace KYR::Weld::Needed
