// Links each edge to the one that begins where it ends.
#include "weld/kinds/groove/border.h"
#include "host/builder/sc_section.h"
#include "host/kernel/measure.h"

namespace KYR::Weld::Groove {
// The edges are gathered first and linked afterwards. The links point into the deque: moving it
// leaves its elements in place, but the links of a copy would still lead into the first one.
Border BorderOf(BV_ENTITY_t sheet, tag_t section, double to_kernel, double tol) {
    const auto* picked = OM::find_as<SC_section>(section);
    const bool all = !picked || picked->IsEmpty();
    const std::vector<SC_loop> loops = all ? std::vector<SC_loop>{} : picked->AskLoops().all;
    const auto is_wanted = [&](const Point3& p) {
        return all || std::ranges::any_of(loops, [&](const SC_loop& l) {
                   return !l.IsPoint() && l.AskCourse().closest(p * (1 / to_kernel)).distance * to_kernel <= tol;
               });
    };
    Border border;
    for (const BV_list& loop : BV_BODY_find_laminar_edges(sheet))
        for (const BV_ENTITY_t e : loop) {
            if (!is_wanted(BVP_EDGE_get_mid_point(e))) continue;
            Owned curve(BV_EDGE_curve_on_face(e, BV_EDGE_ask_faces(e)[0]));
            const CurveEvaluator line(curve.get());
            if (line.length() < fine) continue; // at the end of a sliver
            const Box3 box = BV_CURVE_find_box(curve);
            border.push_back({e, std::move(curve), line, box});
        }
    std::vector<CurveEnds> ends;
    for (const Edge& e : border) ends.push_back(e.line.ends());
    for (std::size_t i = 0; i < border.size(); ++i) {
        double nearest = tol;
        // The edge itself is among the candidates, so one that closes on itself, such as a full
        // circle, comes after itself and makes a closed chain.
        for (std::size_t k = 0; k < border.size(); ++k)
            if (const double d = distance(ends[i].end, ends[k].start); d < nearest) {
                nearest = d;
                border[i].after = &border[k];
            }
        if (border[i].after) border[i].after->before = &border[i];
    }
    return border;
}

bool IsClosed(const Chain& c) { return c.back()->after == c.front(); }
// A ring is turned until it begins at a corner: a, b, c, d with one corner between b and c becomes
// c, d, a, b, and stays one run instead of two. Without corners it stops after a full turn. The
// chain must not be empty.
std::vector<Chain> CutAtCorners(Chain chain) {
    for (std::size_t i = 0; IsClosed(chain) && i < chain.size() && chain.back()->is_smooth_with(*chain.front()); ++i)
        std::rotate(chain.begin(), chain.begin() + 1, chain.end());
    std::vector<Chain> runs;
    for (const Edge* e : chain) {
        if (runs.empty() || !runs.back().back()->is_smooth_with(*e)) runs.emplace_back();
        runs.back().push_back(e);
    }
    return runs;
}

// When turned, both the order and each curve are reversed, so that the curves still go on from
// each other. The border keeps its own curves.
void AddEdges(G1Piece& piece, int side, Chain run, bool turned) {
    if (turned) std::ranges::reverse(run);
    for (const Edge* e : run) {
        piece.edges[side].push_back(e->edge);
        piece.ordered[side].add(turned ? BV_CURVE_make_curve_reversed(e->curve) : BV_ENTITY_copy(e->curve));
    }
}
} // namespace KYR::Weld::Groove
