// Compares the walls of tubes, beams and other members that meet end to end.
#include "host/geometry/curve.h"
#include "weld/kinds/joint/in_line.h"
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/walls.h"

namespace KYR::Weld::Joints {
// By how much the second one lies farther out. Nothing where they don't run beside each other and look the same way.
static std::optional<double> step_between(Scene& scene, const Beside& a, const Beside& b, double gap) {
    const bool is_first = !IsLess(LengthOf(b.edge), LengthOf(a.edge));
    const Beside &shorter = is_first ? a : b, &longer = is_first ? b : a;
    const Point3 p = scene.MidPoint(shorter.edge), q = BV_range(scene(longer.edge), p).a.point;
    const Vector3 out = scene.Normal(shorter.face, p), way = q - p;
    const double step = dot(way, out);
    if (dot(out, scene.Normal(longer.face, q)) < std::cos(45 * degrees) || length(way - out * step) > gap + fine)
        return std::nullopt;
    return is_first ? step : -step;
}
// Their sides are parallel to one axis. Those of a plate are parallel to many.
static bool have_one_axis(Scene& scene, const std::vector<Beside>& sides) {
    constexpr double straight = 0.0175, least = 0.2; // sines of angles
    std::vector<Vector3> normals;
    for (const auto& [edge, face] : sides) {
        const CurveEvaluator curve(scene(edge));
        for (const double share : {0.2, 0.5, 0.8}) normals.push_back(scene.Normal(face, curve.at_share(share).point));
    }
    Vector3 axis{};
    for (const Vector3& a : normals)
        for (const Vector3& b : normals)
            if (const Vector3 across = cross(a, b); length(across) > length(axis)) axis = across;
    if (length(axis) < least) return false;
    VEC3_unitize(axis);
    return std::ranges::all_of(normals, [&](const Vector3& n) { return std::abs(dot(n, axis)) < straight; });
}
struct Wall { // with what goes on from it: the other member may have it in several pieces
    Beside side;
    std::vector<Beside> next{};
    double thickness = 0, its = 0, step = HUGE_VAL;

    bool IsAlike(const Wall& w) const {
        return std::max(std::abs(thickness - w.thickness), std::abs(its - w.its)) < fine;
    }
};
// At least a half of the thinner one rests on the other.
static std::optional<Wall> wall_in_line(Scene& scene, const Beside& side, const std::vector<Beside>& others,
                                        double gap) {
    Wall wall{side};
    for (const Beside& other : others)
        if (const auto step = step_between(scene, side, other, gap);
            step && std::abs(*step) < std::abs(wall.step) + fine) {
            if (std::abs(*step) < std::abs(wall.step) - fine) wall.next.clear();
            wall.next.push_back(other);
            wall.step = *step;
        }
    if (wall.next.empty()) return std::nullopt;
    wall.thickness = WallBehind({side.edge});
    wall.its = WallBehind({wall.next[0].edge});
    const double step_behind = wall.step - wall.its + wall.thickness;
    const bool goes_on =
        std::min(std::abs(wall.step), std::abs(step_behind)) <= std::min(wall.thickness, wall.its) / 2 - fine;
    return goes_on && !IsEnd({wall.next[0].face}) ? std::optional(wall) : std::nullopt;
}
// A plate that stands on another may be flush with it on two opposite sides, too.
static bool may_be_in_line(Scene& scene, const Foot& first, const Foot& second, const std::vector<Beside>& others,
                           double gap) {
    std::vector<Beside> near = SidesBeside(first.faces, EdgesOf(first.faces));
    if (near.empty() || others.empty()) return false; // a ball has no edges
    const auto widest_wall = [](const Pieces& end) {
        return AreaOf(end) / LengthOf(std::ranges::max(EdgesOf(end), {}, LengthOf));
    };
    const double reach = gap + std::min(widest_wall(first.faces), widest_wall(second.faces));
    std::erase_if(near, [&](const Beside& side) {
        return std::ranges::none_of(others, [&](const Beside& other) {
            return scene.MayBeWithin(side.edge, other.edge, reach) && step_between(scene, side, other, gap);
        });
    });
    return have_one_axis(scene, near);
}
std::vector<FlushFaces> FindWallsInLine(Scene& scene, const Foot& first, const Foot& second, double gap) {
    const std::vector<Beside> others = SidesBeside(second.faces, EdgesOf(second.faces));
    if (!may_be_in_line(scene, first, second, others, gap)) return {};
    const std::vector<Beside> outside =
        SidesBeside(first.faces, OneSideOfEachWall(scene, first.faces, OutlineOf(first.faces)));
    if (!have_one_axis(scene, outside)) return {};
    std::vector<Wall> walls;
    std::vector<Beside> sides = outside;
    double metal = 0, its = 0;
    for (const Beside& side : outside) {
        const auto wall = wall_in_line(scene, side, others, gap);
        if (!wall) return {};
        metal += wall->thickness * LengthOf(side.edge);
        for (const Beside& next : wall->next) {
            its += wall->its * LengthOf(next.edge);
            sides.push_back(next);
        }
        walls.push_back(*wall);
    }
    const bool is_solid = metal > 1.9 * AreaOf(first.faces) || its > 1.9 * AreaOf(second.faces); // seen from all sides
    if (is_solid || !have_one_axis(scene, sides)) return {};
    for (Wall& corner : walls) // a rolled tube has another thickness there, and is welded all round
        for (const Wall& flat : walls)
            if (!BVP_FACE_is_planar(scene(corner.side.face)) && BVP_FACE_is_planar(scene(flat.side.face)) &&
                ShareOne(EdgesOf(corner.side.face), EdgesOf(flat.side.face)))
                std::tie(corner.thickness, corner.its) = std::tie(flat.thickness, flat.its);
    std::ranges::stable_sort(walls, std::greater(), &Wall::thickness); // flanges are welded before the web between them
    std::vector<FlushFaces> found;
    for (auto rest = walls.begin(); rest != walls.end();) {
        const Wall widest = *rest;
        const auto others = std::stable_partition(rest, walls.end(), [&](const Wall& w) { return w.IsAlike(widest); });
        found.emplace_back();
        for (; rest != others; ++rest)
            for (const Beside& next : rest->next)
                found.back().Add({{rest->side.face}, {next.face}, std::abs(rest->step)});
    }
    return found;
}
} // namespace KYR::Weld::Joints
