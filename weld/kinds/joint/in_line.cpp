// Compares the broad sides of plates beside the ends with which they meet.
#include "weld/kinds/joint/in_line.h"
#include "host/geometry/curve.h"
#include "weld/kinds/joint/grooved_side.h"
#include <numbers>

namespace KYR::Weld::Joints {
void FlushFaces::Add(const FlushFaces& more) {
    AddOnce(first, more.first);
    AddOnce(second, more.second);
    step = std::max(step, more.step);
}

std::vector<Beside> SidesBeside(const Pieces& ends, const Pieces& edges) {
    std::vector<Beside> all;
    for (const Piece& edge : edges)
        for (const Piece& face : AdjacentFaces({edge}, ends)) all.push_back({edge, face});
    return all;
}

// A side of a plate beside one of its narrow ends. It may consist of several faces, all marked or none.
struct Flank {
    Pieces faces, edges;                        // the edges are those that it shares with the end
    double area = 0, length = 0, thickness = 0; // the last of the plate, at its end
    bool is_mold = false, is_bar = false;       // the latter round a solid end, as of an axle or a six-sided bar
};
static std::vector<Beside> faces_beside(const Piece& end) { // and not the rest of an end that is divided
    return SidesBeside({end}, those(EdgesOf(end), std::not_fn(IsSeam)));
}
// Where a plate is bevelled from both sides, or its edges are broken, its own sides lie beyond the bevels.
static std::vector<Beside> faces_beyond_bevels(const Piece& end) {
    std::vector<Beside> all;
    for (const Beside& bevel : faces_beside(end))
        if (const Piece side = SideBeyondBevel(bevel.face, {end}); side != bevel.face)
            for (const Piece& edge : EdgesOf(side))
                if (Has(FacesOf(edge), bevel.face)) all.push_back({edge, side});
    return all;
}
// An end may lie in pieces, as after solids were united: what is as high as broad is no bar then.
static bool is_end_of_bar(const Piece& end) {
    if (!BVP_FACE_is_planar(PX_ask_ptag_of_ky_eid(end.entity))) return false;
    const Vector3 out = BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(end.entity)).normal;
    const Pieces whole = those(WithTangentOnes({end}), [&](const Piece& face) {
        return BVP_FACE_is_planar(PX_ask_ptag_of_ky_eid(face.entity)) &&
               dot(BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(face.entity)).normal, out) > 0.9999;
    });
    double round = 0;
    for (const Piece& edge : EdgesOf(whole)) round += IsSeam(edge) ? 0 : LengthOf(edge);
    return 4 * std::numbers::pi * AreaOf(whole) > 0.83 * round * round; // from five sides on
}
// The rim of a disc leads to its other side; that of the end of a shaft may lead to a shoulder, which looks the same
// way.
static bool leads_to_shoulder(const Piece& rim, const Piece& disc) {
    const auto way = [](const Piece& face) {
        return BVP_FACE_GetMidFaceNormal(PX_ask_ptag_of_ky_eid(face.entity)).normal;
    };
    return std::ranges::any_of(faces_beside(rim), [&](const Beside& next) {
        return next.face != disc && dot(way(next.face), way(disc)) > 0.9;
    });
}
// Marked ones, or those of a plate: the end of a profile has several walls, and that of a short block no broad side. A
// disc is four times as broad as its area is by the length of its border, and its rim is no broad side.
static std::vector<Flank> flanks_of(const Piece& end, const std::vector<Beside>& faces, const Marks& marks) {
    constexpr double walls = 1.25, broad = 1.5;
    const double area = AreaOf({end});
    double round = 0;
    for (const Piece& edge : EdgesOf(end)) round += IsSeam(edge) ? 0 : LengthOf(edge);
    const bool is_bar = is_end_of_bar(end);
    const bool goes_round =
        is_bar || OutlineOf({end}).size() < EdgesOf(end).size(); // also over sharp corners of a tube
    std::vector<Flank> flanks;
    for (const auto& [edge, face] : faces) {
        const bool is_mold = marks.IsMold(face) || HasAttributeValue(face.entity, "MK_PLATE_CHAMFER", "PlateChamfer");
        Flank flank{{face}, {edge}, AreaOf({face}), LengthOf(edge), 0, is_mold};
        const Pieces borders =
            those(EdgesOf(face), [&](const Piece& e) { return e != edge && (goes_round || IsSmooth(e)); });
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
    for (Flank& f : flanks) f.thickness = area / f.length;
    std::erase_if(flanks, [&](Flank& f) {
        const bool is_ring = CurveEvaluator(PX_ask_ptag_of_ky_eid(f.edges[0].entity)).closed(fine);
        const bool is_disc = is_ring && BVP_FACE_is_planar(PX_ask_ptag_of_ky_eid(f.faces[0].entity));
        f.is_bar = is_bar && !is_disc;
        return !f.is_mold &&
               ((is_disc && leads_to_shoulder(end, f.faces[0])) || f.area * (is_disc ? 4 : 1) < broad * area ||
                f.thickness > walls * f.length || round > walls * 2 * (f.length + f.thickness));
    });
    return flanks;
}
// The rings of mitred tubes look the same way above and below their corner, and apart beside it; there walls that are
// not equally thick lie farther from each other.
static bool go_on_all_along(Scene& scene, const Flank& a, const Flank& b, double same_way, double reach) {
    return std::ranges::all_of(a.edges, [&](const Piece& edge) {
        const CurveEvaluator curve(scene(edge));
        return std::ranges::all_of(std::array{0.2, 0.5, 0.8}, [&](double share) {
            const Point3 p = curve.at_share(share).point;
            const BV_range_r there = BV_range(scene(b.edges), p, {reach});
            return !there || dot(scene.Nearest(a.faces, p)->normal, scene.Nearest(b.faces, there.a.point)->normal) >
                                 same_way - 1e-9;
        });
    });
}
// Ends touch all over, and any place may be given. Beside a flat the border of a round end soon parts from the other
// one, so that the middle of the longest edge counts where that is as near.
static std::array<Point3, 2> facing_places(Scene& scene, const Flank& a, const Flank& b, const Point3& near) {
    const Point3 here = BV_range(scene(a.edges), near).a.point, there = BV_range(scene(b.edges), here).a.point,
                 amid = scene.MidPoint(std::ranges::max(a.edges, {}, LengthOf));
    const BV_range_r beyond = BV_range(scene(b.edges), amid, {distance(here, there) + fine});
    return beyond ? std::array{amid, beyond.a.point} : std::array{here, there};
}
// Of the sides that look the same way all that are marked on both, then those whose edges meet, and not above bevels
// that were modelled; those that are flush, or lie at most half a plate apart; of several the largest, and of equal
// ones those below, so that all bevels of a deck open upwards.
static FlushFaces flush_flanks(Scene& scene, const std::vector<Flank>& firsts, const std::vector<Flank>& seconds,
                               const Point3& near) {
    std::array<double, 5> best{};
    FlushFaces found;
    for (const Flank& a : firsts)
        for (const Flank& b : seconds) {
            const auto [here, there] = facing_places(scene, a, b, near);
            const Vector3 normal = scene.Nearest(a.faces, here)->normal;
            const double step = std::abs(dot(normal, there - here));
            const int molds = a.is_mold + b.is_mold;
            const double same_way = std::cos((molds > 0 ? 45 : 1) * degrees);
            const bool look_alike = a.is_bar || // they may meet at a corner of it
                                    dot(normal, scene.Nearest(b.faces, there)->normal) >= same_way;
            if (a.is_bar != b.is_bar || !look_alike || step > std::min(a.thickness, b.thickness) / 2 - fine ||
                !go_on_all_along(scene, a, b, same_way, 2 * distance(here, there) + fine))
                continue;
            const bool meet = distance(here, there) < std::min(a.thickness, b.thickness) / 2;
            const std::array ranks{double(molds), double(meet), -std::round(step / fine),
                                   std::round((a.area + b.area) / fine), -dot(normal, upwards)};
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
static FlushFaces flush_sides(Scene& scene, const Marks& marks, const std::array<Foot, 2>& feet, double gap,
                              Sides sides) {
    const auto flanks = [&](const Piece& end, const std::vector<Beside>& beyond) {
        std::vector<Beside> faces = faces_beside(end);
        std::ranges::copy(beyond, std::back_inserter(faces));
        return flanks_of(end, faces, marks);
    };
    const auto beyond_bevels = [&](const Piece& end) {
        return sides == Sides::beyond_bevels ? faces_beyond_bevels(end) : std::vector<Beside>{};
    };
    const auto is_end = [](const Piece& face) { return IsEnd({face}); };
    const Pieces seconds = those(feet[1].faces, is_end);
    FlushFaces flush;
    for (const Piece& first : those(feet[0].faces, is_end)) {
        const std::vector<Beside> a = beyond_bevels(first);
        for (const Piece& second : seconds) {
            const std::vector<Beside> b = beyond_bevels(second);
            if (sides == Sides::beyond_bevels && a.empty() && b.empty()) continue; // most ends have no bevels
            if (const BV_range_r meeting = scene.Range(first, second, gap))
                flush.Add(flush_flanks(scene, flanks(first, a), flanks(second, b), meeting.a.point));
        }
    }
    return flush;
}

// ---- plates and members ---------------------------------------------------------------------------------------------

std::vector<FlushFaces> FindFlushFaces(Scene& scene, const Marks& marks, const BodyPair& bodies, const Feet& feet) {
    const double gap = std::max(bodies.gap, misfit) + hair;
    const bool is_marked = marks.IsAnyOn(bodies.first) || marks.IsAnyOn(bodies.second);
    std::vector<FlushFaces> found;
    FlushFaces of_plates;
    for (const auto& both : feet) {
        std::vector<FlushFaces> walls;
        if (!is_marked) walls = Guarded([&] { return FindWallsInLine(scene, both[0], both[1], gap); });
        if (walls.empty())
            of_plates.Add(Guarded([&] { return flush_sides(scene, marks, both, gap, Sides::beside_ends); }));
        std::ranges::move(walls, std::back_inserter(found));
    }
    if (of_plates) found.push_back(std::move(of_plates));
    return found;
}
FlushFaces FindFlushFacesBeyondBevels(Scene& scene, const Marks& marks, const BodyPair& bodies, const Feet& feet) {
    FlushFaces found;
    for (const auto& both : feet)
        found.Add(Guarded([&] { return flush_sides(scene, marks, both, bodies.gap + hair, Sides::beyond_bevels); }));
    return found;
}
} // namespace KYR::Weld::Joints
