// Curves and edges put in order, end to end.
#include "host/geometry/make_curve.h"
#include "host/geometry/shapes.h"
#include "host/math/angle.h"

namespace {
// Swaps the chain indices for the caller's own tags or entities, one list for each chain and in
// chain order. The reversed flag of a link is dropped here, so a caller that needs directions has
// to work from the ChainOrder itself.
template <class List, class Item>
std::vector<List> lists(const std::vector<ChainOrder>& chains, std::span<const Item> items) {
    std::vector<List> r;
    for (const ChainOrder& c : chains) {
        r.emplace_back();
        for (const ChainLink& l : c) r.back().push_back(items[l.index]);
    }
    return r;
}
// The scale of the first tag stands for the whole span. An empty span has no first tag to ask, so
// the tolerance then goes through unchanged.
double to_metres(tag_span tags, double tol) { return tags.empty() ? tol : tol * scale_of(tags[0]).to_kernel; }
} // namespace

std::vector<tag_list> GEN_BVTPAD__sort_curves(tag_span curves, double tol) {
    return lists<tag_list>(order_chains(curves_of(curves), to_metres(curves, tol)), curves);
}
std::vector<BV_list> DFM_sort_bv_edges(BV_span edges, double tol) {
    return lists<BV_list>(order_chains(curves_of(edges), tol), std::span<const BV_ENTITY_t>(edges));
}
// Two separate chains give nothing, just as no chain does; a result therefore also tells the
// caller that the curves hang together.
std::optional<ChainOrder> GEN_BVTPAD_order_curves(double tol, tag_span curves) {
    auto chains = order_chains(curves_of(curves), to_metres(curves, tol));
    if (chains.size() != 1) return {};
    return std::move(chains[0]);
}

// Chains are made first and then cut wherever the direction turns by more than angle, so a string
// does not run across a gap or a corner.
std::vector<BV_list> GEN_BVTPAD_sort_edges_into_g1_strings(BV_span edges, double angle, double tol) {
    std::vector<BV_list> strings;
    for (const ChainOrder& chain : order_chains(curves_of(edges), tol)) {
        const auto n = chain.size();
        std::vector<CurveEnds> ends;
        for (const ChainLink& l : chain) {
            const CurveEnds e = CurveEvaluator(edges[l.index]).ends();
            // A reversed edge swaps its ends and negates both directions, so that the corner test
            // can compare neighbours as the chain runs through them.
            ends.push_back(l.reversed ? CurveEnds{e.end, -e.end_direction, e.start, -e.start_direction} : e);
        }
        const auto corner_before = [&](std::size_t i) {
            // Adding n - 1 modulo n makes the last edge the one before edge 0. In an open chain
            // the gap between the two counts as a corner; a ring may run smoothly through.
            const CurveEnds& before = ends[(i + n - 1) % n];
            return distance(before.end, ends[i].start) > tol ||
                   VEC3_angle_with_sense(before.end_direction, ends[i].start_direction) > angle;
        };
        // Cutting has to begin at a corner, or a smooth run across the start of a ring would fall
        // into two strings. With four edges and corners before 1 and 3 the walk is 1, 2, 3, 0 and
        // gives {1, 2} and {3, 0}. Without a corner first ends as n, which the modulo turns into
        // 0, and k == 0 opens the one string.
        std::size_t first = 0;
        while (first < n && !corner_before(first)) ++first;
        for (std::size_t k = 0; k < n; ++k) {
            const std::size_t i = (first % n + k) % n;
            if (k == 0 || corner_before(i)) strings.emplace_back();
            strings.back().push_back(edges[chain[i].index]);
        }
    }
    return strings;
}
