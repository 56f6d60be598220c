// Spaces the welds along the centre line of a flange, and turns them alike.
#include "weld/kinds/autopoint/locations.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/topology.h"
#include "host/part/occurrence.h"
#include "weld/kinds/autopoint/ladder.h"
#include "weld/kinds/autopoint/row.h"

namespace KYR::Weld {
namespace {
// ---- the row ------------------------------------------------------------------------------------------------------

class Line { // along a run. One weld lies in the middle of a flange, two lie near the edges of a wide one.
  public:
    Line(const Run& run, const PlacementRules& rules) : m_run(run), m_rules(rules), m_stations{0} {
        for (std::size_t i = 1; i < run.size(); ++i)
            m_stations.push_back(m_stations.back() + distance(run[i].centre(), run[i - 1].centre()));
    }
    const Run& run() const { return m_run; }
    double station(std::size_t rung) const { return m_stations[rung]; }
    double length() const { return m_stations.back(); }
    int sides() const {
        return std::ranges::any_of(m_run, [&](const Rung& r) { return r.width() >= 0.999 * m_rules.centreline_width; })
                   ? 2
                   : 1;
    }

    struct Place {
        Point3 at;
        Vector3 direction;
        bool is_one_of_two;
        const Rung& behind;
        bool is_aside = false; // of the middle
    };
    std::optional<Place> at(double station, int side) const; // there is a second side only where it is wide
    struct Foot {
        double station, away;
        int side;
    };
    Foot nearest(const Point3&) const;

