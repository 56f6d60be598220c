// Tries the faces that lie on the target first, then those beside a mold face, and single edges last.
#include "weld/kinds/joint/footing.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/walls.h"

namespace KYR::Weld::Joints {
namespace {
bool is_within_60_degrees(const Vector3& a, const Vector3& b) { return VEC3_is_parallel(a, b, std::sin(60 * degrees)); }

// Of an edge of a mold face its other face; of nothing for other edges.
Piece face_beside_mold(const Marks& marks, const Piece& edge) {
    const Pieces both = FacesOf(edge), others = Those(both, [&](const Piece&f) { return !marks.IsMold(f); });
    return others.empty() || others.size() == both.size() ? Piece{} : others.back();
}
// Of the two faces of an edge the one whose direction is nearer to the reference.
template <class Direction> Piece flatter_face(const Piece& edge, const Vector3& reference, const Direction& of) {
    const Pieces both = FacesOf(edge);
    if (both.size() < 2) return both.empty() ? Piece{} : both[0];
    const double first = DFM_abs_angle_between_vecs(reference, of(both[0]));
    return first <= 1e-10 || first < DFM_abs_angle_between_vecs(reference, of(both[1])) ? both[0] : both[1];
}

constexpr double flattest = 15 * degrees; // that a plate may lean and still stand: its mold face meets its foot there
Pieces master_edges_of(const EdgeGroup& group, const Piece& face, const Pieces& among, bool itself_counts = false) {
    Scene& scene = group.search.scene;
    const Marks& marks = group.search.marks;
    return Those(EdgesOf(face), [&](const Piece& edge) {
        if (group.by_marked_edges) return marks.IsMarked(edge);
        return Has(among, edge) && std::ranges::any_of(FacesOf(edge), [&](const Piece& f) {
                   return marks.GetsJoint(f) &&
                          (f == face ? itself_counts
                                     : !VEC3_is_parallel(scene.Normal(f), scene.Normal(face), std::sin(flattest)));
               });
    });
}

// How far the targets go on beyond an edge of the foot, on the side to which its wall looks.
double room_beside(Scene& scene, const Piece& edge, const Pieces& targets) {
    if (targets.empty()) return 0;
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
    return room;
}

// The longest first, as far as they lie on the targets: of a long plate that ends on another its end counts, and not
// its sides. Of equal ones that below a modelled bevel goes first, then that below the larger side, one along the
// border of a target, beside its largest side, then that with more room for a weld: the order in which a body has its
// edges tells nothing.
Pieces longest_first(const EdgeGroup& group, Pieces edges) {
    using Rank = std::array<long long, 5>;
    Scene& scene = group.search.scene;
    const auto rank_of = [&](const Pieces& edge) {
        const Pieces under = Those(group.targets, [&](const Piece& f) { return BodyOf(f) != BodyOf(edge[0]); });
        const auto path = Guarded([&] { return CreateOverlapCurve(scene, {{edge, {}, under}}); });
        double beyond = 0;
        for (const Piece& border : EdgesOf(under))
            if (std::ranges::any_of(edge, [&](const Piece& e) { return OverlapOfEdges(scene, e, border) > 0; }))
                beyond += AreaOf(FacesOf(border));
        Pieces sides;
        for (const Piece& piece : edge) AddOnce(sides, FacesOf(piece));
        const bool is_bevelled = std::ranges::any_of(sides, [&](const Piece& side) {
            return SideBeyondBevel(side, Those(sides, [&](const Piece& f) { return f != side; })) != side;
        });
        Rank rank{};
        std::ranges::transform(std::array{path ? path->length() : 0, double(is_bevelled), std::sqrt(AreaOf(sides)),
                                          std::sqrt(beyond), room_beside(scene, edge[0], under)},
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
Pieces with_other_end(const EdgeGroup& group, const Pieces& bore, Pieces masters) {
    Scene& scene = group.search.scene;
    const std::vector<Pieces> chains = scene.Chains(group.edges, fine);
    const auto is_end = [&](const Pieces& chain) {
        return std::ranges::is_permutation(chain, masters) &&
               (ShareOne(EdgesOf(bore), group.inner) || CurveEvaluator(BV_span(scene(chain)), fine).closed(fine));
    };
    if (chains.size() < 2 || std::ranges::none_of(chains, is_end) ||
        !IsLess(AreaOf(AdjacentFaces(masters, bore)), AreaOf(bore)))
        return masters;
    const auto length = [](const Pieces& edges) {
        double sum = 0;
        for (const Piece& edge : edges) sum += LengthOf(edge);
        return sum;
    };
    // A round sleeve may be cut off at an angle. Much smaller rings are holes.
    const bool is_round =
        std::ranges::none_of(bore, [&](const Piece& face) { return BVP_FACE_is_planar(scene(face)); });
    const double own = length(masters), alike = is_round ? own / 5 : fine;
    for (const Pieces& chain : chains)
        if (std::abs(length(chain) - own) < alike) AddOnce(masters, chain);
    return masters;
}
// The rounded corner of a tube looks at the plate where it begins, and yet only the flat side rests there.
bool leaves_smoothly(const EdgeGroup& group, const Piece& face) {
    constexpr double smooth = 0.01;
    Scene& scene = group.search.scene;
    const auto goes_on = [&](const Piece& edge) {
        return Has(group.edges, edge) && BV_EDGE_is_smooth(PX_ask_ptag_of_ky_eid(edge.entity), smooth);
    };
    if (BVP_FACE_is_planar(scene(face)) || std::ranges::none_of(EdgesOf(face), goes_on)) return false;
    const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(scene(face));
    return inside && std::ranges::none_of(group.targets, [&](const Piece& target) {
               return BodyOf(target) != BodyOf(face) && BV_range(scene(target), inside->point, {group.gap + 2 * fine});
           });
}
// At the middle of one of its edges the face looks at another body, which looks back.
bool rests_beside(const EdgeGroup& group, const Piece& face, const Piece& edge) {
    Scene& scene = group.search.scene;
    return std::ranges::any_of(group.targets, [&](const Piece& target) {
        return BodyOf(target) != BodyOf(face) && LookAtEachOther(scene, face, target, scene.MidPoint(edge));
    });
}
// The usual case: a face lies on the target with several of its edges.
Footing footing_on_faces(const EdgeGroup& group) {
    Scene& scene = group.search.scene;
    const auto is_in_group = [&](const Piece& edge) { return Has(group.edges, edge); };
    Pieces faces;
    for (const Piece& edge : group.edges) AddOnce(faces, FacesOf(edge));
    std::erase_if(faces, [&](const Piece& face) {
        return std::ranges::count_if(OutlineOf(face, group.inner), is_in_group) < 2 || leaves_smoothly(group, face);
    });
    const auto lies_on_target = [&](const Piece& face) {
        return std::ranges::all_of(OutlineOf(face, group.inner), is_in_group);
    };
    if (std::ranges::any_of(faces, lies_on_target))
        std::erase_if(faces, std::not_fn(lies_on_target)); // the sides of a plate have several edges there, too
    else if (faces.size() > 1)
        if (const auto plane = ComputeCurvesPlane(BV_span(scene(group.edges))))
            std::erase_if(faces, [&](const Piece& f) { return !is_within_60_degrees(scene.Normal(f), *plane); });

    // The ends of a bar that is held all round have their outlines there, too, but look past the other body.
    const Pieces resting = Those(faces, [&](const Piece& face) {
        return std::ranges::any_of(Those(EdgesOf(face), is_in_group),
                                   [&](const Piece& edge) { return rests_beside(group, face, edge); });
    });
    if (!resting.empty()) faces = resting;

    Footing footing;
    for (const Piece& face : faces) {
        const Pieces masters = master_edges_of(group, face, group.edges);
        if (!masters.empty()) footing.faces.push_back(face); // the wall of a pipe has as many edges there as its end
        AddOnce(footing.masters, masters);
    }
    if (faces.empty() || !footing.masters.empty()) return footing;
    if (!group.search.marks.IsAnyOn(BodyOf(faces[0])))
        if (const Pieces sides = OneSideOfEachWall(scene, faces, longest_first(group, group.edges), group.inner);
            !sides.empty())
            return {faces, with_other_end(group, faces, sides)};
    footing = {faces, {longest_first(group, group.edges)[0]}};
    for (const Piece& side : AdjacentFaces(footing.masters, faces)) // its foot may consist of several faces
        AddOnce(footing.masters, Those(OutlineOf(side), is_in_group));
    footing.masters = with_other_end(group, faces, footing.masters);
    return footing;
}

// The plate touches with single edges of its mold face. Faces that meet the target go before those that don't.
Footing footing_at_mold_edges(const EdgeGroup& group) {
    Scene& scene = group.search.scene;
    Footing all, touching;
    for (const Piece& edge : group.edges) {
        const auto touches = [&](const Piece& face) {
            return std::ranges::any_of(group.targets, [&](const Piece& target) {
                return LookAtEachOther(scene, face, target, scene.MidPoint(edge)) &&
                       scene.Range(face, target, group.gap);
            });
        };
        const Piece beside = face_beside_mold(group.search.marks, edge);
        if (!beside.entity) continue;
        const Pieces on = touches(beside) ? Pieces{beside} : Those(FacesOf(edge), touches);
        const Piece face = on.empty() ? beside : on[0];
        const Pieces masters = master_edges_of(group, face, {edge}, face != beside);
        if (masters.empty()) continue;
        for (Footing* footing : {&all, on.empty() ? &all : &touching}) {
            AddOnce(footing->faces, face);
            AddOnce(footing->masters, masters);
        }
    }
    if (touching.faces.size() == 1) touching.masters = {longest_first(group, touching.masters)[0]};
    return touching.faces.empty() ? all : touching;
}
} // namespace

Piece PlacementFaceOf(Search& search, const Piece& edge, const Piece& target) {
    if (const Piece face = face_beside_mold(search.marks, edge); face.entity) return face;
    return flatter_face(edge, search.scene.Normal(target), [&](const Piece& f) { return search.scene.Normal(f); });
}

Footing FootingAtOneEdge(const EdgeGroup& group) {
    Scene& scene = group.search.scene;
    for (const Piece& edge : group.edges)
        if (const Piece face = face_beside_mold(group.search.marks, edge); face.entity)
            if (Pieces masters = master_edges_of(group, face, group.edges); !masters.empty()) return {{face}, masters};
    const auto direction = [&](const Pieces& edges, const Piece& face) {
        const auto plane = ComputeCurvesPlane(BV_span(scene(edges)));
        return plane ? *plane : scene.Normal(face);
    };
    const Piece longest = longest_first(group, group.edges)[0];
    // Along an open corner both faces look at one of the other plate's: then the end of the plate rests on its side.
    const Pieces resting = Those(FacesOf(longest), [&](const Piece& f) { return rests_beside(group, f, longest); });
    const Pieces flat = Those(resting, [&](const Piece& f) { return !leaves_smoothly(group, f); });
    if (!resting.empty())
        return {{std::ranges::min(flat.empty() ? resting : flat, IsLess, [](const Piece& f) { return AreaOf({f}); })},
                WholeEdge(scene, longest, group.edges)};
    const Piece face = flatter_face(longest, direction(group.edges, group.targets[0]),
                                    [&](const Piece& f) { return direction(EdgesOf(f), f); });
    return face.entity ? Footing{{face}, {longest}} : Footing{};
}

Footing FootingOf(const EdgeGroup& group) {
    Footing footing = footing_on_faces(group);
    if (footing.masters.empty()) footing = footing_at_mold_edges(group);
    if (footing.faces.empty()) footing = FootingAtOneEdge(group);
    if (group.by_marked_edges) {
        const auto is_marked = [&](const Piece& edge) { return group.search.marks.IsMarked(edge); };
        const Pieces marked = Those(footing.masters, is_marked);
        AddOnce(group.search.unmarked_edges,
                Those(marked.empty() ? EdgesOf(footing.faces) : footing.masters, std::not_fn(is_marked)));
        footing.masters = marked;
    }
    return footing;
}
} // namespace KYR::Weld::Joints
