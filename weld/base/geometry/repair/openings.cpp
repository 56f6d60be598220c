// Openings are all found first, then each gets its patches, and one sewing puts them in.
#include "weld/base/geometry/repair/openings.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/body_queries.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/geometry/repair/notches.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// Closes openings in a sheet body by laying patches over them and sewing these in. The public
// functions differ in which borders they choose and which manners they allow; patch does the rest,
// and its count goes into their answers. RemoveHoles first deletes the loops that need no patch
// and reads the borders again before it patches what is left.
bool applies(const OpeningRule& rule, BV_ENTITY_t sheet) {
    return BV_ENTITY_is(sheet) && rule.tol > 1e-13 && rule.tol < rule.widest;
}

std::vector<Border> holes_of(BV_ENTITY_t sheet) {
    std::vector<Border> borders = Border::Of(sheet);
    if (borders.size() < 2) return {}; // it is the outline
    std::erase_if(borders, [](const Border& b) { return !b.is_hole(); });
    return borders;
}

// ---- patching -----------------------------------------------------------------------------------------------------

enum Manner { continued = 1, spanned = 2 };

// Manners are bits: a spanned face is tried only when continuing was not asked for or gave
// nothing.
BV_list patches_for(const Rim& rim, int manners, double tol) {
    BV_list patches = manners & continued ? ContinueFacesOver(rim, tol) : BV_list{};
    if (patches.empty() && manners & spanned)
        if (const BV_ENTITY_t face = SpanFaceOver(rim, tol); face != BV_ENTITY_null) patches.push_back(face);
    return patches;
}

int patch(BV_ENTITY_t sheet, const std::vector<Rim>& openings, int manners, double tol) {
    OwnedList patches; // what the sheet does not take in goes with this
    // The sheet leads the list, as the steps after the sewing go on with its tag as the result.
    BV_list all{sheet}, one_of_each;
    for (const Rim& rim : openings) {
        const BV_list made = Attempt([&] { return patches_for(rim, manners, tol); });
        patches.add(made);
        all.insert(all.end(), made.begin(), made.end());
        // One patch stands for its opening, so an opening covered by four faces counts once.
        if (!made.empty()) one_of_each.push_back(made[0]);
    }
    if (one_of_each.empty()) return 0;
    return Attempt([&] {
        // Leaving without keep() takes the sewing back, so an invalid result leaves the sheet as
        // it was.
        UNDO_scope undo;
        BV_BODY_sew_bodies(all, tol, BV_sew_to_sheet);
        BV_BODY_simplify_geom(sheet);
        if (!Utils::IsBodyValid(sheet)) return 0;
        undo.keep();
        // A patch that was taken in is no longer an entity. Of three patched openings with two
        // sewn in, the answer is 2.
        return static_cast<int>(std::ranges::count(one_of_each, false, BV_ENTITY_is));
    });
}

// ---- slits --------------------------------------------------------------------------------------------------------

struct LineEnd {
    int corner; // of the hole: before this edge
    Point3 point;
    Vector3 tangent;
};
// Ends come in ascending order of corners. A corner where two of the edges end gives two entries.
std::vector<LineEnd> line_ends(const Border& hole, BV_span edges) {
    std::vector<LineEnd> ends;
    for (int k = 0; k < hole.size(); ++k)
        for (const BV_ENTITY_t e : BVP_VERTEX_ask_edges(hole.start_vertex(k)))
            if (std::ranges::count(edges, e)) {
                const Point3 p = BVP_VERTEX_ask_coords(hole.start_vertex(k));
                ends.push_back({k, p, BVP_EDGE_EvalTangentAtPoint(e, p)});
            }
    return ends;
}

// The corner up to which the line goes on along the hole, forwards or backwards, without a bend and ever nearer to the
// goal.
int follow_line(const Border& hole, LineEnd at, int goal, const Point3& goal_point, double sine) {
    const bool forwards = goal > at.corner;
    while (at.corner != goal) {
        // Edge k runs from corner k to k + 1: from corner 3 the walk takes edge 3 forwards, edge 2
        // backwards.
        const int edge = forwards ? at.corner : at.corner - 1, next = at.corner + (forwards ? 1 : -1);
        const Border::Frame near = hole.at({edge, forwards ? 0. : 1.}), far = hole.at({edge, forwards ? 1. : 0.});
        // Bends are looked for at corners only, between the tangent on arrival and that of the
        // next edge; a curved edge may pass.
        if (!VEC3_is_parallel(at.tangent, near.tangent, sine)) break;
        // From 0 by way of 1 to a goal at 3 the product is 1 * -2 and the walk goes on; a step to
        // 4 gives 4 * 1 and ends it. The goal itself would give 0, hence the exception.
        if (next != goal && dot(far.point - at.point, far.point - goal_point) >= 0) break;
        at = {next, far.point, far.tangent};
    }
    return at.corner;
}

