// Pairs at least cost, and by the way that most of them have gone.
#include "host/math/pairs.h"
#include <algorithm>
#include <limits>
#include <numeric>

// Rows come in one by one. Each looks for the cheapest chain of exchanges that ends at a free column; prices of rows
// and columns keep all costs in sight at zero or more.
std::vector<std::size_t> cheapest_pairs(std::size_t count,
                                        const std::function<double(std::size_t, std::size_t)>& cost) {
    std::vector<double> costs(count * count); // each asked once
    for (std::size_t i = 0; i < costs.size(); ++i) costs[i] = cost(i / count, i % count);
    const std::size_t none = count; // the column where the new row waits
    std::vector<double> row_price(count, 0), column_price(count + 1, 0);
    std::vector<std::size_t> row_of(count + 1, none);
    for (std::size_t row = 0; row < count; ++row) {
        std::vector<double> least(count, std::numeric_limits<double>::infinity());
        std::vector<std::size_t> came_from(count, none);
        std::vector<bool> seen(count + 1, false);
        std::size_t column = none;
        row_of[none] = row;
        do {
            seen[column] = true;
            const std::size_t from = row_of[column];
            std::size_t next = none;
            for (std::size_t k = 0; k < count; ++k) {
                if (seen[k]) continue;
                const double more = costs[from * count + k] - row_price[from] - column_price[k];
                if (more < least[k]) least[k] = more, came_from[k] = column;
                if (next == none || least[k] < least[next]) next = k;
            }
            const double step = least[next];
            for (std::size_t k = 0; k <= count; ++k)
                if (seen[k])
                    row_price[row_of[k]] += step, column_price[k] -= step;
                else if (k < count)
                    least[k] -= step;
            column = next;
        } while (row_of[column] != none);
        for (; column != none; column = came_from[column]) row_of[column] = row_of[came_from[column]];
    }
    std::vector<std::size_t> out(count);
    for (std::size_t k = 0; k < count; ++k) out[row_of[k]] = k;
    return out;
}

using KYR::Math::Point3, KYR::Math::Vector3;

// Who stands where each of those before would, had it gone this way; each taken once.
static std::vector<int> gone_by(const Vector3& way, std::span<const Point3> before, std::span<const Point3> now,
                                std::span<const std::size_t> by_x, double same_place) {
    std::vector<int> partner(before.size(), -1);
    std::vector<bool> taken(now.size());
    for (std::size_t i = 0; i < before.size(); ++i) {
        const Point3 there = before[i] + way;
        const auto x = [&](std::size_t k) { return now[k].x; };
        for (auto k = std::ranges::lower_bound(by_x, there.x - same_place, {}, x);
             k != by_x.end() && now[*k].x <= there.x + same_place && partner[i] < 0; ++k)
            if (!taken[*k] && distance(there, now[*k]) <= same_place)
                partner[i] = static_cast<int>(*k), taken[*k] = true;
    }
    return partner;
}

std::vector<int> pair_alike(std::span<const Point3> before, std::span<const Point3> now, double same_place) {
    std::vector<std::size_t> by_x(now.size());
    std::iota(by_x.begin(), by_x.end(), 0);
    std::ranges::sort(by_x, {}, [&](std::size_t k) { return now[k].x; });
    const auto count = [](const std::vector<int>& partners) {
        return partners.size() - static_cast<std::size_t>(std::ranges::count(partners, -1));
    };
    const std::size_t all = std::min(before.size(), now.size());
    const std::vector<int> standing = gone_by({}, before, now, by_x, same_place);
    if (2 * count(standing) > all || (all == 2 && count(standing) == 1)) return standing;

    constexpr std::size_t looks = 5; // of any five most have gone the common way, if there is one
    bool is_clear = false;
    std::vector<int> best(before.size(), -1);
    const std::size_t tried = std::min(looks, before.size());
    for (std::size_t i = 0; i < tried; ++i) {
        const Point3& from = before[i * before.size() / tried];
        for (const Point3& p : now) {
            std::vector<int> those = gone_by(p - from, before, now, by_x, same_place);
            if (those == best || count(those) < count(best)) continue;
            is_clear = count(those) > count(best);
            best = std::move(those);
        }
    }
    if (all > 1 && is_clear && 2 * count(best) > all) return best;
    if (before.size() != now.size()) return standing;
    const auto in_sequence = cheapest_pairs(all, [&](std::size_t i, std::size_t k) {
        const Vector3 way = now[k] - before[i]; // whose square keeps the sequence, whatever the steps
        return dot(way, way);
    });
    return {in_sequence.begin(), in_sequence.end()};
}
