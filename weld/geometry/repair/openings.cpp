// Openings are found on the boundary loops: the longest one is the outer border, all others are holes.
#include "weld/geometry/repair/openings.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/system/error.h"
#include "weld/geometry/owned.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
double length_of(BV_span edges) {
    double sum = 0;
    for (const BV_ENTITY_t e : edges) sum += BVP_EDGE_GetLength(e);
    return sum;
}
std::vector<BV_list> borders(BV_ENTITY_t sheet) { // the outer one first
    std::vector<BV_list> loops = BV_BODY_find_laminar_edges(sheet);
    std::ranges::sort(loops, std::greater{}, [](const BV_list& l) { return length_of(l); });
    return loops;
}
// corners[k] lies before edge k of the loop.
BV_list corners_of(const BV_list& loop) {
    // The first corner is the vertex that the first and the last edge share, whichever way the
    // edges themselves run: AB, BC, CA gives A, B, C.
    const auto ends = BV_EDGE_ask_vertices(loop.front());
    BV_list corners{ends[std::ranges::count(BV_EDGE_ask_vertices(loop.back()), ends[0]) ? 0 : 1]};
    for (std::size_t k = 1; k < loop.size(); ++k)
        corners.push_back(BVP_VERTEX_findOppositeVertexOfEdge(corners.back(), loop[k - 1]));
    return corners;
}
BV_list stretch(const BV_list& loop, std::size_t from, std::size_t count) {
    BV_list run;
    // Runs on past the end of the loop: 3 edges from 4 in a loop of 6 are 4, 5 and 0.
    for (std::size_t k = 0; k < count; ++k) run.push_back(loop[(from + k) % loop.size()]);
    return run;
}
template <class F> bool attempt(const F& repair) { // what the kernel cannot do leaves the opening as it is
    try {
        return repair();
    } catch (const Error::Exception&) {
        // Only a failure with a kernel error behind it counts as a repair that did not work; other
        // exceptions go on to the caller.
        if (!BV_ERROR_ask_last()) throw;
        return false;
    }
}

// ---- slits ------------------------------------------------------------------------------------------------------

struct LineEnd {
    std::size_t corner; // of the loop
    BV_ENTITY_t edge;
    Point3 point;
};
// Makes one entry for each edge at each corner where it shares a vertex. They come in the order of
// the corners, which interrupts relies on when it subtracts one corner from the other.
std::vector<LineEnd> line_ends(const BV_list& corners, BV_span edges) {
    std::vector<LineEnd> ends;
    for (std::size_t k = 0; k < corners.size(); ++k)
        for (const BV_ENTITY_t e : edges)
            if (std::ranges::count(BV_EDGE_ask_vertices(e), corners[k]))
                ends.push_back({k, e, BVP_VERTEX_ask_coords(corners[k])});
    return ends;
}

// Lines from both ends may meet in one corner.
bool goes_on(BV_list run, const LineEnd& a, const LineEnd& b, double sine) {
    // With an edge of the line put at either end, the first and the last joint are where the line
    // meets the hole. There the direction has to go on; in between, one bend is allowed.
    run.insert(run.begin(), a.edge);
    run.push_back(b.edge);
    int bends = 0;
    for (std::size_t k = 1; k < run.size(); ++k) {
        const bool at_end = k == 1 || k + 1 == run.size();
        const Point3 p = k == 1 ? a.point : k + 1 == run.size() ? b.point : BV_range(run[k - 1], run[k]).a.point;
        // An inner joint has to lie inside the ball whose diameter runs from a to b. For a at (0,
        // 0) and b at (4, 0), (2, 1) gives -3 and passes, while (2, 3) gives 5 and strays too far.
        if (!at_end && dot(p - a.point, p - b.point) >= 0) return false;
        if (VEC3_is_parallel(BVP_EDGE_EvalTangentAtPoint(run[k - 1], p), BVP_EDGE_EvalTangentAtPoint(run[k], p), sine))
            continue;
        if (at_end || ++bends > 1) return false;
    }
    return true;
}

bool interrupts(const BV_list& hole, BV_span edges, const OpeningRule& rule) {
    const std::vector<LineEnd> ends = line_ends(corners_of(hole), edges);
    // A single end, or three and more, leave the hole alone, and so do two ends at one corner.
    if (ends.size() != 2 || ends[0].corner == ends[1].corner) return false;
    const auto& [a, b] = std::tie(ends[0], ends[1]);
    if (distance(a.point, b.point) >= rule.widest + rule.tol) return false;
    const double sine = std::sin(rule.angle * degrees);
    // With ends at corners 1 and 4 of 6 edges, one way round is 1, 2, 3 and the other 4, 5, 0. The
    // second starts at b, so the ends change places. It is enough if the line goes on along one of
    // them.
    const std::size_t between = b.corner - a.corner;
    return goes_on(stretch(hole, a.corner, between), a, b, sine) ||
           goes_on(stretch(hole, b.corner, hole.size() - between), b, a, sine);
}

// ---- notches ----------------------------------------------------------------------------------------------------

struct Notch {
    BV_list run;
    Point3 from, to; // its mouth
    double length = 0;
};

