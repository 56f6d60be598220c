// Toes beside the root, and the strands that they make with it.
#include "weld/fillet/toes.h"
#include "host/geometry/join.h"
#include "host/kernel/topology.h"
#include "weld/fillet/origin.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {

using Edges = std::vector<std::size_t>; // places on the path

BV_ENTITY_t face_beside(const Joint& joint, BV_ENTITY_t edge, int side) {
    for (const BV_ENTITY_t f : BV_EDGE_ask_faces(edge))
        if (std::ranges::count(joint.faces[side], f)) return f;
    return BV_ENTITY_null;
}

// On this plate the root bends towards the weld, and no edge of the plate runs out from the corner.
bool bends_inwards(const Joint& joint, const Path& path, std::size_t before, std::size_t after, int side) {
    const Point3 corner = path.edges[after].start();
    const auto normal = [&](std::size_t edge, int k) {
        return BVP_FACE_evaluate_normal(face_beside(joint, path.entities[edge], k), corner);
    };
    const Vector3 up = normal(before, side);
    if (DFM_abs_angle_between_vecs(up, normal(after, side)) > corner_angle) return false;
    const Rail &a = path.edges[before], &b = path.edges[after];
    Vector3 away = cross(up, a.line().tangent_before(a.to())); // from the root, on the plate
    if (dot(away, normal(before, 1 - side)) < 0) away = -away;
    return dot(away, b.line().tangent_after(b.from())) > std::sin(corner_angle * degrees);
}

// The stretches of the path along which the toes of a plate run as one line.
std::vector<Edges> stretches(const std::vector<Beside>& path, int side, bool closed) {
    const auto ends_before = [&](std::size_t i) { return path[i].corner && !path[i].inside[side]; };
    const std::size_t n = path.size();
    std::size_t first = 0;
    if (closed)
        while (first < n && !ends_before(first)) ++first;
    std::vector<Edges> all(1);
    for (std::size_t k = 0; k < n; ++k) {
        const std::size_t i = (first + k) % n;
        if (k > 0 && ends_before(i)) all.emplace_back();
        all.back().push_back(i);
    }
    return all;
}

// The faces on which the toes of a stretch may lie: all of the plate but those along the rest of the path, where the
// weld has turned a corner.
BV_list faces_of(const BV_list& plate, const std::vector<Beside>& path, const Edges& stretch) {
    BV_list elsewhere, here;
    for (std::size_t i = 0; i < path.size(); ++i)
        for (const BV_ENTITY_t f : BV_EDGE_ask_faces(path[i].edge))
            (std::ranges::count(stretch, i) ? here : elsewhere).push_back(f);
    BV_list faces;
    for (const BV_ENTITY_t f : plate)
        if (std::ranges::count(here, f) || !std::ranges::count(elsewhere, f)) faces.push_back(f);
    return faces;
}

// One line out of the pieces beside one edge. Where a hole parts them, the piece next to the picked place counts.
std::optional<Rail> line_through(const BV_list& curves, const Point3& seed, double tol) {
    if (curves.empty()) return {};
    const std::vector<BV_list> chains = DFM_sort_bv_edges(curves, tol);
    const auto away = [&](const BV_list& chain) { return CurveEvaluator(chain, tol).closest(seed).distance; };
    return Rail(CurveEvaluator(*std::ranges::min_element(chains, {}, away), tol));
}

void lay_toe(const Task& task, const Joint& joint, std::vector<Beside>& path, const Edges& stretch, int side) {
    OwnedList roots, toes;
    Edges owner; // of each root curve
    for (const std::size_t i : stretch) {
        roots.add(path[i].root.curves());
        owner.resize(roots.get().size(), i);
    }
    std::vector<BV_list> beside(path.size());
    for (const auto& [curve, source] :
         Join::OffsetEdgesInSheet(faces_of(joint.faces[side], path, stretch), roots, task.leg(side), false, task.tol)) {
        toes.add(curve);
        beside[owner[source]].push_back(curve);
    }
    if (toes.get().empty()) ERROR_raise(3630006, "FILLWELD__construct_sheets: Could not offset intersection curves");
    for (const std::size_t i : stretch) path[i].toe[side] = line_through(beside[i], task.seed(side), task.tol);
}

