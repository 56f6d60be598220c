// Toes beside the root, and the strands that they make with it.
#include "weld/fillet/toes.h"
#include "host/geometry/join.h"
#include "host/kernel/topology.h"
#include "weld/fillet/origin.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {

// The faces on which the toes of a run may lie: all of the plate but those along its other runs, where the weld has
// turned a corner.
BV_list faces_of_run(const BV_list& plate, const Path& path, std::size_t run) {
    BV_list elsewhere, here;
    for (std::size_t r = 0; r < path.runs.size(); ++r)
        for (int i = path.runs[r]; i < path.end_of_run(r); ++i)
            for (const BV_ENTITY_t f : BV_EDGE_ask_faces(path.entities[i])) (r == run ? here : elsewhere).push_back(f);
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

Run lay_toes(const Task& task, const Joint& joint, const Path& path, std::size_t number) {
    Run run;
    OwnedList roots;
    std::vector<std::size_t> owner; // of each curve, its place in the run
    for (int i = path.runs[number]; i < path.end_of_run(number); ++i) {
        roots.add(path.edges[i].curves());
        owner.resize(roots.get().size(), run.size());
        run.push_back({path.edges[i], {}, path.entities[i], path.length_to(i)});
    }
    for (const int side : {0, 1}) {
        std::vector<BV_list> curves(run.size());
        OwnedList all;
        for (const auto& [curve, source] : Join::OffsetEdgesInSheet(faces_of_run(joint.faces[side], path, number),
                                                                    roots, task.leg(side), false, task.tol)) {
            all.add(curve);
            curves[owner[source]].push_back(curve);
        }
        for (std::size_t i = 0; i < run.size(); ++i)
            run[i].toe[side] = line_through(curves[i], task.seed(side), task.tol);
    }
    return run;
}

bool has_toes(const Beside& b) { return b.toe[0] && b.toe[1]; }

// Inside a bend that is tighter than the leg an edge has no toe of its own: the weld turns about the place where the
// toes of its neighbours meet.
void fill_in_points(Run& run) {
    for (const int side : {0, 1}) {
        for (std::size_t i = 1; i < run.size(); ++i)
            if (!run[i].toe[side] && run[i - 1].toe[side]) run[i].toe[side] = Rail(run[i - 1].toe[side]->end());
        for (std::size_t i = run.size() - 1; i-- > 0;)
            if (!run[i].toe[side] && run[i + 1].toe[side]) run[i].toe[side] = Rail(run[i + 1].toe[side]->start());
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

std::vector<Run> lay_toes(const Task& task, const Joint& joint, const Path& path) {
    std::vector<Run> runs;
    for (std::size_t r = 0; r < path.runs.size(); ++r) runs.push_back(lay_toes(task, joint, path, r));
    return runs;
}

std::vector<Strand> lay_strands(const Task& task, const Joint& joint, const Path& path) {
    std::vector<Run> runs = lay_toes(task, joint, path);
    if (!path.closed) { // a plate may end before the root does
        while (!runs.front().empty() && !has_toes(runs.front().front())) runs.front().erase(runs.front().begin());
        while (!runs.back().empty() && !has_toes(runs.back().back())) runs.back().pop_back();
    }
    for (Run& run : runs) {
        if (std::ranges::none_of(run, has_toes))
            ERROR_raise(3630006, "FILLWELD__construct_sheets: Could not offset intersection curves");
        fill_in_points(run);
    }
    std::vector<std::optional<Strand>> corners(runs.size());
    for (std::size_t r = path.corner_at_start ? 0 : 1; r < runs.size(); ++r)
        corners[r] = turn_corner(task, joint, runs[(r + runs.size() - 1) % runs.size()], runs[r]);

    std::vector<Strand> strands;
    const auto add = [&](const Beside& b, bool at_end) {
        for (Strand& s : strands_of(b, at_end ? 1e-6 : std::min(task.leg(0), task.leg(1)) / 2))
            strands.push_back(std::move(s));
    };
    for (std::size_t r = 0; r < runs.size(); ++r) {
        if (corners[r]) strands.push_back(std::move(*corners[r]));
        for (const Beside& b : runs[r])
            add(b, !path.closed && (&b == &runs.front().front() || &b == &runs.back().back()));
    }
    if (!path.closed) { // an end section has a toe on either plate
        while (strands.size() > 1 && !has_room(strands.front())) strands.erase(strands.begin());
        while (strands.size() > 1 && !has_room(strands.back())) strands.pop_back();
    }
    return strands;
}
} // namespace KYR::Weld::Fillet
