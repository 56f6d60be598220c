// Compares the sides beside the ends with which plates and members meet.
#include "weld/kinds/joint/in_line.h"
#include "host/feature/thickness.h"
#include "host/geometry/curve.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "weld/kinds/joint/path.h"
#include "weld/kinds/joint/walls.h"

namespace KYR::Weld::Joints {
void FlushFaces::Add(const FlushFaces& more) {
    AddOnce(first, more.first);
    AddOnce(second, more.second);
    step = std::max(step, more.step);
}

// A side of a plate beside one of its narrow ends. It may consist of several faces, all marked or none.
struct Flank {
    Pieces faces, edges;                        // the edges are those that it shares with the end
    double area = 0, length = 0, thickness = 0; // the last of the plate, at its end
    bool is_mold = false;
};
// What lies beside the end, across one of its edges.
struct Beside {
    Piece edge, face;
};
static std::vector<Beside> beside(const Pieces& end, const Pieces& edges) {
    std::vector<Beside> all;
    for (const Piece& edge : edges)
        for (const Piece& face : AdjacentFaces({edge}, end)) all.push_back({edge, face});
    return all;
}
static std::vector<Beside> faces_beside(const Piece& end) { return beside({end}, EdgesOf(end)); }
// Where a plate is bevelled from both sides, or its edges are broken, its own sides lie beyond the bevels.
static std::vector<Beside> faces_beyond_bevels(Scene& scene, const Piece& end) {
    const auto is_bevel = [&](const Beside& b) {
        return !IsSmooth(b.edge) && dot(scene.Normal(b.face), scene.Normal(end)) > 0.1;
    };
    std::vector<Beside> all;
    for (const Beside& bevel : faces_beside(end))
        for (const Beside& beyond : is_bevel(bevel) ? faces_beside(bevel.face) : std::vector<Beside>{})
            if (beyond.face != end && std::abs(LengthOf(beyond.edge) - LengthOf(bevel.edge)) < fine &&
                AreaOf({beyond.face}) > AreaOf({bevel.face}))
                all.push_back(beyond);
    return all;
}
// Marked ones, or those of a plate: the end of a profile has several walls, and that of a short block no broad side. A
// disc is four times as broad as its area is by the length of its border.
static std::vector<Flank> flanks_of(const Piece& end, const std::vector<Beside>& faces, const Marks& marks) {
    constexpr double walls = 1.25, broad = 1.5;
    std::vector<Flank> flanks;
    for (const auto& [edge, face] : faces) {
        const bool is_mold = marks.IsMold(face) || HasAttributeValue(face.entity, "MK_PLATE_CHAMFER", "PlateChamfer");
        Flank flank{{face}, {edge}, AreaOf({face}), LengthOf(edge), 0, is_mold};
        const Pieces borders = Those(EdgesOf(face), [&](const Piece& e) { return e != edge && IsSmooth(e); });
        std::erase_if(flanks, [&](const Flank& other) {
            const bool is_same = Has(other.faces, face);
            if (other.is_mold != is_mold || (!is_same && !ShareOne(borders, EdgesOf(other.faces)))) return false;
            AddOnce(flank.faces, other.faces);
            AddOnce(flank.edges, other.edges);
            flank.area = other.area + (is_same ? 0 : flank.area);
            flank.length += other.length;
            return true;
        });
        flanks.push_back(std::move(flank));
    }
    const double area = AreaOf({end});
    for (Flank& f : flanks) f.thickness = area / f.length;
    double round = 0;
    for (const Piece& edge : EdgesOf(end)) round += IsSeam(edge) ? 0 : LengthOf(edge);
    std::erase_if(flanks, [&](const Flank& f) {
        const bool is_disc = CurveEvaluator(PX_ask_ptag_of_ky_eid(f.edges[0].entity)).closed(fine);
        return !f.is_mold && (f.area * (is_disc ? 4 : 1) < broad * area || f.thickness > walls * f.length ||
                              round > walls * 2 * (f.length + f.thickness));
    });
    return flanks;
}
// The rings of mitred tubes look the same way above and below their corner, and apart beside it.
static bool go_on_all_along(Scene& scene, const Flank& a, const Flank& b, double same_way, double reach) {
    return std::ranges::all_of(a.edges, [&](const Piece& edge) {
        const CurveEvaluator curve(scene(edge));
        return std::ranges::all_of(std::array{0.2, 0.5, 0.8}, [&](double share) {
            const Point3 p = curve.at(curve.parameter_at(share * curve.length())).point;
            const BV_range_r there = BV_range(scene(b.edges), p, {reach});
            return !there || dot(scene.Nearest(a.faces, p)->normal, scene.Nearest(b.faces, there.a.point)->normal) >
                                 same_way - 1e-9;
        });
    });
}
static constexpr Vector3 upwards{0.01, 0.1, 1}; // of two sides of a wall one is a little higher, too
// Of the sides that look the same way all that are marked on both, then those that are flush, or lie at most half a
// plate apart; of several the largest, and of equal ones those below, so that all bevels of a deck open upwards.
static FlushFaces flush_flanks(Scene& scene, const std::vector<Flank>& firsts, const std::vector<Flank>& seconds,
                               const Point3& near) {
    std::array<double, 4> best{};
    FlushFaces found;
    for (const Flank& a : firsts)
        for (const Flank& b : seconds) {
            const BV_range_r here = BV_range(scene(a.edges), near), there = BV_range(scene(b.edges), near);
            const Vector3 normal = scene.Nearest(a.faces, here.a.point)->normal;
            const double step = std::abs(dot(normal, there.a.point - here.a.point));
            const int molds = a.is_mold + b.is_mold;
            const double same_way = molds > 0 ? std::cos(45 * degrees) : 1 - 1e-9;
            if (dot(normal, scene.Nearest(b.faces, there.a.point)->normal) < same_way ||
                step > std::min(a.thickness, b.thickness) / 2 - fine ||
                !go_on_all_along(scene, a, b, same_way, distance(here.a.point, there.a.point) + fine))
                continue;
            const std::array ranks{double(molds), -std::round(step / fine), std::round((a.area + b.area) / fine),
                                   -dot(normal, upwards)};
            if (found && molds == 2 && best[0] == 2) {
                found.Add({a.faces, b.faces, step});
                continue;
            }
            if (found && ranks <= best) continue;
            best = ranks;
            found = {a.faces, b.faces, step};
        }
    return found;
}
enum class Sides { beside_ends, beyond_bevels }; // the latter also where plates are bevelled, or their edges are broken
static FlushFaces flush_sides(Scene& scene, const Marks& marks, const Pieces& firsts, const Pieces& seconds, double gap,
                              Sides sides) {
    const auto flanks = [&](const Piece& end, const std::vector<Beside>& beyond) {
        std::vector<Beside> faces = faces_beside(end);
        std::ranges::copy(beyond, std::back_inserter(faces));
        return flanks_of(end, faces, marks);
    };
    const auto beyond_bevels = [&](const Piece& end) {
        return sides == Sides::beyond_bevels ? faces_beyond_bevels(scene, end) : std::vector<Beside>{};
    };
    FlushFaces flush;
    for (const Piece& first : firsts)
        for (const Piece& second : seconds) {
            const std::vector<Beside> a = beyond_bevels(first), b = beyond_bevels(second);
            if (sides == Sides::beyond_bevels && a.empty() && b.empty()) continue; // most ends have no bevels
            if (const BV_range_r meeting = scene.Range(first, second, gap))
                flush.Add(flush_flanks(scene, flanks(first, a), flanks(second, b), meeting.a.point));
        }
    return flush;
}

// ---- members --------------------------------------------------------------------------------------------------------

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
static double wall_behind(const Piece& edge) {
    return PLATE_measure_thickness(edge.entity) * scale_of(edge.entity).to_kernel;
}
static bool is_wall(const Beside& side, double thickness) { // not the rim of a plate that lies on the other
    return AreaOf({side.face}) > 1.5 * thickness * LengthOf(side.edge);
}
// Their sides are parallel to one axis. Those of a plate are parallel to many.
static bool have_one_axis(Scene& scene, const std::vector<Beside>& sides) {
    constexpr double straight = 0.0175, least = 0.2; // sines of angles
    std::vector<Vector3> normals;
    for (const auto& [edge, face] : sides) {
        const CurveEvaluator curve(scene(edge));
        for (const double share : {0.2, 0.5, 0.8})
            normals.push_back(scene.Normal(face, curve.at(curve.parameter_at(share * curve.length())).point));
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
    wall.thickness = wall_behind(side.edge);
    wall.its = wall_behind(wall.next[0].edge);
    const double step_behind = wall.step - wall.its + wall.thickness;
    const bool goes_on =
        std::min(std::abs(wall.step), std::abs(step_behind)) <= std::min(wall.thickness, wall.its) / 2 - fine;
    return goes_on && is_wall(side, wall.thickness) && is_wall(wall.next[0], wall.its) ? std::optional(wall)
                                                                                       : std::nullopt;
}
// A plate that stands on another may be flush with it on two opposite sides, too.
static bool may_be_in_line(Scene& scene, const Foot& first, const Foot& second, const std::vector<Beside>& others,
                           double gap) {
    std::vector<Beside> near = beside(first.faces, EdgesOf(first.faces));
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
static std::vector<FlushFaces> walls_in_line(Scene& scene, const Foot& first, const Foot& second, double gap) {
    const std::vector<Beside> others = beside(second.faces, EdgesOf(second.faces));
    if (!may_be_in_line(scene, first, second, others, gap)) return {};
    const std::vector<Beside> outside =
        beside(first.faces, OneSideOfEachWall(scene, first.faces, EdgesOf(first.faces), first.inner));
    if (!have_one_axis(scene, outside)) return {};
    std::vector<Wall> walls;
    std::vector<Beside> sides = outside;
    double metal = 0;
    for (const Beside& side : outside) {
        const auto wall = wall_in_line(scene, side, others, gap);
        if (!wall) return {};
        metal += wall->thickness * LengthOf(side.edge);
        std::ranges::copy(wall->next, std::back_inserter(sides));
        walls.push_back(*wall);
    }
    const bool is_solid = metal > 1.9 * AreaOf(first.faces); // seen from each of its sides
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
std::vector<FlushFaces> FindFlushFaces(Scene& scene, const Marks& marks, const BodyPair& bodies, const Feet& feet) {
    const double gap = bodies.gap + hair;
    const bool is_marked = marks.IsAnyOn(bodies.first) || marks.IsAnyOn(bodies.second);
    std::vector<FlushFaces> found;
    FlushFaces of_plates;
    for (const auto& [first, second] : feet) {
        std::vector<FlushFaces> walls;
        if (!is_marked) walls = Guarded([&] { return walls_in_line(scene, first, second, gap); });
        if (walls.empty())
            of_plates.Add(
                Guarded([&] { return flush_sides(scene, marks, first.faces, second.faces, gap, Sides::beside_ends); }));
        std::ranges::move(walls, std::back_inserter(found));
    }
    if (of_plates) found.push_back(std::move(of_plates));
    return found;
}
FlushFaces FindFlushFacesBeyondBevels(Scene& scene, const Marks& marks, const BodyPair& bodies, const Feet& feet) {
    const double gap = bodies.gap + hair;
    FlushFaces found;
    for (const auto& [first, second] : feet)
        found.Add(
            Guarded([&] { return flush_sides(scene, marks, first.faces, second.faces, gap, Sides::beyond_bevels); }));
    return found;
}

// ---- where their groove opens ---------------------------------------------------------------------------------------

static bool opens_behind(const Pieces& edges, const Pieces& side) {
    const Pieces ends = AdjacentFaces(edges, side);
    const auto is_bevel = [&](const Piece& face) { return SideBeyondBevel(face, ends) != face; };
    return std::ranges::any_of(EdgesOf(ends), [&](const Piece& e) { return !Those(FacesOf(e), is_bevel).empty(); });
}
static Pieces along(const Picks& butt, Input edge, Input side) { // the plates may meet in other places, too
    return Those(butt[side], [&](const Piece& face) { return ShareOne(EdgesOf(face), butt[edge]); });
}
Facing FacingOf(Scene& scene, const Picks& butt) {
    Facing facing = Facing::neither;
    for (const auto& [edges, sides] : {std::pair(primary_edge, primary_face), {secondary_edge, secondary_face}}) {
        const std::vector<Beside> all = beside(AdjacentFaces(butt[edges], butt[sides]), butt[edges]);
        if (all.empty()) continue;
        const Beside& widest = std::ranges::max(all, {}, [](const Beside& b) { return LengthOf(b.edge); });
        const Point3 p = scene.MidPoint(widest.edge);
        const Pieces end =
            WithTangentOnes(Those(FacesOf(widest.edge), [&](const Piece& f) { return f != widest.face; }));
        const double depth = dot(p - BV_TOPOL_eval_mass_props(scene(end)).centre, scene.Normal(widest.face, p));
        if (depth > 0.75 * wall_behind(widest.edge)) return Facing::out; // of a plate the middle lies half as deep
        if (depth < -fine) facing = Facing::in;
    }
    return facing;
}
static bool is_freer_behind(const Picks& butt, const std::array<Pieces, 2>& behind) {
    Scene scene;
    const Facing facing = FacingOf(scene, butt);
    const auto path = CreateOverlapCurve(scene, butt);
    if (!path || facing == Facing::out) return false;
    const Point3 p = Middle(*path).point;
    const auto here = scene.Nearest(butt[primary_face], p), first = scene.Nearest(behind[0], p),
               second = scene.Nearest(behind[1], p);
    if (!here || !first || !second) return false;
    const double step = std::abs(dot(first->point - second->point, here->normal));
    if (facing == Facing::in) return step < std::min(first->distance, second->distance) / 2;
    return step < fine && BVP_FACE_is_planar(scene(butt[primary_face][0])) && dot(here->normal, upwards) < 0;
}
std::array<Pieces, 2> GroovedSides(const Picks& butt) {
    const std::array sides{along(butt, primary_edge, primary_face), along(butt, secondary_edge, secondary_face)};
    std::array behind = sides;
    for (Pieces& side : behind) std::ranges::transform(side, side.begin(), OpposingFace);
    const bool is_behind = opens_behind(butt[primary_edge], butt[primary_face]) ||
                           opens_behind(butt[secondary_edge], butt[secondary_face]) || is_freer_behind(butt, behind);
    return is_behind ? behind : sides;
}
double ThinnerWall(const Picks& butt) {
    return std::min(wall_behind(std::ranges::max(butt[primary_edge], {}, LengthOf)),
                    wall_behind(std::ranges::max(butt[secondary_edge], {}, LengthOf)));
}
} // namespace KYR::Weld::Joints
