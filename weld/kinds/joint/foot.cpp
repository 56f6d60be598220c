// Finds the feet of plates, and the sides of each foot that are joined.
#include "weld/kinds/joint/foot.h"
#include "host/feature/thickness.h"
#include "host/kernel/surface_axis.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/search.h"
#include "weld/kinds/joint/walls.h"

namespace KYR::Weld::Joints {
namespace {

// ---- faces that lie on each other

bool look_at_each_other(Scene& scene, const Piece& face, const Contact& c) { // within 60 degrees
    const Vector3 first = scene.Normal(face, c.place), second = scene.Normal(c.face, c.place);
    return VEC3_is_parallel(first, second, std::sin(60 * degrees)) && dot(first, second) < 0;
}
using FacePairs = std::vector<std::array<Piece, 2>>;
// The face lies on the other also just inside its border. A rounding meets a flat face along a line, and another
// rounding, too, and goes on above.
bool rests_on(Scene& scene, const Piece& face, const Contact& c, double gap) {
    const bool is_flat = BVP_FACE_is_planar(scene(face));
    const auto lean = [&](const Point3& p) { return scene.Normal(face, p) + scene.Normal(c.face, p); };
    const auto bend_apart = [&] {
        const Point3 inside = c.place + IntoFace(scene(c.edge), scene(face), c.place) * (10 * fine);
        return length(lean(inside) - lean(c.place)) > 1e-3;
    };
    return is_flat == BVP_FACE_is_planar(scene(c.face)) &&
           OverlapBeside(scene, face, c.face, {c.place, CurveEvaluator(scene(c.edge)).closest(c.place).tangent}, gap) &&
           (is_flat || !bend_apart());
}
FacePairs faces_in_contact(Scene& scene, const BodyPair& bodies, const Contacts& contacts) {
    FacePairs found;
    for (const Contact& c : contacts)
        for (const Piece& face : FacesOf(c.edge)) {
            const bool is_first = BodyOf(face) == bodies.first;
            const std::array pair{is_first ? face : c.face, is_first ? c.face : face};
            if (!std::ranges::count(found, pair) &&
                Guarded([&] { return look_at_each_other(scene, face, c) && rests_on(scene, face, c, bodies.gap); }))
                found.push_back(pair);
        }
    return found;
}
// Plates that lean, or meet at an open corner, may touch along an edge alone: then the smallest face there is the foot.
// Across the thickness of a plate nothing is welded, as where the end of a stiffener meets the next plate.
FacePairs faces_along_line(Scene& scene, const BodyPair& bodies, const Contacts& contacts) {
    const auto is_long = [&](const Contact& c) {
        const auto path = Guarded([&] { return CreateOverlapCurve(scene, {{{{c.edge}, {}, {c.face}}}}); });
        return path && std::ranges::none_of(std::array{bodies.first, bodies.second}, [&](const Piece& plate) {
                   return !IsLess(1.01 * BVP_BODY_measure_thickness(scene(plate), c.place), path->length());
               });
    };
    FacePairs found;
    double smallest = 0;
    for (const Contact& c : contacts)
        for (const Piece& face : FacesOf(c.edge)) {
            const double area = AreaOf({face});
            if ((!found.empty() && !IsLess(area, smallest)) || !look_at_each_other(scene, face, c) || !is_long(c))
                continue;
            smallest = area;
            const bool is_first = BodyOf(face) == bodies.first;
            found = {{is_first ? face : c.face, is_first ? c.face : face}};
        }
    return found;
}

bool goes_on(const Pieces& faces, const Piece& next) {
    return Has(faces, next) || std::ranges::any_of(EdgesOf(next), [&](const Piece& edge) {
               return ShareOne(FacesOf(edge), faces) && IsSmooth(edge);
           });
}
using Patch = std::array<Pieces, 2>;
std::vector<Patch> patches_of(const FacePairs& pairs) {
    std::vector<Patch> patches;
    for (const auto& [a, b] : pairs) {
        Patch whole{{{a}, {b}}};
        std::erase_if(patches, [&](const Patch& patch) {
            if (!goes_on(patch[0], a) || !goes_on(patch[1], b)) return false;
            for (const std::size_t i : {0, 1}) AddOnce(whole[i], patch[i]);
            return true;
        });
        patches.push_back(std::move(whole));
    }
    return patches;
}
} // namespace

Feet FindFeet(Scene& scene, const BodyPair& bodies) {
    const Contacts contacts = FindPairs(scene, bodies);
    FacePairs pairs = faces_in_contact(scene, bodies, contacts);
    if (pairs.empty()) pairs = faces_along_line(scene, bodies, contacts);
    const Pieces inner = those(contacts.Edges(), [&](const Piece& edge) { // a face may rest elsewhere only
        return std::ranges::all_of(FacesOf(edge), [&](const Piece& face) {
            return std::ranges::any_of(contacts, [&](const Contact& c) {
                return c.edge == edge && (std::ranges::count(pairs, std::array{face, c.face}) ||
                                          std::ranges::count(pairs, std::array{c.face, face}));
            });
        });
    });
    Feet feet;
    for (const Patch& patch : patches_of(pairs)) {
        std::array<Foot, 2>& both = feet.emplace_back();
        for (const std::size_t side : {0, 1}) {
            both[side] = {patch[side], patch[1 - side], {}, inner};
            both[side].edges = those(EdgesOf(patch[side]), [&](const Piece& edge) {
                return !Has(inner, edge) && std::ranges::any_of(contacts, [&](const Contact& c) {
                    return c.edge == edge && Has(patch[1 - side], c.face);
                });
            });
        }
    }
    return feet;
}

// A plate stands with its end on the side of another one. Else the smaller face rests on the larger one, and of equal
// ones the smaller body goes first.
int StandingOf(const std::array<bool, 2>& are_ends, const std::array<double, 2>& areas,
               const std::function<double(int)>& volume_of_plate) {
    if (are_ends[0] != are_ends[1]) return are_ends[1];
    return IsLess(areas[0], areas[1]) || IsLess(areas[1], areas[0]) ? areas[1] < areas[0]
                                                                    : volume_of_plate(1) < 0.999 * volume_of_plate(0);
}
int StandingThere(const std::array<Foot, 2>& feet) {
    const auto& [first, second] = feet;
    if (first.edges.empty() || second.edges.empty()) return first.edges.empty();
    return StandingOf({IsEnd(first.faces), IsEnd(second.faces)}, {AreaOf(first.faces), AreaOf(second.faces)},
                      [&](int plate) { return RoughVolumeOf(BodyOf(feet[plate].faces[0])); });
}

// ---- the sides that are joined --------------------------------------------------------------------------------------

namespace {
constexpr double flattest = 15 * degrees; // that a plate may lean and still stand: its mold face meets its foot there

// For a weld: how far the targets go on beyond an edge of the foot, on the side to which its wall looks.
double room_beside(Scene& scene, const Piece& edge, const Pieces& targets) {
    constexpr double widest = 0.03;
    const Point3 middle = scene.MidPoint(edge);
    const Vector3 up = scene.Normal(targets[0], middle);
    double room = 0;
    for (const Piece& wall : FacesOf(edge)) {
        const Vector3 out = scene.Normal(wall, middle);
        for (const Piece& border : std::abs(dot(out, up)) < 0.5 ? EdgesOf(targets) : Pieces{}) {
            const CurveEnds ends = CurveEvaluator(scene(border)).ends();
            for (const Point3& p : {ends.start, scene.MidPoint(border), ends.end})
                room = std::max(room, dot(p - middle, out));
        }
    }
    return std::min(room, widest);
}

// The longest first, as far as they lie on the targets: of a long plate that ends on another its end counts, and not
// its sides. Of equal ones that below a modelled bevel goes first, then that below the larger side, one along the
// border of a target, beside its largest side, then that with more room for a weld: the order in which a body has its
// edges tells nothing.
Pieces longest_first(Scene& scene, const Foot& foot, Pieces edges) {
    using Rank = std::array<long long, 5>;
    const auto rank_of = [&](const Pieces& edge) {
        const auto path = Guarded([&] { return CreateOverlapCurve(scene, {{edge, {}, foot.targets}}); });
        double beyond = 0;
        for (const Piece& border : EdgesOf(foot.targets))
            if (std::ranges::any_of(edge, [&](const Piece& e) { return OverlapOfEdges(scene, e, border) > 0; }))
                beyond += AreaOf(FacesOf(border));
        Pieces sides;
        for (const Piece& piece : edge) AddOnce(sides, FacesOf(piece));
        const bool is_bevelled = std::ranges::any_of(sides, [&](const Piece& side) {
            return SideBeyondBevel(side, those(sides, [&](const Piece& f) { return f != side; })) != side;
        });
        Rank rank{};
        std::ranges::transform(std::array{path ? path->length() : 0, double(is_bevelled), std::sqrt(AreaOf(sides)),
                                          std::sqrt(beyond), room_beside(scene, edge[0], foot.targets)},
                               rank.begin(), [](double size) { return -std::llround(10 * size / fine); });
        return rank;
    };
    if (edges.size() < 2) return edges;
    std::map<Piece, Rank, ByTags> ranks;
    for (const Piece& edge : edges) {
        if (ranks.contains(edge)) continue;
        const Pieces whole = WholeEdge(scene, edge, edges);
        const Rank rank = rank_of(whole);
        for (const Piece& piece : whole) ranks[piece] = rank;
    }
    std::ranges::stable_sort(edges, {}, [&](const Piece& edge) { return ranks[edge]; });
    return edges;
}
// A sleeve has a seam at each end, and so has each wall of a square one, which meets the next within the contact. A
// plate round its bore has the second one on its other side. Where bars cross, one joint does for both seams.
Pieces with_other_end(Scene& scene, const Foot& foot, Pieces masters) {
    const std::vector<Pieces> chains = scene.Chains(foot.edges, fine);
    const auto is_end = [&](const Pieces& chain) {
        return std::ranges::is_permutation(chain, masters) &&
               (ShareOne(EdgesOf(foot.faces), foot.inner) || CurveEvaluator(BV_span(scene(chain)), fine).closed(fine));
    };
    if (chains.size() < 2 || std::ranges::none_of(chains, is_end) ||
        !IsLess(AreaOf(AdjacentFaces(masters, foot.faces)), AreaOf(foot.faces)))
        return masters;
    const auto length = [](const Pieces& edges) { return total(edges, LengthOf); };
    // A round sleeve may be cut off at an angle. Much smaller rings are holes.
    const bool is_round =
        std::ranges::none_of(foot.faces, [&](const Piece& face) { return BVP_FACE_is_planar(scene(face)); });
    const double own = length(masters), alike = is_round ? own / 5 : fine;
    for (const Pieces& chain : chains)
        if (std::abs(length(chain) - own) < alike) AddOnce(masters, chain);
    return masters;
}
bool is_round_hole(Scene& scene, const Piece& face) {
    const auto axis = BV_FACE_ask_axis(scene(face));
    return axis && dot(scene.Normal(face), BVP_FACE_GetMidFaceNormal(scene(face)).point - axis->point) < 0;
}
// Of an edge of a mold face its other face; of nothing for other edges.
Piece face_beside_mold(const Marks& marks, const Piece& edge) {
    const Pieces both = FacesOf(edge), others = those(both, [&](const Piece&f) { return !marks.IsMold(f); });
    return others.empty() || others.size() == both.size() ? Piece{} : others.back();
}
} // namespace

Pieces MasterEdgesOf(Search& search, const Foot& foot) {
    Scene& scene = search.scene;
    const Marks& marks = search.marks;
    if (foot.edges.empty()) return {};
    const Piece body = BodyOf(foot.faces[0]);
    if (marks.NeedsMarkedEdges(body)) {
        const auto is_marked = [&](const Piece& edge) { return marks.IsMarked(edge); };
        const Pieces marked = those(foot.edges, is_marked);
        AddOnce(search.unmarked_edges, those(foot.edges, std::not_fn(is_marked)));
        return marked;
    }
    if (marks.NeedsMarkedEdges(BodyOf(foot.targets[0])) && is_round_hole(scene, foot.faces[0])) return {}; // of a bolt
    const Pieces masters = those(foot.edges, [&](const Piece& edge) {
        return std::ranges::any_of(AdjacentFaces({edge}, foot.faces), [&](const Piece& side) {
            const Pieces own = those(FacesOf(edge), [&](const Piece& f) { return f != side; });
            return marks.GetsJoint(side) &&
                   !VEC3_is_parallel(scene.Normal(side), scene.Normal(own[0]), std::sin(flattest));
        });
    });
    if (!masters.empty()) return masters;
    const Pieces outline = OutlineOf(foot.faces),
                 outside = those(foot.edges, [&](const Piece&edge) { return Has(outline, edge); }),
                 edges = longest_first(scene, foot, outside.empty() ? foot.edges : outside);
    if (!marks.IsAnyOn(body))
        if (const Pieces sides = OneSideOfEachWall(scene, foot.faces, edges); !sides.empty())
            return with_other_end(scene, foot, sides);
    return with_other_end(scene, foot, WholeEdge(scene, edges[0], edges));
}

bool HangsOverRounding(Scene& scene, const Picks& joint) {
    const Pieces &foot = joint[placement_face], &targets = joint[target_face], outline = OutlineOf(foot);
    const Pieces roundings = those(WithTangentOnes(targets), [&](const Piece& face) {
        return !Has(targets, face) && !BVP_FACE_is_planar(scene(face));
    });
    if (roundings.empty() || outline.size() == EdgesOf(foot).size()) return false; // it is no tube
    const double wall = WallBehind(joint[master_edge]);
    return std::ranges::any_of(outline, [&](const Piece& edge) {
        const Point3 middle = scene.MidPoint(edge);
        const double way = scene.Nearest(roundings, middle)->distance;
        return LengthOf(edge) > 4 * wall && way > 2 * fine &&
               way < std::min(wall, scene.Nearest(targets, middle)->distance);
    });
}

Piece PlacementFaceOf(Search& search, const Piece& edge, const Piece& target) {
    if (const Piece face = face_beside_mold(search.marks, edge); face.entity) return face;
    const Pieces both = FacesOf(edge);
    const auto lean = [&](const Piece& face) {
        return DFM_abs_angle_between_vecs(search.scene.Normal(target), search.scene.Normal(face));
    };
    if (both.size() < 2) return both.empty() ? Piece{} : both[0];
    return lean(both[0]) <= 1e-10 || lean(both[0]) < lean(both[1]) ? both[0] : both[1];
}
Foot FootAlong(Search& search, const Pieces& edges, const Pieces& targets) {
    const auto beside_mold = std::ranges::find_if(
        edges, [&](const Piece& edge) { return face_beside_mold(search.marks, edge).entity != 0; });
    const Piece& edge = beside_mold != edges.end() ? *beside_mold : std::ranges::max(edges, {}, LengthOf);
    const Piece face = PlacementFaceOf(search, edge, targets[0]);
    return {{face}, targets, those(edges, [&](const Piece& e) { return Has(EdgesOf(face), e); })};
}
} // namespace KYR::Weld::Joints
