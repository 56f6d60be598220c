// Finds the joints of plates that meet edge to edge, with their mold faces flush.
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/search.h"
#include <ranges>

namespace KYR::Weld::Joints {
static Picks butting(const EdgePairs& edges, const Pieces& primary, const Pieces& secondary) {
    Picks picks{{}, Type::Groove};
    AddOnce(picks[primary_edge], edges.first);
    AddOnce(picks[secondary_edge], edges.second);
    picks[primary_face] = primary;
    picks[secondary_face] = secondary;
    return picks;
}
static void swap_sides(Picks& picks) {
    std::swap(picks[primary_edge], picks[secondary_edge]);
    std::swap(picks[primary_face], picks[secondary_face]);
}

// Two plates may meet along several lines, such as on both sides of a cut-out: each is a joint.
static void add_chains(Scene& scene, const Picks& all, double tol, double gap, Found& found) {
    const auto chains = scene.Chains(all[primary_edge], tol);
    for (const Pieces& chain : chains) {
        Picks one = all;
        if (chains.size() > 1) {
            one[primary_edge] = chain;
            one[secondary_edge] =
                those(all[secondary_edge], [&](const Piece& edge) { return FindNearEdge(scene, edge, chain, gap); });
            // One long edge of the other plate may run past all of them, with its middle beside none.
            for (const Piece& edge : chain)
                if (const auto near = FindNearEdge(scene, edge, all[secondary_edge], gap))
                    AddOnce(one[secondary_edge], *near);
        }
        if (!one[secondary_edge].empty()) found.push_back(std::move(one));
    }
}

const PlateContact& Search::Between(const BodyPair& bodies) {
    const auto& [first, second, reach] = bodies;
    const auto [known, fresh] = m_contacts.try_emplace({first.entity, first.xform, second.entity, second.xform});
    auto& [found, feet, in_line] = known->second;
    if (!fresh) return known->second;
    feet = FindFeet(scene, bodies);
    const std::vector<FlushFaces> flush = FindFlushFaces(scene, marks, bodies, feet);
    for (const auto& [firsts, seconds, step] : flush) {
        const double gap = std::max({reach, step, misfit}) + hair;
        EdgePairs edges;
        for (const Piece& a : firsts)
            for (const Piece& b : seconds) edges.Match(scene, EdgesOf(a), EdgesOf(b), gap);
        add_chains(scene, butting(edges, firsts, seconds), 2 * fine, gap, found);
    }
    std::erase_if(found, std::not_fn(&Picks::AreComplete));
    if (flush.empty()) in_line = FindFlushFacesBeyondBevels(scene, marks, bodies, feet);
    for (const Picks& butt : found | std::views::filter(IsBevelled)) {
        const auto [first, second] = GroovedSides(butt);
        in_line.Add({first, second});
    }
    return known->second;
}
void KeepMarkedEdges(Search& search, Found& butts) {
    const auto lacks_mark = [&](const Piece& edge) { return !search.marks.IsMarked(edge); };
    const auto needs_marks = [&](const Picks& picks) {
        return search.marks.NeedsMarkedEdges(BodyOf(picks[primary_face][0])) ||
               search.marks.NeedsMarkedEdges(BodyOf(picks[secondary_face][0]));
    };
    for (Picks& picks : butts)
        if (needs_marks(picks))
            for (const Input side : {primary_edge, secondary_edge}) {
                AddOnce(search.unmarked_edges, those(picks[side], lacks_mark));
                std::erase_if(picks[side], lacks_mark);
            }
    std::erase_if(butts, std::not_fn(&Picks::AreComplete));
}

Found FindButtJoints(Scene& scene, const Pieces& faces) {
    Found between_bodies;
    for (const auto& [a, b] : FindIntersectingFaces(scene, faces)) {
        EdgePairs edges;
        edges.Match(scene, EdgesOf(a), EdgesOf(b), fine);
        if (edges.first.empty()) continue;
        Picks picks = butting(edges, {a}, {b});
        const auto known = std::ranges::find_if(between_bodies, [&](const Picks& p) {
            const Pieces bodies{BodyOf(p[primary_face][0]), BodyOf(p[secondary_face][0])};
            return std::ranges::is_permutation(bodies, Pieces{BodyOf(a), BodyOf(b)});
        });
        if (known == between_bodies.end()) {
            between_bodies.push_back(std::move(picks));
            continue;
        }
        if (BodyOf((*known)[primary_face][0]) != BodyOf(a)) swap_sides(picks);
        for (const Input i : RequiredInputs(Type::Groove)) AddOnce((*known)[i], picks[i]);
    }
    Found found;
    for (const Picks& picks : between_bodies) add_chains(scene, picks, fine, fine, found);
    return found;
}

bool OrientByShipAxes(Scene& scene, Picks& picks, const Path& path, const Matrix3& axes) {
    const Plates plates(scene, picks);
    const auto [point, tangent] = Middle(path);
    const auto hit = plates.Nearest(Side::First, point);
    if (!hit) return false;
    Vector3 across = cross(tangent, hit->normal);
    if (dot(across, NearestAxis(axes, across)) < 0) across = -across;
    if (!plates.IsNearerToSecond(point + across * path.length())) return false;
    swap_sides(picks);
    return true;
}
} // namespace KYR::Weld::Joints
