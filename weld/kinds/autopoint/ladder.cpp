// Samples the outline, squares the rungs to the centre line, and leaves out what lies over holes.
#include "weld/kinds/autopoint/ladder.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include <ranges>

namespace KYR::Weld {
namespace {
// Of the samples that are half the outline apart, the nearest two lie across the middle of the flange. A quarter of the
// outline before them is its end, from where both sides are walked at once.
Ladder ladder_of(const BV_list& outline, const PlacementRules& rules) {
    constexpr int n = 200;
    const std::vector<Point3> samples = CurveEvaluator(BV_span(outline), 5 * fine).equal_points(n);
    const auto sample = [&](int i) { return samples[(i + 2 * n) % n] * rules.scale.to_part; };
    const auto across = [&](int i) { return distance(sample(i), sample(i + n / 2)); };
    const double noise = rules.Millimetres(1e-7);
    int middle = 0;
    for (int i = 1; i < n / 2; ++i)
        if (across(i) < across(middle) - noise) middle = i;

    Ladder ladder{{}, across(middle)};
    for (int i = 0, end = middle - n / 4; i <= n / 2; ++i)
        if (const Rung rung{sample(end + i), sample(end - i)};
            i == 0 || distance(rung.centre(), ladder.rungs.back().centre()) > noise)
            ladder.rungs.push_back(rung);
    return ladder;
}
bool is_wide_enough(const Ladder& ladder, const PlacementRules& rules) {
    constexpr int enough_rungs = 10;
    const auto is_wide = [&](const Rung& r) { return r.width() > rules.flange_width; };
    return ladder.narrowest >= rules.flange_width - rules.Millimetres(1e-7) ||
           std::ranges::count_if(ladder.rungs, is_wide) >= enough_rungs;
}

// ---- true to the edges --------------------------------------------------------------------------------------------

class Border { // loops of edges, as straight pieces that follow them closely
  public:
    Border(const std::vector<BV_list>& loops, const PlacementRules& rules) {
        constexpr double rise = 2e-6;
        for (const BV_list& loop : loops) {
            const auto samples = CurveEvaluator(BV_span(loop), 5 * fine).sample({.chord = rise});
            for (std::size_t i = 1; i < samples.size(); ++i)
                m_pieces.push_back(
                    {samples[i - 1].point * rules.scale.to_part, samples[i].point * rules.scale.to_part});
        }
    }

    struct Hit {
        Point3 point;
        Vector3 along; // the edge
    };
    // The first place on the way that lies in the plane through the point, and at least so far from that.
    std::optional<Hit> on_the_way(const Point3& p, const Vector3& way, const Vector3& plane_normal, double away) const {
        std::optional<Hit> first;
        double least = HUGE_VAL;
        for (const auto& [from, to] : m_pieces) {
            const double before = height(from - p, plane_normal), behind = height(to - p, plane_normal);
            if (before * behind > 0 || before == behind) continue;
            const Point3 at = from + (to - from) * (before / (before - behind));
            if (const double d = dot(at - p, way); d > away && d < least) {
                least = d;
                first = Hit{at, unit(to - from)};
            }
        }
        return first;
    }

