// What stays without spots, so that the user can be told of it.
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/system/text.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/plates/part_titles.h"
#include "weld/kinds/autopoint/clearance.h"
#include "weld/kinds/autopoint/locations.h"
#include "weld/kinds/autopoint/regions.h"
#include <cmath>
#include <set>

namespace KYR::Weld {
using Region = ClearanceBrowserInterference;

namespace {
// As if it were a rectangle.
double width_of(BV_ENTITY_t sheet) {
    const double area = BV_TOPOL_eval_mass_props(sheet).amount;
    const double half = BV_TOPOL_eval_mass_props(DIEDES_UTILS_ask_outer_laminar_edges(sheet)).amount / 2;
    return (half - std::sqrt(std::max(0., half * half - 4 * area))) / 2;
}
std::optional<Ladder> ladder_on(const OverlapSheet& sheet, PlacementRules rules) {
    rules.flange_width = 0;
    return LadderOf(sheet.sheet, DIEDES_UTILS_ask_outer_laminar_edges(sheet.sheet), rules);
}
// Where the flange lacks least.
std::optional<Clearance::Width> widest_place(const Region& region, const OverlapSheet& sheet,
                                             const PlacementRules& rules) {
    const auto ladder = ladder_on(sheet, rules);
    if (!ladder) return {};
    constexpr int samples = 9;
    const Clearance clearance(region, sheet, nullptr, rules);
    const Line line(ladder->rungs, rules);
    std::optional<Clearance::Width> widest;
    for (int i = 1; i <= samples; ++i)
        if (const auto place = line.at(line.length() * i / (samples + 1), 0))
            if (const auto width = clearance.WidthAt(*place);
                width && (!widest || width->free - width->needed > widest->free - widest->needed))
                widest = width;
    return widest;
}

// Also by way of a further sheet.
bool are_joined_by(std::span<const OldWeld> welds, const Region& region) {
    const std::vector<std::string> own = region.AskConnectedParStrings();
    std::set<std::string> joined{STR_make_uc(own.at(0))};
    for (std::size_t known = 0; known < joined.size();) {
        known = joined.size();
        for (const OldWeld& weld : welds) {
            std::set<std::string> parts;
            for (const auto& part : WELD_read_all_conn_parts_attrib(weld.feature))
                parts.insert(STR_make_uc(part.value_or("")));
            if (std::ranges::any_of(parts, [&](const std::string& part) { return joined.contains(part); }))
                joined.merge(parts);
        }
    }
    return std::ranges::all_of(own, [&](const std::string& part) { return joined.contains(STR_make_uc(part)); });
}
} // namespace

std::vector<Regions::BareFlange> Regions::BareFlanges() const {
    const auto [to_kernel, to_part] = rules.scale;
    const std::vector<OldWeld> welds = OldWeldsOfAssembly(to_kernel);
    std::vector<BareFlange> bare, stacks;
    for (const Region& region : Items())
        for (const OverlapSheet& sheet : region.Sheets()) {
            if (region.return_code > 0 || sheet.is_rest) continue; // it failed, or is a part of another one
            const double reach = rules.Depth(region.AskNumberFaceSets()) * to_kernel;
            if (std::ranges::any_of(welds, [&](const OldWeld& weld) {
                    return LiesOn(sheet, weld.place, reach) && region.IsSameFlange(weld.feature).held;
                }))
                continue;
            const double width = width_of(sheet.sheet) * to_part;
            std::vector<OldWeld> beside;
            for (const OldWeld& weld : welds)
                if (BV_range(sheet.sheet, weld.place, {rules.WidestGap() * to_kernel})) beside.push_back(weld);
            const bool is_pair = region.AskNumberFaceSets() == 2, are_joined = are_joined_by(beside, region);
            if (width < 0.999 * rules.flange_width && are_joined) continue;
            const BV_range_o least{RulesOf(region).least_spacing * to_kernel};
            const bool is_crowded = std::ranges::any_of(
                welds, [&](const OldWeld& weld) { return bool(BV_range(sheet.sheet, weld.place, least)); });
            const Box3 box = BV_TOPOL_find_box(sheet.sheet);
            const BareFlange flange{&region, Math::middle(box.lo, box.hi) * to_part, width,
                                    widest_place(region, sheet, rules), is_crowded};
            if (!is_pair) stacks.push_back(flange);
            if (is_pair || !are_joined) bare.push_back(flange);
        }
    // Where more sheets lie there, those are what one spot would join. Nobody misses it where spots beside it hold
    // them.
    const auto is_part_of = [](const BareFlange& own, const BareFlange& stack) {
        return own.region->AskNumberSharedBodies(*stack.region) == own.region->AskNumberFaceSets() &&
               distance(own.middle, stack.middle) < std::max(own.width, stack.width);
    };
    const auto is_part_of_one = [&](const BareFlange& own) {
        return std::ranges::any_of(stacks, [&](const BareFlange& stack) {
            return stack.region->AskNumberFaceSets() > own.region->AskNumberFaceSets() && is_part_of(own, stack);
        });
    };
    std::erase_if(bare, is_part_of_one);
    return bare;
}

// Of flanges that have got new welds: of others the user knows.
std::vector<Regions::WideGap> Regions::WideGaps() const {
    const auto [to_kernel, to_part] = rules.scale;
    const std::vector<OldWeld> welds = OldWeldsOfAssembly(to_kernel);
    std::vector<WideGap> gaps;
    for (const Region& region : Items()) {
        if (region.AskNumberFaceSets() != 2 || region.return_code > 0) continue;
        const double most = RulesOf(region).WidestGap() + rules.Millimetres(0.1);
        for (const OverlapSheet& sheet : region.Sheets()) {
            const auto ladder = sheet.is_rest || !sheet.checked ? std::nullopt : ladder_on(sheet, rules);
            if (!ladder) continue;
            const Line line(ladder->rungs, rules);
            struct Stop {
                double station;
                const OldWeld* weld;
            };
            std::vector<Stop> row;
            for (const OldWeld& weld : welds)
                if (LiesOn(sheet, weld.place, rules.Depth(4) * to_kernel) && region.IsSameFlange(weld.feature).held)
                    row.push_back({line.nearest(weld.place * to_part).station, &weld});
            std::ranges::sort(row, {}, &Stop::station);
            if (row.empty()) continue; // it is told as a whole
            if (const double first = row.front().station, rest = line.length() - row.back().station;
                !IsRound(ladder->rungs)) {
                if (first > most) gaps.push_back({0, row.front().weld->feature, first});
                if (rest > most) gaps.push_back({row.back().weld->feature, 0, rest});
            }
            for (std::size_t i = 1; i < row.size(); ++i)
                if (const double apart = distance(row[i - 1].weld->place, row[i].weld->place) * to_part;
                    apart > most && row[i].station - row[i - 1].station > most)
                    gaps.push_back({row[i - 1].weld->feature, row[i].weld->feature, apart});
        }
    }
    return gaps;
}
} // namespace KYR::Weld
