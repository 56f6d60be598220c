// A flange is seen as a ladder: samples of its outline that lie opposite each other are its rungs, and their middles
// are its centre line. The welds are spaced along that.
#include "weld/kinds/autopoint/locations.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/topology.h"
#include "host/part/occurrence.h"
#include <numeric>

namespace KYR::Weld {
namespace {
struct Rung {
    Point3 a, b;
    Point3 centre() const { return Math::middle(a, b); }
    double width() const { return distance(a, b); }
};
using Run = std::vector<Rung>;

Vector3 unit(Vector3 v) { return VEC3_unitize(v), v; }

// ---- the ladder ---------------------------------------------------------------------------------------------------

struct Ladder {
    Run rungs;
    double narrowest; // across its middle
    BV_list inner{};  // the other side of a ring, whose last rung is its first
};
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
    static double height(const Vector3& v,
                         const Vector3& plane_normal) { // a corner in the plane counts for both pieces
        const double h = dot(v, plane_normal);
        return std::abs(h) < 1e-9 * length(v) ? 0 : h;
    }
    struct Piece {
        Point3 from, to;
    };
    std::vector<Piece> m_pieces;
};

// The same rung square to the centre line, between the long sides; nothing where it would end on others.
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
// The samples do not lie straight opposite each other, and the first and last of them lie on the short sides.
Run straightened(Run run, double narrowest, const Border& outline, double tol) {
    for (int pass = 0; pass < 2; ++pass) {
        Run better;
        std::size_t sound = 0; // up to the last that could be squared
        for (std::size_t i = 0; i < run.size(); ++i) {
            const auto straight = squared(run, i, narrowest, outline, tol);
            if (straight || !better.empty()) better.push_back(straight.value_or(run[i]));
            if (straight) sound = better.size();
        }
        if (sound < 3) return run;
        better.resize(sound);
        run = std::move(better);
    }
    return run;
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

bool lies_on(BV_ENTITY_t sheet, const Rung& rung, const PlacementRules& rules) {
    constexpr double square_within = 2.5; // degrees
    return DIEDES_bv_range_point_sheet(sheet, rung.centre() * rules.scale.to_kernel, square_within).on;
}
std::vector<Run> SplitCenterlineAtHoles(const Run& rungs, BV_ENTITY_t sheet, const PlacementRules& rules) {
    if (const auto loops = BV_BODY_find_laminar_edges(sheet); loops.size() == 1 && loops[0].size() == 1) return {rungs};
    std::vector<Run> runs(1);
    for (const Rung& rung : rungs)
        if (lies_on(sheet, rung, rules))
            runs.back().push_back(rung);
        else if (runs.back().size() >= 2)
            runs.emplace_back();
    if (runs.back().size() < 2) runs.pop_back();
    return runs;
}

// Round a window or a tube the ladder of the outline hangs in the air. There the rungs go to the other loop, which is
// about as long. A ring with holes starts in one, so that no run is cut in two.
std::optional<Ladder> ring_of(BV_ENTITY_t sheet, const BV_list& outline, const Ladder& straight,
                              const PlacementRules& rules) {
    const auto length = [](const BV_list& loop) { return BV_TOPOL_eval_mass_props(loop).amount; };
    const auto is_on = [&](const Rung& rung) { return lies_on(sheet, rung, rules); };
    std::vector<BV_list> others = BV_BODY_find_laminar_edges(sheet);
    std::erase_if(others, [&](const BV_list& loop) { return std::ranges::count(loop, outline[0]) != 0; });
    if (others.empty()) return {};
    Ladder ring{{}, 0, std::ranges::max(others, {}, length)};
    if (2 * length(ring.inner) < length(outline) ||
        2 * std::ranges::count_if(straight.rungs, is_on) > std::ssize(straight.rungs))
        return {};

    constexpr int n = 400;
    const CurveEvaluator other_side(BV_span(ring.inner), 5 * fine);
    for (const Point3& p : CurveEvaluator(BV_span(outline), 5 * fine).equal_points(n))
        ring.rungs.push_back({p * rules.scale.to_part, other_side.closest(p).point * rules.scale.to_part});
    ring.narrowest = std::ranges::min(ring.rungs, {}, &Rung::width).width();
    std::ranges::rotate(ring.rungs, std::ranges::find_if_not(ring.rungs, is_on));
    ring.rungs.push_back(Rung(ring.rungs[0]));
    return is_wide_enough(ring, rules) ? std::optional(ring) : std::nullopt;
}

// ---- how many, and how far apart ----------------------------------------------------------------------------------

std::vector<double> stations_of(const Run& run) { // of each rung along the centre line
    std::vector<double> stations{0};
    for (std::size_t i = 1; i < run.size(); ++i)
        stations.push_back(stations.back() + distance(run[i].centre(), run[i - 1].centre()));
    return stations;
}

struct Slots {
    int count;
    double start, spacing;
};
int gaps_in(double length, const PlacementRules& rules) {
    const int gaps = static_cast<int>((length + rules.Millimetres(1e-6)) / rules.most_spacing);
    const bool too_wide = !gaps || length / gaps - rules.spacing_tolerance > rules.most_spacing + rules.Tolerance();
    return gaps + too_wide;
}
Slots slots_round(double length, const PlacementRules& rules) {
    int count = gaps_in(length, rules);
    while (count < rules.least_points && length / (count + 1) >= rules.least_spacing) ++count;
    return {count, length / count / 2, length / count};
}
Slots slots_on(const Run& run, const std::vector<double>& stations, double narrowest, const PlacementRules& rules) {
    // Where the flange runs out to a tip, that does not count.
    const auto is_tip = [&](std::size_t i) {
        return run[i].width() <= std::min(0.8 * narrowest, rules.Millimetres(6));
    };
    std::size_t first = 0, last = run.size() - 1;
    while (first + 1 < run.size() && is_tip(first + 1)) ++first;
    while (last > 0 && is_tip(last - 1)) --last;
    const double start = stations[first] + rules.end_distance;
    const double length = stations[last] - rules.end_distance - start, room = length + rules.Millimetres(1e-6);

    if ((rules.least_points - 1) * rules.most_spacing > room || length <= rules.Tolerance()) {
        if (room < rules.least_spacing || length <= rules.Tolerance()) return {1, start + length / 2, length};
        return room >= 2 * rules.least_spacing ? Slots{3, start, length / 2} : Slots{2, start, length};
    }
    const int gaps = gaps_in(length, rules);
    return {gaps + 1, start, length / gaps};
}

// ---- the points ---------------------------------------------------------------------------------------------------

using Sides = std::array<std::vector<Point3>, 2>; // the ends of the rung beside each slot
void place_on(const Run& run, const std::vector<double>& stations, const Slots& slots, const PlacementRules& rules,
              OverlapSheet& sheet, Sides& sides) {
    const double tol = 5 * rules.Tolerance();
    const auto add = [&](const Point3& at, const Vector3& direction, int number) {
        EasySpotPoint& p = sheet.NewPoint();
        p.sequence_number = number;
        p.spacing = slots.spacing;
        p.start_distance = slots.start;
        p.vertex = at;
        p.direction = direction;
    };
    std::size_t t = 1;
    for (int slot = 0; slot < slots.count; ++slot) {
        const double station = slots.start + slot * slots.spacing;
        while (t + 1 < run.size() && stations[t] < station) ++t;
        sides[0].push_back(run[t].a);
        sides[1].push_back(run[t].b);

        const double f = (station - stations[t - 1]) / (stations[t] - stations[t - 1]);
        const Vector3 along_a = run[t].a - run[t - 1].a, along_b = run[t].b - run[t - 1].b;
        const Vector3 forward = unit(run[t].centre() - run[t - 1].centre());
        const Rung rung{run[t - 1].a + along_a * f, run[t - 1].b + along_b * f};
        if (rung.width() >= rules.centreline_width - rules.Millimetres(1e-7) &&
            DFM_abs_angle_between_vecs(forward, rung.b - rung.a) >= 60) {
            const Vector3 inwards = unit(rung.b - rung.a) * rules.edge_offset;
            add(rung.a + inwards, unit(along_a), EasySpotPoint::one_of_a_pair);
            add(rung.b - inwards, -unit(along_b), EasySpotPoint::one_of_a_pair);
        } else if (rung.width() > tol)
            add(rung.centre(), forward, slot);
    }
}

// ---- which way they look ------------------------------------------------------------------------------------------

struct NearEdge {
    double distance;
    bool is_sharp;
};
std::optional<NearEdge> nearest_edge(tag_t body, const Point3& p, const PlacementRules& rules) {
    if (!body) return {};
    const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(body);
    const Point3 at = own == body ? p : OCC_untransform_point(body, p);
    const BV_range_r near = BV_range(BV_BODY_ask_edges(PX_ask_ptag_of_ky_eid(own)),
                                     at * PART_ask_bv_scale_factors(PART_ask_part_of_object(own)).to_kernel);
    if (!near) return {};
    return NearEdge{near.distance * rules.scale.to_part, !BV_EDGE_is_smooth(near.a.entity, 45 * degrees)};
}
// The welds of a flange are turned alike: by the side on which its metal ends, and does not bend away.
bool is_cut_edge(const Point3& p, const std::array<tag_t, 2>& bodies, const PlacementRules& rules) {
    const auto top = nearest_edge(bodies[0], p, rules);
    if (!top || top->distance <= 5 * rules.Tolerance()) return !top || top->is_sharp;
    const auto below = nearest_edge(bodies[1], p, rules);
    return !below || (below->distance <= rules.Millimetres(6) && below->is_sharp);
}

// The middles of the edges that the points lie on, and of those between them. In metres.
std::vector<Point3> CollectCurveMidPointsNearPoints(const BV_list& outline, std::span<const Point3> points) {
    std::set<BV_ENTITY_t> taken;
    for (const Point3& p : points)
        if (const BV_range_r on = BV_range(outline, p, {2 * fine})) taken.insert(on.a.entity);
    if (taken.size() > 1) {
        BV_list rest = outline;
        std::erase_if(rest, [&](BV_ENTITY_t edge) { return taken.contains(edge); });
        std::vector<BV_list> gaps = DFM_sort_bv_edges(rest, fine);
        std::ranges::stable_sort(gaps, std::greater{},
                                 [](const BV_list& gap) { return BV_TOPOL_eval_mass_props(gap).amount; });
        for (std::size_t i = 1; i < gaps.size(); ++i) taken.insert(gaps[i].begin(), gaps[i].end());
    }
    std::vector<Point3> middles;
    for (const BV_ENTITY_t edge : outline)
        if (taken.contains(edge)) middles.push_back(DIE_ADD_interior_sample_bv_edge(edge, 1).at(0));
    return middles;
}
std::vector<Point3> scaled(std::vector<Point3> points, double factor) {
    for (Point3& p : points) p = p * factor;
    return points;
}
} // namespace

void CreateWeldLocations(OverlapSheet& sheet, const std::array<tag_t, 2>& bodies, const PlacementRules& rules) {
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet.sheet);
    if (outline.empty()) return;
    const Ladder sampled = ladder_of(outline, rules);
    Ladder ladder = ring_of(sheet.sheet, outline, sampled, rules).value_or(sampled);
    if (ladder.rungs.size() < 2 || !is_wide_enough(ladder, rules)) return;
    if (ladder.inner.empty())
        ladder.rungs = straightened(ladder.rungs, ladder.narrowest, Border({outline}, rules), rules.Tolerance());

