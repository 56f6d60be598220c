// Each spot has to be there before its wall is joined to its sheets. Where that goes round in a circle, one of the
// walls comes last, at the cost of the spots that hold it there.
#include "weld/kinds/autopoint/access.h"
#include "host/system/ranges.h"
#include <algorithm>
#include <fmt/ranges.h>
#include <map>

namespace KYR::Weld {
namespace {
using Kind = std::pair<std::string, std::set<std::string>>; // the wall and the sheets of a spot

// The spot comes first when the other one joins its wall to one of its sheets. A spot of wall A on
// S1 and S2 precedes one of wall B on A and S1, but not the other way round.
bool has_to_precede(const Kind& spot, const Kind& other) {
    const auto& [wall, sheets] = spot;
    return other.second.contains(wall) &&
           std::ranges::any_of(sheets, [&](const std::string& sheet) { return other.second.contains(sheet); });
}
using Row = std::vector<char>;
// The intermediate kind has to be the outermost loop for longer chains to be found. With 0 before
// 1, 1 before 2 and 2 before 0, all entries become set; ways[i][i] then tells that i is part of a
// circle.
std::vector<Row> ways_between(const std::vector<Kind>& kinds) { // also by way of others
    const std::size_t n = kinds.size();
    std::vector<Row> ways(n, Row(n));
    for (std::size_t i = 0; i < n; ++i)
        for (std::size_t k = 0; k < n; ++k) ways[i][k] = has_to_precede(kinds[i], kinds[k]);
    for (std::size_t by = 0; by < n; ++by)
        for (std::size_t i = 0; i < n; ++i)
            for (std::size_t k = 0; ways[i][by] && k < n; ++k) ways[i][k] |= ways[by][k];
    return ways;
}
std::string told(const std::set<std::string>& names) { // "SPW9 SPW10"
    std::vector<std::string> sorted(names.begin(), names.end());
    // The set yields SPW10 before SPW9. Sorting by length puts SPW9 first, and being stable it
    // keeps names of equal length in alphabetical order.
    std::ranges::stable_sort(sorted, {}, &std::string::size);
    return STR_join_ranges(sorted);
}
std::string advice_on_circle(const std::vector<const ClosedInSpot*>& spots) {
    std::set<std::string> walls;
    for (const ClosedInSpot* spot : spots) walls.insert(spot->wall);
    std::vector<std::string> choices;
    for (const std::string& last : walls) {
        // The wall that comes last costs the spots that have it among their sheets. With P of wall
        // A on B and S, and Q of wall B on A and S, A last loses Q and B last loses P.
        std::set<std::string> lost;
        for (const ClosedInSpot* spot : spots)
            if (spot->sheets.contains(last)) lost.insert(spot->name);
        choices.push_back(fmt::format("with {} last no gun gets to {}", last, told(lost)));
    }
    return fmt::format(
        "{} close each other's spots in, so that one of them has to come last: {}. Delete the spots that "
        "are lost by the order that you choose, or join the sheets there from one side.",
        fmt::join(walls, " and "), fmt::join(choices, ", "));
}
} // namespace

std::vector<std::string> AdviceOnOrder(std::span<const ClosedInSpot> spots) {
    std::map<Kind, std::vector<const ClosedInSpot*>> by_kind;
    for (const ClosedInSpot& spot : spots) by_kind[{spot.wall, spot.sheets}].push_back(&spot);
    // Keeps the order of the map, so that one index serves both kinds and ways.
    const std::vector<Kind> kinds = each(by_kind, [](const auto& known) { return known.first; });
    const std::vector<Row> ways = ways_between(kinds);

    std::map<std::string, std::set<std::string>> before; // the spots that are welded before each wall
    std::vector<std::string> lines;
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        if (!ways[i][i]) {
            for (const ClosedInSpot* spot : by_kind[kinds[i]])
                if (spot->is_new) before[spot->wall].insert(spot->name);
            continue;
        }
        std::vector<const ClosedInSpot*> circle;
        bool is_told = false;
        for (std::size_t k = 0; k < kinds.size(); ++k)
            if (ways[i][k] && ways[k][i]) {
                // A circle is reported at its lowest index only: with 1, 3 and 4 in one circle, 3
                // and 4 find the earlier 1 and add no line.
                is_told |= k < i;
                std::ranges::copy(by_kind[kinds[k]], std::back_inserter(circle));
            }
        // A circle without a new spot gives no advice, but one new spot is enough to bring the old
        // ones into it as well.
        if (!is_told && std::ranges::any_of(circle, &ClosedInSpot::is_new)) lines.push_back(advice_on_circle(circle));
    }
    for (const auto& [wall, names] : before)
        lines.push_back(
            wall.empty()
                ? fmt::format("No gun gets to {}, which the sheets that they join close in: delete them, or join the "
                              "sheets there from one side.",
                              told(names))
                : fmt::format("No gun gets to {} once {} closes the hollow there: weld them before, or delete them.",
                              told(names), wall));
    return lines;
}
} // namespace KYR::Weld
