// Offers all places along the row that have room, and spreads the welds over them.
#include "weld/kinds/autopoint/beside.h"
#include "weld/kinds/autopoint/row.h"
#include <algorithm>
#include <cmath>

namespace KYR::Weld {
namespace {
std::vector<RowPlace> welds_beside(const Line& line, int side, const Neighbours& neighbours,
                                   const PlacementRules& rules) {
    std::vector<RowPlace> places;
    const double most = rules.WidestGap();
    for (const auto& [weld, joins_others] : neighbours.Welds()) {
        const Line::Foot foot = line.nearest(weld);
        const auto second = line.at(foot.station, 1), here = side && second ? second : line.at(foot.station, 0);
        if (!here || (second && foot.side != side) || foot.away > here->behind.width() / 2 + rules.Depth(4)) continue;
        const double aside = std::abs(dot(weld - here->at, here->behind.across()));
        if (!second || aside < rules.LeastSpacing()) // else it belongs to no row
            places.push_back(
                {foot.station, true, joins_others, most - std::sqrt(std::max(0., most * most - aside * aside))});
    }
    return places;
}
// Between the welds that are there. Without them a gap that just takes one weld more might get two.
std::vector<double> even_steps(const std::vector<RowPlace>& welds, const RowRules& row) {
    std::vector<double> ends{row.first, row.last}, steps;
    for (const RowPlace& weld : welds) ends.push_back(weld.at);
    std::ranges::sort(ends);
    for (std::size_t i = 1; i < ends.size(); ++i) {
        const double gap = ends[i] - ends[i - 1], count = std::ceil(gap / row.most - 1e-9);
        for (int k = 1; k < count; ++k) steps.push_back(ends[i - 1] + gap * k / count);
    }
    return steps;
}
// Between the welds of another row, where there may be room for just one.
std::vector<double> middles_between(const Line& line, const std::vector<Point3>& others) {
    std::vector<double> feet, middles;
    for (const Point3& weld : others) feet.push_back(line.nearest(weld).station);
    std::ranges::sort(feet);
    for (std::size_t i = 1; i < feet.size(); ++i) middles.push_back((feet[i - 1] + feet[i]) / 2);
    return middles;
}
// Round a corner of the flange welds are nearer to each other than along it.
std::function<double(double, double)> shorter_way(const Line& line, int side, const PlacementRules& rules) {
    const double straight = distance(line.run().front().centre(), line.run().back().centre());
    if (!rules.site.count || line.length() - straight < rules.Millimetres(0.1)) return {};
    return [&line, side](double from, double to) {
        const auto at = [&](double station) {
            const auto second = side ? line.at(station, 1) : std::nullopt;
            return second ? second : line.at(station, 0);
        };
        const auto a = at(from), b = at(to);
        return a && b ? std::max(0., to - from - distance(a->at, b->at)) : 0;
    };
}
// At the places nearest to its ends, where others bar these.
void start_where_it_can(RowRules& row, const std::vector<RowPlace>& places) {
    for (double* end : {&row.first, &row.last}) {
        const auto away = [end](const RowPlace& place) { return std::abs(place.at - *end); };
        const RowPlace& nearest = std::ranges::min(places, {}, away);
        if (!nearest.has_weld) *end = nearest.at;
    }
}
// A ring has no ends: it starts and ends at one weld.
std::vector<double> spread_round(std::vector<RowPlace> places, double length, RowRules row, double step) {
    if (places.empty()) return {};
    const RowPlace origin = std::ranges::max(places, {}, &RowPlace::has_weld);
    for (RowPlace& place : places) place.at = std::fmod(place.at - origin.at + length, length);
    std::ranges::sort(places, {}, &RowPlace::at);
    places.front().has_weld = true;
    places.push_back({length, true, origin.joins_others, origin.detour});
    row.first = 0;
    row.last = length;
    std::vector<double> welds = SpreadWelds(places, row, step);
    if (!origin.has_weld) welds.push_back(0);
    for (double& station : welds) station = std::fmod(station + origin.at, length);
    return welds;
}
// Off a bend the whole row leaves the middle of its flange.
double usual_way_aside(const Line& line, const std::function<std::optional<Line::Place>(double)>& place_at) {
    constexpr int samples = 9;
    std::vector<double> ways;
    for (int i = 1; i <= samples; ++i)
        if (const auto place = place_at(line.length() * i / (samples + 1))) ways.push_back(place->aside);
    if (ways.empty()) return 0;
    std::ranges::sort(ways);
    return ways[ways.size() / 2];
}
} // namespace

std::optional<Line::Place> PlaceBeside(const Line& line, int side, double station, const Neighbours& neighbours,
                                       const Clearance& clearance, const PlacementRules& rules) {
    const auto second = side ? line.at(station, 1) : std::nullopt;
    auto place = second ? second : line.at(station, 0);
    if (!place) return {};
    if (rules.site.count) {
        const auto aside = clearance.Aside(
            *place, [&](const Point3& at) { return neighbours.IsOnMetal(at) && !neighbours.Cover(at); });
        if (!aside) return {};
        place->aside = *aside;
        place->at = place->at + place->behind.across() * *aside;
        return place;
    }
    const double half = place->behind.width() / 2;
    if (neighbours.Room(place->at, half) >= rules.edge_offset) return place;
    if (place->is_one_of_two || neighbours.Cover(place->at)) return {};

    // Where another sheet lies on a side of the flange, the rest is one of its own, if it is wide enough.
    const Point3 middle = place->at;
    const Vector3 to_edge = place->behind.across() * half;
    const bool is_narrowed = neighbours.Cover(middle + to_edge) || neighbours.Cover(middle - to_edge);
    double room = (is_narrowed ? rules.flange_width / 2 : rules.edge_offset) - rules.Tolerance();
    for (double way = 0; way < half - room; way += rules.Millimetres(1))
        for (const double aside : {way, -way}) {
            const Point3 at = middle + place->behind.across() * aside;
            if (const double here = std::min(half - way, neighbours.Room(at, half - way)); here > room) {
                room = here;
                place->at = at;
                place->aside = aside;
            }
        }
    return place->aside != 0 ? place : std::nullopt;
}
std::vector<double> RowBeside(const Line& line, int side, const std::vector<double>& even, double spacing,
                              const Neighbours& neighbours, const Clearance& clearance, const PlacementRules& rules) {
    const auto place_at = [&](double station) {
        return PlaceBeside(line, side, station, neighbours, clearance, rules);
    };
    const double usual = rules.site.count ? usual_way_aside(line, place_at) : 0;
    const auto is_aside = [&](const Line::Place& place) {
        return place.aside != 0 && std::abs(place.aside - usual) > rules.Millimetres(0.5);
    };
    const auto is_free = [&](double station) {
        const auto place = place_at(station);
        return place && !is_aside(*place) && neighbours.Lack(place->at) == 0;
    };
    std::vector<RowPlace> places = welds_beside(line, side, neighbours, rules);
    const auto shorter = IsRound(line.run()) ? nullptr : shorter_way(line, side, rules);
    bool leaves_room = even.size() < 2 || spacing >= neighbours.LeastSpacing();
    for (std::size_t i = 1; shorter && i < even.size(); ++i)
        leaves_room &= even[i] - even[i - 1] - shorter(even[i - 1], even[i]) >= rules.least_spacing - rules.Tolerance();
    if (places.empty() && leaves_room && std::ranges::all_of(even, is_free)) return even;

    const double length = even.back() - even.front(), fine_step = std::max(rules.Millimetres(1), line.length() / 2000);
    const double step = length > fine_step ? length / std::ceil(length / fine_step) : fine_step;
    const bool is_round = IsRound(line.run());
    const bool is_short = !rules.site.count && (rules.least_points - 1) * rules.most_spacing > length;
    double beyond = is_round ? spacing / 2 : std::max(0., rules.end_distance - rules.edge_offset);
    if (!is_round && rules.site.count && even.size() == 1)
        beyond += std::max(0., spacing) / 2; // it stands in the middle
    const double half = is_short ? rules.least_spacing : rules.LeastSpacing(),
                 most = is_short ? std::max(2 * half, length / 2) : rules.WidestGap();
    const double least = std::max(std::clamp(spacing, half, rules.least_spacing), // only a gap that is too wide gets
                                  neighbours.LeastSpacing());                     // closer ones
    const double to_others = rules.site.count ? rules.site.spacing : least;
    RowRules row{even.front(), even.back(), least, most + rules.Tolerance(), to_others, rules.site.count, shorter};
    double least_lack = HUGE_VAL, farthest = 0;
    const auto offer = [&](double station) {
        const auto place = place_at(station);
        if (!place) return;
        if (const double lack = neighbours.Lack(place->at); lack == 0)
            places.push_back({.at = station, .is_aside = is_aside(*place)});
        else if (lack < least_lack) {
            least_lack = lack;
            farthest = station;
        }
    };
    for (const double station : even_steps(places, row)) offer(station);
    for (const double station : middles_between(line, neighbours.Others()))
        if (station >= even.front() - beyond && station <= even.back() + beyond) offer(station);
    for (int i = -static_cast<int>(beyond / step); even.front() + i * step <= even.back() + beyond; ++i)
        offer(even.front() + i * step);
    if (places.empty()) return least_lack < HUGE_VAL ? std::vector{farthest} : std::vector<double>{};
    std::ranges::sort(places, {}, &RowPlace::at);
    if (rules.site.count) start_where_it_can(row, places);
    return is_round ? spread_round(places, line.length(), row, step) : SpreadWelds(places, row, step);
}
} // namespace KYR::Weld