  private:
    const Run& m_run;
    const PlacementRules& m_rules;
    std::vector<double> m_stations; // of each rung
};
std::optional<Line::Place> Line::at(double station, int side) const {
    const auto behind = std::lower_bound(m_stations.begin() + 1, m_stations.end() - 1, station);
    const std::size_t t = behind - m_stations.begin();
    const double f = (station - m_stations[t - 1]) / (m_stations[t] - m_stations[t - 1]);
    const Vector3 along_a = m_run[t].a - m_run[t - 1].a, along_b = m_run[t].b - m_run[t - 1].b;
    const Vector3 forward = m_run[t].centre() - m_run[t - 1].centre();
    const Rung rung{m_run[t - 1].a + along_a * f, m_run[t - 1].b + along_b * f};
    const bool has_room_for_two = rung.width() > 2 * m_rules.edge_offset + m_rules.Millimetres(1);
    if (rung.width() >= m_rules.centreline_width - m_rules.Millimetres(1e-7) && has_room_for_two &&
        DFM_abs_angle_between_vecs(forward, rung.b - rung.a) >= 60) {
        const Vector3 inwards = rung.across() * m_rules.edge_offset;
        if (side) return Place{rung.b - inwards, -along_b, true, m_run[t]};
        return Place{rung.a + inwards, along_a, true, m_run[t]};
    }
    if (side || rung.width() <= 5 * m_rules.Tolerance()) return {};
    return Place{rung.centre(), forward, false, m_run[t]};
}
Line::Foot Line::nearest(const Point3& p) const {
    Foot foot{0, HUGE_VAL, 0};
    for (std::size_t t = 1; t < m_run.size(); ++t) {
        const Point3 from = m_run[t - 1].centre();
        const Vector3 way = m_run[t].centre() - from;
        const double f = std::clamp(dot(p - from, way) / dot(way, way), 0., 1.);
        if (const double away = distance(from + way * f, p); away < foot.away)
            foot = {m_stations[t - 1] + f * (m_stations[t] - m_stations[t - 1]), away,
                    distance(p, m_run[t].a) > distance(p, m_run[t].b)};
    }
    return foot;
}

// ---- how many, and how far apart ----------------------------------------------------------------------------------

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
Slots slots_on(const Line& line, double narrowest, const PlacementRules& rules) {
    const Run& run = line.run();
    // Where the flange runs out to a tip, that does not count.
    const auto is_tip = [&](std::size_t i) {
        return run[i].width() <= std::min(0.8 * narrowest, rules.Millimetres(6));
    };
    std::size_t first = 0, last = run.size() - 1;
    while (first + 1 < run.size() && is_tip(first + 1)) ++first;
    while (last > 0 && is_tip(last - 1)) --last;
    const double start = line.station(first) + rules.end_distance;
    const double length = line.station(last) - rules.end_distance - start, room = length + rules.Millimetres(1e-6);

    if ((rules.least_points - 1) * rules.most_spacing > room || length <= rules.Tolerance()) {
        const double least = rules.LeastSpacing();
        if (room < least || length <= rules.Tolerance()) return {1, start + length / 2, length};
        return room >= 2 * least ? Slots{3, start, length / 2} : Slots{2, start, length};
    }
    const int gaps = gaps_in(length, rules);
    return {gaps + 1, start, length / gaps};
}

std::vector<double> even_row(const Slots& slots) {
    std::vector<double> row;
    for (int slot = 0; slot < slots.count; ++slot) row.push_back(slots.start + slot * slots.spacing);
    return row;
}

// ---- beside other sheets ------------------------------------------------------------------------------------------

std::vector<RowPlace> welds_beside(const Line& line, int side, const Neighbours& neighbours,
                                   const PlacementRules& rules) {
    std::vector<RowPlace> places;
    for (const Point3& weld : neighbours.Welds()) {
        const Line::Foot foot = line.nearest(weld);
        const auto second = line.at(foot.station, 1), here = side && second ? second : line.at(foot.station, 0);
        if (!here || (second && foot.side != side) || foot.away > here->behind.width() / 2 + rules.Depth(4)) continue;
        const double aside = std::abs(dot(weld - here->at, here->behind.across()));
        if (aside < rules.LeastSpacing())
            places.push_back({foot.station, true, aside * aside / (2 * rules.LeastSpacing())});
    }
    return places;
}
// A ring has no ends: it starts and ends at one weld.
std::vector<double> spread_round(std::vector<RowPlace> places, double length, RowRules row, double step) {
    if (places.empty()) return {};
    const RowPlace origin = std::ranges::max(places, {}, &RowPlace::has_weld);
    for (RowPlace& place : places) place.at = std::fmod(place.at - origin.at + length, length);
    std::ranges::sort(places, {}, &RowPlace::at);
    places.front().has_weld = true;
    places.push_back({length, true, origin.detour});
    row.first = 0;
    row.last = length;
    std::vector<double> welds = SpreadWelds(places, row, step);
    if (!origin.has_weld) welds.push_back(0);
    for (double& station : welds) station = std::fmod(station + origin.at, length);
    return welds;
}
// Beside the border of another sheet a weld may leave the middle, not below that sheet.
std::optional<Line::Place> place_beside(const Line& line, int side, double station, const Neighbours& neighbours,
                                        const PlacementRules& rules) {
    const auto second = side ? line.at(station, 1) : std::nullopt;
    auto place = second ? second : line.at(station, 0);
    if (!place || neighbours.LeaveRoom(place->at)) return place;
    if (place->is_one_of_two || neighbours.Cover(place->at)) return {};
    const Point3 middle = place->at;
    const double step = rules.Millimetres(1), room = place->behind.width() / 2 - rules.edge_offset;
    place->is_aside = true;
    for (double way = step; way <= room; way += step)
        for (const double aside : {way, -way}) {
            place->at = middle + place->behind.across() * aside;
            if (neighbours.LeaveRoom(place->at)) return place;
        }
    return {};
}
// The row keeps off their borders, and goes on from the welds through them.
std::vector<double> row_beside(const Line& line, int side, const Slots& slots, const Neighbours& neighbours,
                               const PlacementRules& rules) {
    const auto place_at = [&](double station) { return place_beside(line, side, station, neighbours, rules); };
    const auto is_free = [&](double station) {
        const auto place = place_at(station);
        return place && !place->is_aside;
    };
    const std::vector<double> even = even_row(slots);
    std::vector<RowPlace> places = welds_beside(line, side, neighbours, rules);
    if (places.empty() && std::ranges::all_of(even, is_free)) return even;

    const double length = even.back() - even.front(), fine_step = std::max(rules.Millimetres(1), line.length() / 2000);
    const double step = length > fine_step ? length / std::ceil(length / fine_step) : fine_step;
    const bool is_round = IsRound(line.run()), is_short = (rules.least_points - 1) * rules.most_spacing > length;
    const double beyond = is_round ? slots.spacing / 2 : std::max(0., rules.end_distance - rules.edge_offset);
    for (int i = -static_cast<int>(beyond / step); even.front() + i * step <= even.back() + beyond; ++i)
        if (const double station = even.front() + i * step; const auto place = place_at(station))
            places.push_back({.at = station, .is_aside = place->is_aside});
    std::ranges::sort(places, {}, &RowPlace::at);
    const double least = rules.LeastSpacing(), most = rules.most_spacing + rules.spacing_tolerance;
    const RowRules row{even.front(), even.back(), least, is_short ? 2 * least : most};
    return is_round ? spread_round(places, line.length(), row, step) : SpreadWelds(places, row, step);
}

// ---- the points ---------------------------------------------------------------------------------------------------

using Sides = std::array<std::vector<Point3>, 2>; // the ends of the rung beside each weld
void place_on(const Line& line, const Slots& slots, const Neighbours* neighbours, const PlacementRules& rules,
              OverlapSheet& sheet, Sides& sides) {
    std::vector<std::pair<double, int>> welds;
    for (int side = 0; side < line.sides(); ++side)
        for (const double station : neighbours ? row_beside(line, side, slots, *neighbours, rules) : even_row(slots))
            welds.emplace_back(station, side);
    std::ranges::sort(welds);
    int number = 0;
    for (const auto& [station, side] : welds) {
        const auto even = line.at(station, side);
        if (!even) continue;
        const auto beside = neighbours ? place_beside(line, side, station, *neighbours, rules) : even;
        const Line::Place& place = beside ? *beside : *even;
        sides[0].push_back(place.behind.a);
        sides[1].push_back(place.behind.b);
        EasySpotPoint& p = sheet.NewPoint();
        p.sequence_number = place.is_one_of_two ? EasySpotPoint::one_of_a_pair : number++;
        p.spacing = slots.spacing;
        p.start_distance = slots.start;
        p.vertex = place.at;
        p.direction = place.direction;
        VEC3_unitize(p.direction);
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

void CreateWeldLocations(OverlapSheet& sheet, const std::array<tag_t, 2>& bodies, const PlacementRules& rules,
                         const Neighbours* neighbours) {
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet.sheet);
    if (outline.empty()) return;
    const std::optional<Ladder> ladder = LadderOf(sheet.sheet, outline, rules);
    if (!ladder) return;

    Sides sides;
    const std::vector<Run> runs = RunsOn(sheet.sheet, *ladder, rules);
    for (const Run& run : runs) {
        const Line line(run, rules);
        if (runs.size() > 1 && line.length() < rules.flange_width) continue;
        place_on(line, IsRound(run) ? slots_round(line.length(), rules) : slots_on(line, ladder->narrowest, rules),
                 neighbours, rules, sheet, sides);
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

void RemovePointsTooCloseToOverlapSheetEdges(OverlapSheet& sheet, const PlacementRules& rules) {
    if (sheet.Points().empty()) return;
    const BV_list outline = DIEDES_UTILS_ask_outer_laminar_edges(sheet.sheet);
    const BV_range_o within{0.425 * rules.flange_width * rules.scale.to_kernel};
    sheet.RemoveWeldPoints(
        [&](const Point3& p) { return static_cast<bool>(BV_range(outline, p * rules.scale.to_kernel, within)); });
}
} // namespace KYR::Weld