    Sides sides;
    const Border edges(BV_BODY_find_laminar_edges(sheet.sheet), rules);
    std::vector<Run> runs = SplitCenterlineAtHoles(ladder.rungs, sheet.sheet, rules);
    for (Run& run : runs) {
        const bool is_round = !ladder.inner.empty() && run.size() == ladder.rungs.size();
        if (!is_round) reach_out(run, edges, rules.Tolerance());
        const std::vector<double> stations = stations_of(run);
        if (runs.size() > 1 && stations.back() < rules.flange_width) continue;
        place_on(run, stations,
                 is_round ? slots_round(stations.back(), rules) : slots_on(run, stations, ladder.narrowest, rules),
                 rules, sheet, sides);
    }
    if (sheet.Points().empty()) return;

    const auto [to_kernel, to_part] = rules.scale;
    const bool turned = !is_cut_edge(ladder.rungs[ladder.rungs.size() / 2].a, bodies, rules);
    const FaceFinder faces(sheet.sheet);
    for (EasySpotPoint& p : sheet.Points()) {
        const auto on = faces.nearest(p.vertex * to_kernel);
        if (on) p.vertex = on->point * to_part;
        p.normal = on ? on->normal : Vector3{0, 0, 1};
        if (turned) p.direction = -p.direction;
    }
    for (const int side : {0, 1})
        sheet.guides[side] =
            scaled(CollectCurveMidPointsNearPoints(side && !ladder.inner.empty() ? ladder.inner : outline,
                                                   scaled(sides[side], to_kernel)),
                   to_part);
}

void RemovePointsTooCloseToOverlapSheetEdges(OverlapSheet& sheet, const PlacementRules& rules) {
    if (sheet.Points().empty()) return;
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet.sheet);
    const BV_range_o within{0.425 * rules.flange_width * rules.scale.to_kernel};
    sheet.RemoveWeldPoints(
        [&](const Point3& p) { return static_cast<bool>(BV_range(outline, p * rules.scale.to_kernel, within)); });
}
} // namespace KYR::Weld
