// Spaces the welds along the centre line of a flange, and turns them alike.
#include "weld/kinds/autopoint/locations.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/topology.h"
#include "host/part/occurrence.h"
#include "weld/kinds/autopoint/ladder.h"

namespace KYR::Weld {
namespace {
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
        VEC3_unitize(p.direction);
    };
    std::size_t t = 1;
    for (int slot = 0; slot < slots.count; ++slot) {
        const double station = slots.start + slot * slots.spacing;
        while (t + 1 < run.size() && stations[t] < station) ++t;
        sides[0].push_back(run[t].a);
        sides[1].push_back(run[t].b);

        const double f = (station - stations[t - 1]) / (stations[t] - stations[t - 1]);
        const Vector3 along_a = run[t].a - run[t - 1].a, along_b = run[t].b - run[t - 1].b;
        const Vector3 forward = run[t].centre() - run[t - 1].centre();
        const Rung rung{run[t - 1].a + along_a * f, run[t - 1].b + along_b * f};
        const bool has_room_for_two = rung.width() > 2 * rules.edge_offset + rules.Millimetres(1);
        if (rung.width() >= rules.centreline_width - rules.Millimetres(1e-7) && has_room_for_two &&
            DFM_abs_angle_between_vecs(forward, rung.b - rung.a) >= 60) {
            const Vector3 inwards = rung.across() * rules.edge_offset;
            add(rung.a + inwards, along_a, EasySpotPoint::one_of_a_pair);
            add(rung.b - inwards, -along_b, EasySpotPoint::one_of_a_pair);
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
    const BV_range_r near = BV_range(BV_BODY_ask_edges(PX_ask_ptag_of_ky_eid(own)), at * scale_of(own).to_kernel);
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
    const std::optional<Ladder> ladder = LadderOf(sheet.sheet, outline, rules);
    if (!ladder) return;

    Sides sides;
    const std::vector<Run> runs = RunsOn(sheet.sheet, *ladder, rules);
    for (const Run& run : runs) {
        const std::vector<double> stations = stations_of(run);
        if (runs.size() > 1 && stations.back() < rules.flange_width) continue;
        place_on(run, stations,
                 IsRound(run) ? slots_round(stations.back(), rules) : slots_on(run, stations, ladder->narrowest, rules),
                 rules, sheet, sides);
    }
    if (sheet.Points().empty()) return;

    const auto [to_kernel, to_part] = rules.scale;
    const bool turned = !is_cut_edge(ladder->rungs[ladder->rungs.size() / 2].a, bodies, rules);
    const FaceFinder faces(sheet.sheet);
    for (EasySpotPoint& p : sheet.Points()) {
        const auto on = faces.nearest(p.vertex * to_kernel);
        if (on) p.vertex = on->point * to_part;
        p.normal = on ? on->normal : Vector3{0, 0, 1};
        if (turned) p.direction = -p.direction;
    }
    for (const int side : {0, 1})
        sheet.guides[side] =
            scaled(CollectCurveMidPointsNearPoints(side && !ladder->inner.empty() ? ladder->inner : outline,
                                                   scaled(sides[side], to_kernel)),
                   to_part);
}

void KeepOffBorder(OverlapSheet& sheet, const OverlapSheet& beside, const PlacementRules& rules) {
    const auto [to_kernel, to_part] = rules.scale;
    const FaceFinder own(sheet.sheet), other(beside.sheet);
    for (EasySpotPoint& p : sheet.Points()) {
        const auto border = other.nearest(p.vertex * to_kernel, (rules.edge_offset + rules.Depth(2)) * to_kernel);
        if (!border) continue;
        const Vector3 way = p.vertex - border->point * to_part, along = way - p.normal * dot(way, p.normal);
        const double away = length(along);
        if (away < rules.Tolerance() || away > rules.edge_offset) continue;
        const Point3 free = p.vertex + along * (rules.edge_offset / away - 1);
        p.vertex = own.nearest(free * to_kernel)->point * to_part;
    }
}
void RemovePointsTooCloseToOverlapSheetEdges(OverlapSheet& sheet, const PlacementRules& rules) {
    if (sheet.Points().empty()) return;
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet.sheet);
    const BV_range_o within{0.425 * rules.flange_width * rules.scale.to_kernel};
    sheet.RemoveWeldPoints(
        [&](const Point3& p) { return static_cast<bool>(BV_range(outline, p * rules.scale.to_kernel, within)); });
}
} // namespace KYR::Weld