// True when two places of the run head against each other. The sine of 2.4 degrees asks for more
// than 92.4 degrees between them, so that a plain right-angled corner is no notch.
bool turns_back(const BV_list& run, double tol) {
    const std::vector<CurveSample> samples = CurveEvaluator(run, tol).sample({.corner = 2.5, .chord = 1e-4});
    const double sine = std::sin(2.4 * degrees);
    for (std::size_t i = 0; i < samples.size(); ++i)
        for (std::size_t j = i + 1; j < samples.size(); ++j)
            if (dot(samples[i].tangent, samples[j].tangent) < -sine) return true;
    return false;
}

std::optional<Notch> longest_notch(BV_ENTITY_t sheet, const OpeningRule& rule) {
    const std::vector<BV_list> loops = borders(sheet);
    if (loops.empty()) return {};
    const BV_list& loop = loops[0];
    std::vector<Point3> corners;
    for (const BV_ENTITY_t v : corners_of(loop)) corners.push_back(BVP_VERTEX_ask_coords(v));
    const std::size_t n = loop.size();
    const double half = length_of(loop) / 2;
    Notch best;
    for (std::size_t i = 0; i < n; ++i)
        for (std::size_t count = 2; count < n; ++count) {
            const Point3 &a = corners[i], &b = corners[(i + count) % n];
            const double width = distance(a, b);
            if (width <= rule.tol || width > rule.widest + rule.tol) continue;
            BV_list run = stretch(loop, i, count);
            // A run and the rest of the border share one mouth, so only a part of at most half the
            // border can be the notch. The middle of the mouth must be a quarter of its width
            // clear of the sheet, 0.001 for 0.004. The sampling in turns_back is left to the end.
            const double length = length_of(run);
            // Across a tongue there is material, across a notch there is none.
            if (length > half || length <= best.length || BV_range(sheet, middle(a, b)).distance < width / 4 ||
                !turns_back(run, rule.tol))
                continue;
            best = {std::move(run), a, b, length};
        }
    return best.run.empty() ? std::nullopt : std::optional(std::move(best));
}

// A piece of the surface beside the notch, as large as that, cut along its border and straight across its mouth.
Owned patch_for(const Notch& notch, double tol) {
    const BV_ENTITY_t face = BV_EDGE_ask_faces(notch.run[0]).at(0), surface = BV_FACE_ask_surf(face);
    // Starts inside out, so that the first sample sets both limits.
    BV_interval_uv box{{1e300, -1e300}, {1e300, -1e300}};
    for (const CurveSample& s : CurveEvaluator(notch.run, tol).sample({.chord = 1e-4})) {
        const auto on = BVP_FACE_eval_closest_pt_normal_on_faces(face, s.point);
        if (!on) return {};
        box = {{std::min(box.u.low, on->u), std::max(box.u.high, on->u)},
               {std::min(box.v.low, on->v), std::max(box.v.high, on->v)}};
    }
    for (BV_interval* i : {&box.u, &box.v}) {
        // A fifth more on each side turns 2 to 7 into 1 to 8, which keeps the outline off the
        // patch's own border.
        const double margin = (i->high - i->low) / 5;
        *i = {i->low - margin, i->high + margin};
    }
    Owned patch(BV_SURF_make_sheet_body(surface, box));
    const Owned mouth(BVP_BCURVE_create_line_segment(notch.from, notch.to));
    BV_list outline = notch.run;
    outline.push_back(mouth);
    const BV_list lines = BV_BODY_imprint_curves_normal(patch, outline, {tol}).edges;
    // The face outside the outline also has edges of the patch's own border. Only the one within
    // has all its edges among the imprinted lines.
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(patch))
        if (std::ranges::all_of(BV_FACE_ask_edges(f), [&](BV_ENTITY_t e) { return std::ranges::count(lines, e) > 0; }))
            return Owned(BV_FACE_make_sheet_body(f));
    return {};
}
} // namespace

int FillSlits(BV_ENTITY_t sheet, BV_span edges, const OpeningRule& rule) {
    if (edges.empty() || rule.widest <= rule.tol) return 0;
    const std::vector<BV_list> loops = borders(sheet);
    // Skips the outer border, and nothing when there are no loops. The holes are filled while they
    // are counted, and one that cannot be filled is not counted.
    return static_cast<int>(std::count_if(loops.begin() + !loops.empty(), loops.end(), [&](const BV_list& hole) {
        return interrupts(hole, edges, rule) &&
               attempt([&] { return !BV_BODY_fill_hole(sheet, hole, rule.tol).empty(); });
    }));
}

int FillNotches(BV_ENTITY_t sheet, const OpeningRule& rule) {
    if (rule.widest <= rule.tol) return 0;
    int filled = 0;
    // The border is searched anew after each patch, because sewing the patch in has changed it.
    while (const std::optional<Notch> notch = longest_notch(sheet, rule)) {
        const bool closed = attempt([&] {
            Owned patch = patch_for(*notch, rule.tol);
            if (!patch || !BV_BODY_sew_bodies(BV_list{sheet, patch}, std::max(rule.tol, 1e-6)).unsewn.empty())
                return false;
            BV_BODY_simplify_geom(sheet);
            return true;
        });
        // A notch that did not close would be found again as the longest, without end.
        if (!closed) break;
        ++filled;
    }
    return filled;
}
} // namespace KYR::Weld
