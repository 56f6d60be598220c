// Takes the cheapest way from one end of the row to the other, and evens it out.
#include "weld/kinds/autopoint/row.h"
#include <algorithm>
#include <cmath>

namespace KYR::Weld {
namespace {
// In welds: a stretch that is too wide is worth any number of them, also where they leave others that are too wide; a
// gap that is too narrow a few.
double cost_of_width(double bare, const RowRules& rules) {
    return bare > rules.most * (1 + 1e-9) ? 10 * bare * bare / (rules.most * rules.most) : 0;
}
double cost_of_gap(double gap, double bend, double least, const RowRules& rules) {
    const double uneven = 1e-3 * gap * gap / (rules.most * rules.most) + cost_of_width(gap, rules);
    gap -= bend;
    if (gap >= least * (1 - 1e-9)) return uneven;
    return uneven + (rules.is_strict ? 1000 : 2 + 5 * (1 - gap / least));
}
// No end moves inwards only to save a weld, or to leave out what lies behind a wide gap.
double cost_of_end(double inwards, const RowRules& rules) {
    if (std::abs(inwards) < 1e-6 * rules.least) return 0;
    return (inwards > 0 ? 1 : 0.5) + inwards * inwards / (rules.least * rules.least) + cost_of_width(inwards, rules);
}

// Two old welds may stand on the same side of the row.
double gap_between(const RowPlace& a, const RowPlace& b) {
    return b.at - a.at + (a.has_weld && b.has_weld ? 0 : a.detour + b.detour);
}

// Of two ways that cost the same but for rounding, always the same one is taken.
bool is_less(double cost, double other) { return cost < other - 1e-9; }

std::vector<std::size_t> cheapest_way(std::span<const RowPlace> places, const RowRules& rules) {
    constexpr std::size_t none = -1;
    std::vector<double> costs(places.size());
    std::vector<std::size_t> before(places.size(), none);
    bool may_start = true;
    for (std::size_t i = 0; i < places.size(); ++i) {
        costs[i] = may_start ? cost_of_end(places[i].at - rules.first, rules) : HUGE_VAL;
        for (std::size_t k = i; k-- > 0;) {
            const double gap = places[i].at - places[k].at;
            const double cost =
                costs[k] + cost_of_gap(gap_between(places[k], places[i]), rules.Bend(places[k].at, places[i].at),
                                       rules.Least(places[k], places[i]), rules);
            if (is_less(cost, costs[i])) {
                costs[i] = cost;
                before[i] = k;
            }
            if (places[k].has_weld || (gap > 2 * rules.most && before[i] != none)) break;
        }
        costs[i] += places[i].is_aside ? 8 : !places[i].has_weld;
        may_start &= !places[i].has_weld;
    }
    std::size_t end = none;
    double least = HUGE_VAL;
    for (std::size_t i = places.size(); i-- > 0;) {
        if (const double cost = costs[i] + cost_of_end(rules.last - places[i].at, rules); is_less(cost, least)) {
            least = cost;
            end = i;
        }
        if (places[i].has_weld) break;
    }
    std::vector<std::size_t> way;
    for (; end != none; end = before[end]) way.push_back(end);
    std::ranges::reverse(way);
    return way;
}

struct Weld {
    RowPlace place;
    double low, high; // the stretch in which it may move
};
// Each goes to the middle between its neighbours, or as near to it as the least distances allow. No gap that was narrow
// enough becomes too wide by that.
void even_out(std::vector<Weld>& welds, const RowRules& rules) {
    constexpr int most_rounds = 20000;
    for (int round = 0; round < most_rounds; ++round) {
        double moved = 0;
        for (std::size_t i = 1; i + 1 < welds.size(); ++i) {
            if (welds[i].place.has_weld) continue;
            const RowPlace &before = welds[i - 1].place, &own = welds[i].place, &behind = welds[i + 1].place;
            double middle = (before.at - before.detour + behind.at + behind.detour) / 2;
            const double first = before.at + rules.Least(before, own), last = behind.at - rules.Least(own, behind);
            if (first <= last) middle = std::clamp(middle, first, last);
            double at = std::clamp(middle, welds[i].low, welds[i].high);
            if (behind.at - own.at <= rules.most) at = std::max(at, behind.at - rules.most);
            if (own.at - before.at <= rules.most) at = std::min(at, before.at + rules.most);
            if (rules.shorter && (at - before.at - rules.Bend(before.at, at) < rules.Least(before, own) ||
                                  behind.at - at - rules.Bend(at, behind.at) < rules.Least(own, behind)))
                continue;
            moved = std::max(moved, std::abs(at - welds[i].place.at));
            welds[i].place.at = at;
        }
        if (moved < 1e-9 * (welds.back().place.at - welds.front().place.at)) return;
    }
}
// The ends of a row that starts and ends late were found step by step: as far as that leaves one nearer than the other,
// the row moves to the middle. One that is longer than its flange wants it to be sticks out alike at both ends.
void centre(std::vector<Weld>& welds, const RowRules& rules, double step) {
    const double before = welds.front().place.at - rules.first, behind = rules.last - welds.back().place.at;
    const double way = (behind - before) / 2;
    const bool sticks_out = std::min(before, behind) < -1e-6 * rules.least;
    if (!sticks_out && (std::min(before, behind) < step || std::abs(way) > 0.51 * step)) return;
    const auto may_move = [&](const Weld& weld) {
        return !weld.place.has_weld && weld.place.at + way >= weld.low && weld.place.at + way <= weld.high;
    };
    if (std::ranges::all_of(welds, may_move))
        for (Weld& weld : welds) weld.place.at += way;
}
} // namespace

std::vector<double> SpreadWelds(std::span<const RowPlace> places, const RowRules& rules, double step) {
    std::vector<Weld> welds;
    for (const std::size_t i : cheapest_way(places, rules)) {
        const auto is_open = [&](std::size_t k) {
            return places[k + 1].at - places[k].at < 1.5 * step && places[k + 1].is_aside == places[k].is_aside;
        };
        std::size_t low = i, high = i;
        while (low > 0 && is_open(low - 1)) --low;
        while (high + 1 < places.size() && is_open(high)) ++high;
        welds.push_back({places[i], places[low].at, places[high].at});
    }
    if (!welds.empty()) {
        even_out(welds, rules);
        centre(welds, rules, step);
    }
    std::vector<double> fresh;
    for (const Weld& weld : welds)
        if (!weld.place.has_weld) fresh.push_back(weld.place.at);
    return fresh;
}
} // namespace KYR::Weld
