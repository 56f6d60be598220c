// Looks across the strip that a flange is, and leaves out what lies over holes.
#include "weld/kinds/autopoint/ladder.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "weld/base/sheet/strip.h"
#include <ranges>

namespace KYR::Weld {
namespace {
// Of a disc, which has no sides. Of the samples that are half the outline apart, the nearest two lie across the middle
// of the flange. A quarter of the outline before them is its end, from where both sides are walked at once.
Ladder ladder_on_disc(const BV_list& outline, const PlacementRules& rules) {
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
Run rungs_of(const Strip& strip, const PlacementRules& rules) {
    constexpr int places = 200;
    Run run;
    for (const Strip::Middle& m : strip.FromEndToEnd(places))
        run.push_back({(m.point - m.across / 2) * rules.scale.to_part, (m.point + m.across / 2) * rules.scale.to_part});
    return run;
}
Ladder straight_ladder(BV_ENTITY_t sheet, const BV_list& outline, const PlacementRules& rules) {
    constexpr std::size_t enough = 50;
    constexpr double tab = 0.3; // reliefs leave some of the corners, far narrower than the flange
    Run run = rungs_of(Strip(sheet, 5 * fine), rules);
    if (run.size() < enough) return ladder_on_disc(outline, rules);
    const double width = run[run.size() / 2].width();
    const auto is_tab = [&](const Rung& rung) { return rung.width() < tab * width; };
    while (is_tab(run.back())) run.pop_back();
    run.erase(run.begin(), std::ranges::find_if_not(run, is_tab));
    return {run, width};
}
bool is_wide_enough(const Ladder& ladder, const PlacementRules& rules) {
    constexpr int enough_rungs = 10;
    const auto is_wide = [&](const Rung& r) { return r.width() > rules.flange_width; };
    return ladder.narrowest >= rules.flange_width - rules.Millimetres(1e-7) ||
           std::ranges::count_if(ladder.rungs, is_wide) >= enough_rungs;
}

// Beside a notch the middle of what is left lies aside. The row keeps its line, and the limits of the site say where on
// it there is room.
void bridge_notches(Run& run) {
    std::vector<double> widths = each(run, &Rung::width);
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
void reach_out(Run& run, const Strip& strip, const PlacementRules& rules) {
    for (int end = 0; end < 2; ++end) {
        const Rung last = run.back();
        const Vector3 way = unit(last.centre() - run[run.size() - 2].centre());
        const std::vector<Point3> ahead = strip.Ahead(last.centre() * rules.scale.to_kernel, way);
        if (const double rest = ahead.empty() ? 0 : dot(ahead.back() * rules.scale.to_part - last.centre(), way);
            rest > rules.Tolerance())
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

// Round a window or a tube there is another border; round a small hole, too, if that is everywhere as far away. A ring
// with holes starts in one, so that no run is cut in two.
std::optional<Ladder> ring_of(BV_ENTITY_t sheet, const PlacementRules& rules) {
    const Strip ring(sheet, 5 * fine, true);
    Run run = ring.IsRing() ? rungs_of(ring, rules) : Run{};
    if (run.empty()) return {};
    const auto [narrowest, widest] = std::ranges::minmax(run | std::views::transform(&Rung::width));
    const bool is_even = widest < std::min(1.5 * narrowest, rules.centreline_width);
    if (!is_even && !ring.HasWindow()) return {};

    run.pop_back();
    const auto is_on = [&](const Rung& rung) { return lies_on_ring(sheet, rung, rules); };
    std::ranges::rotate(run, std::ranges::find_if_not(run, is_on));
    run.push_back(Rung(run[0]));
    return Ladder{run, narrowest, ring.AskSides()->edges[1]};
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

std::optional<Ladder> LadderOf(BV_ENTITY_t sheet, const PlacementRules& rules) {
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet);
    if (outline.empty()) return {};
    const auto ring = ring_of(sheet, rules);
    const Ladder ladder = ring ? *ring : straight_ladder(sheet, outline, rules);
    if (ladder.rungs.size() < 2 || !is_wide_enough(ladder, rules)) return {};
    const double widest = std::ranges::max(ladder.rungs, {}, &Rung::width).width();
    return widest < rules.flange_width - rules.Tolerance() ? std::nullopt : std::optional(ladder);
}

std::vector<Run> RunsOn(BV_ENTITY_t sheet, const Ladder& ladder, const PlacementRules& rules) {
    const Strip strip(sheet, 5 * fine);
    std::vector<Run> runs = split_at_holes(ladder, sheet, rules);
    for (Run& run : runs) {
        if (IsRound(run)) continue;
        if (rules.site.count) bridge_notches(run);
        reach_out(run, strip, rules);
    }
    return runs;
}
} // namespace KYR::Weld