  private:
    // A corner in the plane counts for both pieces.
    static double height(const Vector3& v, const Vector3& plane_normal) {
        const double h = dot(v, plane_normal);
        return std::abs(h) < 1e-9 * length(v) ? 0 : h;
    }
    struct Piece {
        Point3 from, to;
    };
    std::vector<Piece> m_pieces;
};

// A rung turned square to the centre line, between the long sides; nothing where it would end on others.
std::optional<Rung> squared(const Run& run, std::size_t i, double narrowest, const Border& outline, double tol) {
    constexpr double no_longer = 1.25, most_apart = 30; // degrees between what run alike
    const Rung& rung = run[i];
    const Vector3 along = unit(run[std::min(i + 1, run.size() - 1)].centre() - run[i ? i - 1 : 0].centre());
    const Vector3 leaning = rung.b - rung.a, across = unit(leaning - along * dot(leaning, along));
    const auto a = outline.on_the_way(rung.centre(), -across, along, tol);
    const auto b = outline.on_the_way(rung.centre(), across, along, tol);
    const auto run_alike = [](const Vector3& u, const Vector3& v) {
        return std::abs(dot(u, v)) > std::cos(most_apart * degrees);
    };
    if (!a || !b || !run_alike(a->along, along) || !run_alike(b->along, along) || !run_alike(a->along, b->along))
        return {};
    const Rung straight{a->point, b->point};
    return straight.width() <= no_longer * std::max(rung.width(), narrowest) ? std::optional(straight) : std::nullopt;
}
// Where the centre lines of two legs meet, each told by its last two rungs. Nothing where they hardly bend.
std::optional<Point3> corner_of(const Rung& before, const Rung& last, const Rung& first, const Rung& behind) {
    constexpr double sharp = 15; // degrees
    const Vector3 in = unit(last.centre() - before.centre()), out = unit(behind.centre() - first.centre());
    if (VEC3_is_parallel(in, out, std::sin(sharp * degrees))) return {};
    const auto corner = h633(before.centre(), last.centre(), first.centre(), in - out * dot(in, out));
    const bool lies_between = corner && dot(*corner - last.centre(), in) > 0 && dot(first.centre() - *corner, out) > 0;
    return lies_between ? corner : std::nullopt;
}
// Round a sharp corner no rung is square to both sides, and their middles cut it short. One rung in the corner of the
// centre line takes their place.
Run with_corners(const Run& run, const std::vector<bool>& is_square) {
    Run out;
    for (std::size_t i = 0; i < run.size(); ++i) {
        std::size_t next = i;
        while (next < run.size() && !is_square[next]) ++next;
        const bool has_legs =
            next > i && i > 1 && is_square[i - 1] && is_square[i - 2] && next + 1 < run.size() && is_square[next + 1];
        const auto corner = has_legs ? corner_of(run[i - 2], run[i - 1], run[next], run[next + 1]) : std::nullopt;
        if (!corner) {
            out.push_back(run[i]);
            continue;
        }
        const Rung& nearest = run[(i + next) / 2];
        const Vector3 aside = *corner - nearest.centre();
        out.push_back({nearest.a + aside, nearest.b + aside});
        i = next - 1;
    }
    return out;
}

// Where the long sides differ much in length, as on a flange that turns back on itself, the rungs near its ends lean
// too far to be squared. There it is walked on, rung by rung.
void walk_on(Run& run, double narrowest, const Border& outline, double tol) {
    for (int end = 0; end < 2; ++end) {
        const std::size_t most = 2 * run.size();
        const double step = distance(run.back().centre(), run[run.size() - 2].centre());
        while (step > tol && run.size() < most) {
            const Run last(run.end() - 2, run.end());
            const Vector3 way = unit(last[1].centre() - last[0].centre()) * step;
            const Rung ahead{last[1].a + way, last[1].b + way};
            const auto next = squared({last[0], last[1], ahead}, 2, narrowest, outline, tol);
            if (!next || distance(next->centre(), ahead.centre()) > step) break; // a notch pushes the middle aside
            run.push_back(*next);
        }
        std::ranges::reverse(run);
    }
}

// The samples do not lie straight opposite each other, and the first and last of them lie on the short sides.
Run straightened(Run run, double narrowest, const Border& outline, double tol) {
    for (int pass = 0; pass < 2; ++pass) {
        Run better;
        std::vector<bool> is_square;
        std::size_t sound = 0; // up to the last that could be squared
        for (std::size_t i = 0; i < run.size(); ++i) {
            const auto straight = squared(run, i, narrowest, outline, tol);
            // On a nearly square flange one that lies on a short side could be turned by 90 degrees.
            const bool is_across = straight && dot(run[i].b - run[i].a, straight->across()) > run[i].width() / 2;
            if (!is_across && better.empty()) continue;
            better.push_back(straight.value_or(run[i]));
            is_square.push_back(straight.has_value());
            if (is_across) sound = better.size();
        }
        if (sound < 3) return run;
        better.resize(sound);
        run = with_corners(better, is_square);
    }
    walk_on(run, narrowest, outline, tol);
    return run;
}
// Beside a notch the middle of what is left lies aside. The row keeps its line, and the limits of the site say where on
// it there is room.
void bridge_notches(Run& run) {
    std::vector<double> widths;
    for (const Rung& rung : run) widths.push_back(rung.width());
    std::ranges::nth_element(widths, widths.begin() + widths.size() / 2);
    const double usual = widths[widths.size() / 2];
    const auto is_notched = [&](std::size_t i) { return run[i].width() < 0.95 * usual; };
    for (std::size_t i = 0; i < run.size(); ++i) {
        if (!is_notched(i)) continue;
        std::size_t next = i;
        while (next < run.size() && is_notched(next)) ++next;
        constexpr std::size_t beside = 3; // the nearest rungs lean already
        if (i > beside && next + beside < run.size()) {
            const std::size_t first = i - beside, last = next + beside - 1;
            const Vector3 way = run[last].centre() - run[first].centre(),
                          in = run[first].centre() - run[first - 1].centre(),
                          out = run[last + 1 < run.size() ? last + 1 : last].centre() - run[last].centre();
            if (VEC3_is_parallel(in, way, std::sin(3 * degrees)) &&
                (length(out) == 0 || VEC3_is_parallel(out, way, std::sin(3 * degrees)))) {
                const Vector3 a = run[last].a - run[first].a, b = run[last].b - run[first].b;
                for (std::size_t k = first + 1; k < last; ++k) {
                    const double f = double(k - first) / double(last - first);
                    run[k] = {run[first].a + a * f, run[first].b + b * f};
                }
            }
        }
        i = next;
    }
}
// With a rung more at either end, where the centre line meets the edge of the flange or of a hole.
void reach_out(Run& run, const Border& edges, double tol) {
    for (int end = 0; end < 2; ++end) {
        const Rung last = run.back();
        const Vector3 way = unit(last.centre() - run[run.size() - 2].centre());
        const auto edge = edges.on_the_way(last.centre(), way, unit(last.b - last.a), -tol);
        if (const double rest = edge ? dot(edge->point - last.centre(), way) : 0; rest > tol)
            run.push_back({last.a + way * rest, last.b + way * rest});
        std::ranges::reverse(run);
    }
}

// ---- rings and holes ----------------------------------------------------------------------------------------------

bool lies_on(BV_ENTITY_t sheet, const Rung& rung, const PlacementRules& rules) {
    constexpr double square_within = 2.5; // degrees
    return DIEDES_bv_range_point_sheet(sheet, rung.centre() * rules.scale.to_kernel, square_within).on;
}

// Flanges may hang together by the metal of a wall alone, as beside reliefs in the corners of a pan.
bool lies_on_ring(BV_ENTITY_t sheet, const Rung& rung, const PlacementRules& rules) {
    return rung.width() >= rules.flange_width && lies_on(sheet, rung, rules);
}

// By length, as the rungs across a disc lie closest together at its ends.
bool is_mostly_on(BV_ENTITY_t sheet, const Run& run, const PlacementRules& rules) {
    double on = 0, off = 0;
    for (std::size_t i = 1; i < run.size(); ++i)
        (lies_on(sheet, run[i], rules) ? on : off) += distance(run[i - 1].centre(), run[i].centre());
    return on > off;
}

// Round a window or a tube the ladder of the outline hangs in the air, and on a disc it misses most of the metal. There
// the rungs go to the other loop, which is about as long, or everywhere as far away. A ring with holes starts in one,
// so that no run is cut in two.
std::optional<Ladder> ring_of(BV_ENTITY_t sheet, const BV_list& outline, const Ladder& straight,
                              const PlacementRules& rules) {
    const auto length = [](const BV_list& loop) { return BV_TOPOL_eval_mass_props(loop).amount; };
    std::vector<BV_list> others = BV_BODY_find_laminar_edges(sheet);
    std::erase_if(others, [&](const BV_list& loop) { return std::ranges::count(loop, outline[0]) != 0; });
    if (others.empty()) return {};
    Ladder ring{{}, 0, std::ranges::max(others, {}, length)};
    constexpr double small_hole = 0.125;
    const double part = length(ring.inner) / length(outline);
    if (part < small_hole) return {};

    constexpr int n = 400;
    const CurveEvaluator other_side(BV_span(ring.inner), 5 * fine);
    for (const Point3& p : CurveEvaluator(BV_span(outline), 5 * fine).equal_points(n))
        ring.rungs.push_back({p * rules.scale.to_part, other_side.closest(p).point * rules.scale.to_part});
    const auto [narrowest, widest] = std::ranges::minmax(ring.rungs | std::views::transform(&Rung::width));
    const bool is_even = widest < std::min(1.5 * narrowest, rules.centreline_width);
    if (!is_even && (part < 0.5 || is_mostly_on(sheet, straight.rungs, rules))) return {};

    ring.narrowest = narrowest;
    const auto is_on = [&](const Rung& rung) { return lies_on_ring(sheet, rung, rules); };
    std::ranges::rotate(ring.rungs, std::ranges::find_if_not(ring.rungs, is_on));
    ring.rungs.push_back(Rung(ring.rungs[0]));
    return is_wide_enough(ring, rules) ? std::optional(ring) : std::nullopt;
}

std::vector<Run> split_at_holes(const Ladder& ladder, BV_ENTITY_t sheet, const PlacementRules& rules) {
    const auto is_on = ladder.inner.empty() ? lies_on : lies_on_ring;
    const bool goes_round_holes = rules.site.count && ladder.inner.empty(); // as the limits of the site say how
    if (const auto loops = BV_BODY_find_laminar_edges(sheet);
        goes_round_holes || (loops.size() == 1 && loops[0].size() == 1))
        return {ladder.rungs};
    std::vector<Run> runs(1);
    for (const Rung& rung : ladder.rungs)
        if (is_on(sheet, rung, rules))
            runs.back().push_back(rung);
        else if (runs.back().size() >= 2)
            runs.emplace_back();
    if (runs.back().size() < 2) runs.pop_back();
    return runs;
}
} // namespace

Vector3 Rung::across() const { return unit(b - a); }

std::optional<Ladder> LadderOf(BV_ENTITY_t sheet, const BV_list& outline, const PlacementRules& rules) {
    const Ladder sampled = ladder_of(outline, rules);
    Ladder ladder = ring_of(sheet, outline, sampled, rules).value_or(sampled);
    if (ladder.rungs.size() < 2 || !is_wide_enough(ladder, rules)) return {};
    if (ladder.inner.empty())
        ladder.rungs = straightened(ladder.rungs, ladder.narrowest, Border({outline}, rules), rules.Tolerance());
    const double widest = std::ranges::max(ladder.rungs, {}, &Rung::width).width(); // now that none leans
    return widest < rules.flange_width - rules.Tolerance() ? std::nullopt : std::optional(ladder);
}

std::vector<Run> RunsOn(BV_ENTITY_t sheet, const Ladder& ladder, const PlacementRules& rules) {
    const Border edges(BV_BODY_find_laminar_edges(sheet), rules);
    std::vector<Run> runs = split_at_holes(ladder, sheet, rules);
    for (Run& run : runs) {
        if (IsRound(run)) continue;
        if (!ladder.inner.empty()) run = straightened(run, ladder.narrowest, edges, rules.Tolerance());
        if (rules.site.count) bridge_notches(run);
        reach_out(run, edges, rules.Tolerance());
    }
    return runs;
}
} // namespace KYR::Weld