// In a bend that is tighter than the leg an edge has no toe of its own: the weld turns about the place where the toes
// of its neighbours meet.
void fill_in_points(std::vector<Beside>& path, const Edges& stretch, int side) {
    for (std::size_t k = 0; k < stretch.size(); ++k) {
        std::optional<Rail>& toe = path[stretch[k]].toe[side];
        for (std::size_t before = k; before-- > 0 && !toe;)
            if (const auto& t = path[stretch[before]].toe[side]) toe = Rail(t->end());
        for (std::size_t after = k + 1; after < stretch.size() && !toe; ++after)
            if (const auto& t = path[stretch[after]].toe[side]) toe = Rail(t->start());
    }
}

// Cuts the edge where a toe begins or ends farther than `slack` from its ends: beyond, the toe is a point.
std::vector<Strand> strands_of(const Beside& b, double slack) {
    const CurveEvaluator& root = b.root.line();
    std::vector<double> cuts{b.root.from(), b.root.to()};
    std::array<std::array<double, 2>, 2> along; // the stretch of the root with a toe beside it, for each side
    for (const int side : {0, 1}) {
        along[side] = {b.root.from(), b.root.to()};
        if (b.toe[side]->is_point() || b.root.is_ring()) continue;
        const std::array feet{b.root.closest(b.toe[side]->start()), b.root.closest(b.toe[side]->end())};
        for (const int end : {0, 1})
            if (root.length(feet[end], along[side][end]) > slack) cuts.push_back(along[side][end] = feet[end]);
    }
    std::vector<tag_t> origins;
    for (const BV_ENTITY_t f : BV_EDGE_ask_faces(b.edge))
        for (const tag_t t : origins_of(f)) origins.push_back(t);

    std::ranges::sort(cuts);
    std::vector<Strand> strands;
    for (std::size_t i = 0; i + 1 < cuts.size(); ++i) {
        if (root.length(cuts[i], cuts[i + 1]) < 1e-6) continue;
        const double middle = (cuts[i] + cuts[i + 1]) / 2;
        const auto toe = [&](int side) {
            const Rail& whole = *b.toe[side];
            const auto [from, to] = along[side];
            if (middle < from) return Rail(whole.start());
            if (middle > to) return Rail(whole.end());
            return Strand(b.edge, 0, b.root.part(from, to), {whole, whole}, {})
                .part((cuts[i] - from) / (to - from), (cuts[i + 1] - from) / (to - from))
                .toe[0];
        };
        strands.emplace_back(b.edge, b.at + root.length(b.root.from(), cuts[i]), b.root.part(cuts[i], cuts[i + 1]),
                             std::array{toe(0), toe(1)}, origins);
    }
    return strands;
}
bool has_room(const Strand& s) { return !s.toe[0].is_point() && !s.toe[1].is_point(); }
} // namespace

std::vector<Beside> lay_toes(const Task& task, const Joint& joint, const Path& path) {
    std::vector<Beside> edges;
    const std::size_t n = path.edges.size();
    for (std::size_t i = 0; i < n; ++i) {
        edges.push_back({path.edges[i], path.entities[i], path.length_to(i), {}, path.corner_before[i], {}});
        for (const int side : {0, 1})
            edges[i].inside[side] = edges[i].corner && bends_inwards(joint, path, (i + n - 1) % n, i, side);
    }
    for (const int side : {0, 1})
        for (const Edges& s : stretches(edges, side, path.closed)) {
            lay_toe(task, joint, edges, s, side);
            fill_in_points(edges, s, side);
        }
    return edges;
}

std::vector<Strand> lay_strands(const Task& task, const Joint& joint, const Path& path) {
    std::vector<Beside> edges = lay_toes(task, joint, path);
    const std::size_t n = edges.size();
    std::vector<Strand> strands;
    std::vector<std::optional<Strand>> corners(n);
    for (std::size_t i = 0; i < n; ++i)
        if (edges[i].corner) corners[i] = turn_corner(task, joint, edges[(i + n - 1) % n], edges[i]);
    for (std::size_t i = 0; i < n; ++i) {
        if (corners[i]) strands.push_back(std::move(*corners[i]));
        const bool at_end = !path.closed && (i == 0 || i + 1 == n);
        for (Strand& s : strands_of(edges[i], at_end ? 1e-6 : std::min(task.leg(0), task.leg(1)) / 2))
            strands.push_back(std::move(s));
    }
    if (!path.closed) { // a plate may end before the root does; an end section has a toe on either
        while (strands.size() > 1 && !has_room(strands.front())) strands.erase(strands.begin());
        while (strands.size() > 1 && !has_room(strands.back())) strands.pop_back();
    }
    return strands;
}
} // namespace KYR::Weld::Fillet
