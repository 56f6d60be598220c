// Rows come in one by one. Each looks for the cheapest chain of exchanges that ends at a free column; prices of rows
// and columns keep all costs in sight at zero or more.
#include "host/math/pairs.h"
#include <algorithm>
#include <limits>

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

std::vector<int> pair_alike(std::size_t before, std::size_t now,
                            const std::function<bool(std::size_t, std::size_t)>& stands,
                            const std::function<double(std::size_t, std::size_t)>& distance) {
    std::vector<int> partner(before, -1);
    std::vector<bool> taken(now);
    std::size_t standing = 0;
    for (std::size_t i = 0; i < before; ++i)
        for (std::size_t k = 0; k < now && partner[i] < 0; ++k)
            if (!taken[k] && stands(i, k)) partner[i] = static_cast<int>(k), taken[k] = true, ++standing;
    const bool is_one_of_two = before == 2 && standing == 1;
    if (before != now || 2 * standing > before || is_one_of_two) return partner;
    const auto all = cheapest_pairs(before, [&](std::size_t i, std::size_t k) {
        const double d = distance(i, k); // squares keep the sequence, whatever the steps
        return d * d;
    });
    std::ranges::copy(all, partner.begin());
    return partner;
}