// The lines from both ends may meet in a corner.
bool lines_meet(const Border& hole, const LineEnd& a, const LineEnd& b, double sine) {
    // With ends at corners 1 and 4, a may stop at 2; then b has to come back over 3 to 2.
    const int reached = follow_line(hole, a, b.corner, b.point, sine);
    return follow_line(hole, b, reached, hole.at({reached, 0}).point, sine) == reached;
}

bool interrupts_line(const Border& hole, BV_span edges, const OpeningRule& rule) {
    const std::vector<LineEnd> ends = line_ends(hole, edges);
    if (ends.size() != 2 || ends[0].corner == ends[1].corner) return false;
    if (distance(ends[0].point, ends[1].point) >= rule.widest + rule.tol) return false;
    const double sine = std::sin(rule.angle * degrees);
    // The hole is a ring, so the way past its last corner is tried too. With 6 corners and ends at
    // 1 and 4, the first try takes edges 1 to 3, the second 4 to 6, where 6 means edge 0 again.
    const LineEnd first_again{ends[0].corner + hole.size(), ends[0].point, ends[0].tangent};
    return lines_meet(hole, ends[0], ends[1], sine) || lines_meet(hole, ends[1], first_again, sine);
}

} // namespace

std::vector<BV_list> HoleRims(BV_ENTITY_t sheet) {
    return each(holes_of(sheet), [](const Border& hole) { return BV_list(hole.edges().begin(), hole.edges().end()); });
}
BV_list HoleEdges(BV_ENTITY_t sheet) { return in_one(HoleRims(sheet)); }

// Such a hole is a loop that can simply be left out. Others lie across an edge, or the seam of a tube.
int RemoveInnerLoops(BV_ENTITY_t sheet) {
    BV_list loops;
    for (const Border& border : Border::Of(sheet))
        if (const BV_ENTITY_t loop = border.whole_loop(); loop != BV_ENTITY_null && border.is_hole())
            loops.push_back(loop);
    BV_LOOP_delete_from_sheet_body(loops);
    return static_cast<int>(loops.size());
}

int RemoveHoles(BV_ENTITY_t sheet, double tol) {
    // Of five holes, three are inner loops and one of the other two gets patched: 5 - 2 + 1 = 4.
    const std::size_t holes = holes_of(sheet).size();
    RemoveInnerLoops(sheet);
    std::vector<Rim> left;
    for (const Border& hole : holes_of(sheet)) left.push_back(hole.rim());
    return static_cast<int>(holes - left.size()) + patch(sheet, left, continued, tol);
}

int RemoveFarHoles(BV_ENTITY_t sheet, BV_ENTITY_t other, double tol) {
    const BV_list rims = HoleEdges(sheet);
    // A single hole within the tolerance of the other body keeps all of them open.
    return rims.empty() || BV_range(rims, other, {tol}) ? 0 : RemoveHoles(sheet, tol);
}

int FillSlits(BV_ENTITY_t sheet, BV_span edges, const OpeningRule& rule) {
    if (edges.empty() || !applies(rule, sheet)) return 0;
    std::vector<Rim> slits;
    for (const Border& hole : holes_of(sheet))
        if (interrupts_line(hole, edges, rule)) slits.push_back(hole.rim());
    return patch(sheet, slits, continued | spanned, rule.tol);
}

int FillNotches(BV_ENTITY_t sheet, const OpeningRule& rule, const NotchOptions& options) {
    if (!applies(rule, sheet)) return 0;
    const FaceFinder faces(sheet);
    std::vector<Rim> notches;
    for (const Border& border : Border::Of(sheet))
        if (options.in_holes || !border.is_hole())
            std::ranges::move(FindNotches(border, faces, {rule.widest, rule.tol, options.whole_edges}),
                              std::back_inserter(notches));
    return patch(sheet, notches, options.continue_faces ? continued | spanned : spanned, rule.tol);
}
} // namespace KYR::Weld
