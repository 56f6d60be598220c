// The faces between which the weld in a corner goes: follows them on from the one below its root, as far as it reaches.
#include "weld/kinds/needed/stands.h"
#include <algorithm>

namespace KYR::Weld::Needed {
constexpr double most_covered = 0.7; // of the border of a face on which a toe may lie

Corner CornerOf(const Runs& group, const Fit& fit) {
    const int first = std::max(0, group[0]->standing);
    const std::vector<Runs> pieces = pieces_of(group);
    Corner corner;
    corner.due = *group[0]->verdict.due;
    std::array<Sides, 2> faces;
    struct Stretched {
        double length = 0; // whatever it stands on
        const Side* toe = nullptr;
    };
    std::map<const Side*, Stretched> sides;
    for (const Runs& piece : pieces) {
        corner.place.length += true_length(piece);
        for (const Run* r : piece) {
            Stretched& side = sides[r->side[first]];
            side.length += r->length, side.toe = r->toe[first];
            for (const int i : both)
                std::ranges::copy_if(r->beside[i], std::back_inserter(faces[i]),
                                     [&](const Side* f) { return !std::ranges::count(faces[i], f); });
        }
    }
    corner.side = each(faces[first], &Side::tag), corner.ground = each(faces[1 - first], &Side::tag);
    for (const auto& [side, all] : sides)
        if (is_missed(all.length, fit.leg, Bare::at_end))
            corner.long_sides.push_back(side->tag), corner.toes.push_back(all.toe->tag);
    corner.place.middle = std::ranges::max(std::ranges::max(pieces, {}, length_of), {}, &Run::length)->at;
    return corner;
}
// The toes may lie beside the face below the root. Where that is rounded, the sides of a post that hang over it belong
// to the weld, too.
std::array<Sides, 2> Stands::faces_round(const Spot& s) {
    std::array<Sides, 2> sides{Sides{s.side[0]}, {s.side[1]}};
    for (const int i : both)
        if (s.toe[i] != s.side[i]) sides[i].push_back(s.toe[i]);
    if (s.standing < 0) return sides;
    const auto go_round = [&](int plate) {
        Sides& own = sides[plate];
        for (std::size_t k = 0; k < own.size(); ++k)
            for (const Side& f : m_plates[plate]->sides)
                if (!std::ranges::count(own, &f) && own[k]->hangs_on(f) && goes_on_in(s, plate, f)) own.push_back(&f);
    };
    const int ground = 1 - s.standing;
    go_round(ground);
    if (!std::ranges::all_of(sides[ground], &Side::is_flat)) go_round(s.standing);
    return sides;
}
bool Stands::goes_on_in(const Spot& s, int plate, const Side& side) {
    const PointNormal near = *side.nearest(s.root);
    const Vector3 &up = s.normal[1 - s.standing], &out = s.normal[s.standing];
    const Point3 top = side.nearest(s.root + up * m_fit.leg)->point;
    const bool rises = dot(top - s.root, up) > m_fit.leg / 4; // unlike a part of the foot that leans
    if (plate != s.standing)
        return (dot(near.normal, up) > hardly || (dot(near.normal, out) < -mostly && rises)) && has_room(plate, side);
    if (!rises || m_plates[1 - plate]->is_near(top, m_fit.play())) return false; // or lies on another wall
    // The inside of an angle's other leg rises from the one that lies there: seen from just behind the border in
    // which all these faces end.
    const Point3 beside = near.point + (near.normal + up) * (m_fit.leg / 20) - out * (m_fit.leg / 100);
    if (m_plates[plate]->way_to_surface(beside, -up) < m_plates[1 - plate]->way_to_surface(beside, -up)) return false;
    const auto is_inside = [&](const Side& f) {
        return HoleBehind(*m_plates[plate], f, s.way[plate]).length < HUGE_VAL;
    };
    return std::abs(dot(near.normal, up)) < mostly && of(s).length > 0 && !at(s, side).is_hole() && !side.is_end() &&
           has_room(plate, side) && (!is_inside(side) || is_inside(*s.side[plate]));
}
// It comes near the other plate, and is not covered by it.
bool Stands::has_room(int plate, const Side& side) const {
    const Plate& other = *m_plates[1 - plate];
    return side.share_near(other, m_fit.leg) > 0 && side.share_near(other, m_fit.most_play()) <= most_covered;
}
} // namespace KYR::Weld::Needed
