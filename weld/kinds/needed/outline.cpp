// Puts the stretches together in which a plane cuts the faces of a plate.
#include "weld/kinds/needed/outline.h"
#include <algorithm>
#include <numeric>

namespace KYR::Weld::Needed {
static std::vector<Loop> loops_of(const std::vector<Cut>& cuts, const Vector3& up) {
    constexpr double beside = 5e-5; // faces are divided each for itself
    std::vector<Box3> starts, ends;
    for (const Cut& c : cuts) starts.push_back({c.from, c.from}), ends.push_back({c.to, c.to});
    std::vector<int> group(cuts.size());
    std::iota(group.begin(), group.end(), 0);
    const auto root = [&](int i) {
        while (group[i] != i) i = group[i] = group[group[i]];
        return i;
    };
    BoxTree::each_near_pair(
        BoxTree(ends), BoxTree(starts), [] { return beside; }, [&](int i, int j) { group[root(i)] = root(j); });
    std::vector<Loop> all(cuts.size());
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        const Cut& c = cuts[i];
        Loop& loop = all[static_cast<std::size_t>(root(static_cast<int>(i)))];
        loop.cuts.push_back(c);
        grow(loop.box, c.from);
        grow(loop.box, c.to);
        loop.length += distance(c.from, c.to);
        loop.area += dot(up, cross(c.from - cuts[0].from, c.to - cuts[0].from)) / 2;
    }
    std::erase_if(all, [](const Loop& l) { return l.cuts.empty(); });
    return all;
}
static bool lies_in(const Box3& a, const Box3& b) {
    return FACETOPS_ask_is_pt_in_box_3d(a.lo, b) && FACETOPS_ask_is_pt_in_box_3d(a.hi, b);
}

static Vector3 diagonal_of(const Loop& loop) {
    const auto farthest = [&](const Point3& from) {
        return std::ranges::max(loop.cuts, {}, [&](const Cut& c) { return distance(c.from, from); }).from;
    };
    const Point3 end = farthest(loop.cuts[0].from);
    return farthest(end) - end;
}
// Most of the border of a plate runs along it.
static Vector3 way_along(const Loop& loop) {
    Vector3 along = diagonal_of(loop);
    for (int i = 0; i < 5; ++i) {
        const Vector3 near = std::exchange(along, {});
        for (const Cut& c : loop.cuts) // as long together, in however many cuts
            along = along + (c.to - c.from) * (dot(c.to - c.from, near) / distance(c.from, c.to));
        VEC3_unitize(along);
    }
    return along;
}

Outline::Outline(const Skin& plate, const Point3& on_plane, const Vector3& up)
    : m_loops(loops_of(plate.cut(on_plane, up), up)) {
    for (Loop& loop : m_loops) {
        if (loop.is_hole()) continue;
        double area = loop.area, round = loop.length;
        std::vector<Loop*> holes;
        for (Loop& hole : m_loops)
            if (hole.is_hole() && lies_in(hole.box, loop.box)) {
                holes.push_back(&hole);
                area += hole.area, round += hole.length;
            }
        loop.is_upright = plate.volume() > 4 * area * area / round;
        for (Loop* hole : holes) hole->is_upright = loop.is_upright;
        Rectangle section = RectangleLike(area, round);
        double upright = 0; // the rounding beside a flat side leans only there
        for (const Cut& c : loop.cuts)
            upright += distance(c.from, c.to) * (plate.is_flat(c.face) ? length(cross(up, c.normal)) : 1) / loop.length;
        const bool is_straight = section.length < 1.1 * length(diagonal_of(loop));
        loop.thickness = section.thickness *= upright; // a plate that leans is thinner than its foot
        const double height =
            plate.volume() / area; // of a bar, whatever side it turns to the other plate, two are small
        if (is_straight && section.is_of_plate() && Rectangle{height, loop.thickness}.is_of_plate())
            loop.across = cross(up, way_along(loop));
    }
}
const Loop* Outline::at(const Point3& p, std::optional<int> face) const {
    const Loop* nearest = nullptr;
    double least = HUGE_VAL;
    for (const Loop& loop : m_loops)
        for (const Cut& c : loop.cuts) {
            if (face && c.face != *face) continue;
            if (const double d = distance(p, nearest_between(c.from, c.to, p)); d < least) least = d, nearest = &loop;
        }
    return nearest;
}
bool Skin::is_wall_of_hole(int face, const Vector3& axis) const {
    const auto part = [](double x) { return std::lround(x * 1e7); };
    const auto [known, is_new] = m_wallsOfHoles.try_emplace({face, part(axis.x), part(axis.y), part(axis.z)});
    if (!is_new) return known->second;
    const auto [low, high] = ends_of(face, axis);
    return known->second = std::ranges::any_of(std::array{0.5, 0.1, 0.9, 0.3, 0.7}, [&](double share) {
               return std::ranges::any_of(loops_of(cut(low + (high - low) * share, axis), axis), [&](const Loop& l) {
                   return l.is_hole() && std::ranges::count(l.cuts, face, &Cut::face) > 0;
               });
           });
}
} // namespace KYR::Weld::Needed
