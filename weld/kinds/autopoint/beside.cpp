// Offers all places along the row that have room, and spreads the welds over them.
#include "weld/kinds/autopoint/beside.h"
#include <algorithm>
#include <cmath>

namespace KYR::Weld {
namespace {
// Between the welds that are there. Without them a gap that just takes one weld more might get two.
std::vector<double> even_steps(const std::vector<RowPlace>& welds, const RowRules& row) {
    std::vector<double> ends{row.first, row.last}, steps;
    for (const RowPlace& weld : welds) ends.push_back(weld.at);
    std::ranges::sort(ends);
    for (std::size_t i = 1; i < ends.size(); ++i) {
        // Each gap is cut into the fewest steps that keep within row.most: 100 with a most of 40
        // gives ceil(2.5) = 3 steps, so stations at 33.3 and 66.7. The 1e-9 holds a gap of 80 at
        // two steps despite rounding.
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
// Full means that the welds reach both ends of the row within tol and no two neighbours are
// farther apart than row.most. They are taken by value because they get sorted here.
bool is_full(std::vector<RowPlace> welds, const RowRules& row, double tol) {
    std::ranges::sort(welds, {}, &RowPlace::at);
    const auto is_wide = [&](const RowPlace& a, const RowPlace& b) { return b.at - a.at > row.most; };
    return !welds.empty() && welds.front().at <= row.first + tol && welds.back().at >= row.last - tol &&
           std::ranges::adjacent_find(welds, is_wide) == welds.end();
}
// At the places nearest to its ends, where others bar these.
void start_where_it_can(RowRules& row, const std::vector<RowPlace>& places) {
    // An end moves to the nearest free place, say from 5 to 8; where the nearest place already has
    // a weld the end stays. The list must not be empty, as min needs an element; Stations returns
    // earlier in that case.
    for (double* end : {&row.first, &row.last}) {
        const auto away = [end](const RowPlace& place) { return std::abs(place.at - *end); };
        const RowPlace& nearest = std::ranges::min(places, {}, away);
        if (!nearest.has_weld) *end = nearest.at;
    }
}
// A ring has no ends: it starts and ends at one weld.
std::vector<double> spread_round(std::vector<RowPlace> places, double length, RowRules row, double step) {
    if (places.empty()) return {};
    // Comparing by has_weld picks a place with a weld if there is one, otherwise the first place.
    // The stations are then turned so that this one is 0 and, as a copy, also length: on a ring of
    // 100 with the origin at 30, a place at 10 becomes 80.
    const RowPlace origin = std::ranges::max(places, {}, &RowPlace::has_weld);
    for (RowPlace& place : places) place.at = std::fmod(place.at - origin.at + length, length);
    std::ranges::sort(places, {}, &RowPlace::at);
    places.front().has_weld = true;
    places.push_back({length, true, origin.joins_others, origin.detour});
    row.first = 0;
    row.last = length;
    // The spreading asks in turned stations, while ShortCut knows those of the line, so the start
    // is added back. The sum may run past the length; ShortCut folds it back on a ring.
    if (row.shorter)
        row.shorter = [start = origin.at, shorter = row.shorter](double from, double to) {
            return shorter(from + start, to + start);
        };
    std::vector<double> welds = SpreadWelds(places, row, step);
    // The origin was marked as welded to fix both ends. Where no weld stands there yet, its
    // station has to be added by hand.
    if (!origin.has_weld) welds.push_back(0);
    for (double& station : welds) station = std::fmod(station + origin.at, length);
    return welds;
}
} // namespace

// ---- one weld -----------------------------------------------------------------------------------------------------

RowBeside::RowBeside(const Line& line, int side, const Neighbours& neighbours, const Clearance& clearance)
    : m_line(line), m_side(side), m_neighbours(neighbours), m_clearance(clearance), m_rules(line.rules()),
      m_usual_way_aside(m_rules.site.count ? UsualWayAside() : 0) {}

std::optional<Line::Place> RowBeside::InLine(double station) const {
    const auto second = m_side ? m_line.at(station, 1) : std::nullopt;
    return second ? second : m_line.at(station, 0);
}
std::optional<Line::Place> RowBeside::PlaceAt(double station) const {
    const auto place = InLine(station);
    if (!place) return {};
    return m_rules.site.count ? WithinLimits(*place) : WithRoom(*place);
}
std::optional<Line::Place> RowBeside::WithinLimits(Line::Place place) const {
    const auto aside = m_clearance.Aside(place, [&](const Point3& at) { return m_neighbours.IsClear(at); });
    if (!aside) return {};
    place.aside = *aside;
    place.at = place.at + place.behind.across() * *aside;
    return place;
}
std::optional<Line::Place> RowBeside::WithRoom(Line::Place place) const {
    const double half = place.behind.width() / 2;
    if (m_neighbours.Room(place.at, half) >= m_rules.edge_offset) return place;
    if (place.is_one_of_two || m_neighbours.Cover(place.at)) return {};

    // Where another sheet lies on a side of the flange, the rest is one of its own, if it is wide enough.
    const Point3 middle = place.at;
    const Vector3 to_edge = place.behind.across() * half;
    const bool is_narrowed = m_neighbours.Cover(middle + to_edge) || m_neighbours.Cover(middle - to_edge);
    double room = (is_narrowed ? m_rules.flange_width / 2 : m_rules.edge_offset) - m_rules.Tolerance();
    // The search goes outwards from the middle by a millimetre at a time, and takes a place only
    // if it has more room than the best so far. As half - way is the most that a place can have,
    // it can stop early: with half 10 and a best of 5, ways from 5 on cannot win.
    for (double way = 0; way < half - room; way += m_rules.Millimetres(1))
        for (const double aside : {way, -way}) {
            const Point3 at = middle + place.behind.across() * aside;
            if (const double here = std::min(half - way, m_neighbours.Room(at, half - way)); here > room) {
                room = here;
                place.at = at;
                place.aside = aside;
            }
        }
    return place.aside != 0 ? std::optional(place) : std::nullopt;
}
bool RowBeside::IsAside(const Line::Place& place) const {
    // A place in the middle is never aside, even if the row as a whole has left it. Without limits
    // of the site the usual way is 0, so there a shift of more than half a millimetre counts.
    return place.aside != 0 && std::abs(place.aside - m_usual_way_aside) > m_rules.Millimetres(0.5);
}
// Takes the median of the shifts at nine inner stations, so that a few odd places do not sway it.
// It runs while the object is being built: the member that it fills has to stay the last one
// declared, since PlaceAt uses the others, and PlaceAt must not read it.
double RowBeside::UsualWayAside() const {
    constexpr int samples = 9;
    std::vector<double> ways;
    for (int i = 1; i <= samples; ++i)
        if (const auto place = PlaceAt(m_line.length() * i / (samples + 1))) ways.push_back(place->aside);
    if (ways.empty()) return 0;
    std::ranges::sort(ways);
    return ways[ways.size() / 2];
}

// ---- the row ------------------------------------------------------------------------------------------------------

std::vector<RowPlace> RowBeside::WeldsBeside() const {
    std::vector<RowPlace> places;
    const double most = m_rules.WidestGap();
    for (const auto& [weld, joins_others] : m_neighbours.Welds()) {
        const Line::Foot foot = m_line.nearest(weld);
        const auto here = InLine(foot.station);
        const bool has_two_rows = m_line.at(foot.station, 1).has_value();
        if (!here || (has_two_rows && foot.side != m_side) || foot.away > here->behind.width() / 2 + m_rules.Depth(4))
            continue;
        // A weld beside the row reaches less far along it. With most 50 and the weld 30 aside,
        // sqrt(2500 - 900) = 40 is left, so it enters with a detour of 10. From most on, the
        // detour is the whole of most.
        const double aside = std::abs(dot(weld - here->at, here->behind.across()));
        if (!has_two_rows || aside < m_rules.LeastSpacing()) // else it belongs to no row
            places.push_back(
                {foot.station, true, joins_others, most - std::sqrt(std::max(0., most * most - aside * aside))});
    }
    return places;
}
// Round a corner of the flange welds are nearer to each other than along it.
double RowBeside::ShortCut(double from, double to) const {
    const auto on_line = [&](double station) {
        return InLine(IsRound(m_line.run()) ? std::fmod(station, m_line.length()) : station);
    };
    const auto a = on_line(from), b = on_line(to);
    return a && b ? std::max(0., to - from - distance(a->at, b->at)) : 0;
}
RowRules RowBeside::RulesFor(const EvenRow& even) const {
    const double first = even.Station(0), last = even.Station(even.count - 1), length = last - first;
    // A row too short for least_points at most_spacing gets a narrower most. With 3 points, 50
    // between them and a length of 80 (below 100), a least_spacing of 15 makes most max(30, 40) =
    // 40, which leaves room for a weld in the middle.
    const bool is_short = !m_rules.site.count && (m_rules.least_points - 1) * m_rules.most_spacing > length;
    const double half = is_short ? m_rules.least_spacing : m_rules.LeastSpacing(),
                 most = is_short ? std::max(2 * half, length / 2) : m_rules.WidestGap();
    // The clamp needs half to be no larger than least_spacing.
    const double least = std::max(std::clamp(even.spacing, half, m_rules.least_spacing), // only a gap that is too wide
                                  m_neighbours.LeastSpacing());                          // gets closer ones
    const double to_others = m_rules.site.count ? m_rules.site.spacing : least;
    RowRules row{first, last, least, most + m_rules.Tolerance(), to_others, m_rules.site.count};

    const Run& run = m_line.run();
    // If the row is straight to within a tenth of a millimetre, shorter stays empty, and its users
    // here test for that. The lambda holds this, so the rules must not outlive the object.
    const double straight = distance(run.front().centre(), run.back().centre());
    if (m_rules.site.count && m_line.length() - straight >= m_rules.Millimetres(0.1))
        row.shorter = [this](double from, double to) { return ShortCut(from, to); };
    return row;
}
bool RowBeside::IsFree(const EvenRow& even, const RowRules& row) const {
    if (even.count >= 2 && even.spacing < m_neighbours.LeastSpacing() - m_rules.Tolerance()) return false;
    const std::vector<double> stations = even.Stations();
    std::vector<double> stops = stations;
    // On a ring the gap from the last weld back to the first counts as well, so the first station
    // is entered again one round later.
    if (IsRound(m_line.run()) && stations.size() > 1) stops.push_back(stations[0] + m_line.length());
    for (std::size_t i = 1; row.shorter && i < stops.size(); ++i) {
        const double apart = stops[i] - stops[i - 1] - row.shorter(stops[i - 1], stops[i]);
        if (apart < m_rules.least_spacing - m_rules.Tolerance()) return false;
    }
    return std::ranges::all_of(stations, [&](double station) {
        const auto place = PlaceAt(station);
        return place && !IsAside(*place) && m_neighbours.Lack(place->at) == 0;
    });
}
std::vector<double> RowBeside::StationsToTry(const EvenRow& even, const std::vector<RowPlace>& welds,
                                             const RowRules& row) const {
    const bool is_round = IsRound(m_line.run());
    // Stations may lie beyond the ends of the even row: on a ring by half a spacing, elsewhere by
    // what the end distance has over the edge offset, so by 5 with 12 and 7.
    double beyond = is_round ? even.spacing / 2 : std::max(0., m_rules.end_distance - m_rules.edge_offset);
    if (!is_round && m_rules.site.count && even.count == 1)
        beyond += std::max(0., even.spacing) / 2; // it stands in the middle

    // The even steps come first because Stations, when it looks for the least lack, keeps the
    // earlier of two equal stations.
    std::vector<double> stations = even_steps(welds, row);
    if (!is_round) stations.insert(stations.end(), {row.first - beyond, row.last + beyond});
    for (const double station : middles_between(m_line, m_neighbours.Others()))
        if (station >= row.first - beyond && station <= row.last + beyond) stations.push_back(station);
    const double step = Step(row);
    for (int i = -static_cast<int>(beyond / step); row.first + i * step <= row.last + beyond; ++i)
        stations.push_back(row.first + i * step);
    return stations;
}
double RowBeside::Step(const RowRules& row) const {
    // The step divides the row evenly, so that its last station is met: a length of 10.5 with a
    // fine step of 1 gives 11 steps. A row of one station has length 0 and takes the fine step,
    // which avoids dividing by zero.
    const double length = row.last - row.first, fine_step = std::max(m_rules.Millimetres(1), m_line.length() / 2000);
    return length > fine_step ? length / std::ceil(length / fine_step) : fine_step;
}
std::vector<double> RowBeside::Stations(const EvenRow& even) const {
    std::vector<RowPlace> places = WeldsBeside();
    RowRules row = RulesFor(even);
    if (places.empty() && IsFree(even, row)) return even.Stations();
    if (!IsRound(m_line.run()) && is_full(places, row, m_rules.Tolerance())) return {};

    // The farthest station is the fallback for a row with neither a weld nor a free place. If
    // least_lack is still HUGE_VAL, no station had a place, and the row stays empty.
    double least_lack = HUGE_VAL, farthest = 0;
    for (const double station : StationsToTry(even, places, row)) {
        const auto place = PlaceAt(station);
        if (!place) continue;
        if (const double lack = m_neighbours.Lack(place->at); lack == 0)
            places.push_back({.at = station, .is_aside = IsAside(*place)});
        else if (lack < least_lack) {
            least_lack = lack;
            farthest = station;
        }
    }
    if (places.empty()) return least_lack < HUGE_VAL ? std::vector{farthest} : std::vector<double>{};
    std::ranges::sort(places, {}, &RowPlace::at);
    // Taken before the ends move, so that it is the step with which the places were tried.
    const double step = Step(row);
    if (m_rules.site.count) start_where_it_can(row, places);
    return IsRound(m_line.run()) ? spread_round(places, m_line.length(), row, step) : SpreadWelds(places, row, step);
}
} // namespace KYR::Weld
