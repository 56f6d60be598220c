// The flanges that stay without spots, so that the user can be told of them.
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/system/text.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/plates/part_titles.h"
#include "weld/kinds/autopoint/locations.h"
#include "weld/kinds/autopoint/regions.h"
#include <cmath>
#include <set>

namespace KYR::Weld {
using Region = ClearanceBrowserInterference;

// As if it were a rectangle.
static double width_of(BV_ENTITY_t sheet) {
    const double area = BV_TOPOL_eval_mass_props(sheet).amount;
    const double half = BV_TOPOL_eval_mass_props(DIEDES_UTILS_ask_outer_laminar_edges(sheet)).amount / 2;
    return (half - std::sqrt(std::max(0., half * half - 4 * area))) / 2;
}
// Also by way of a further sheet.
static bool are_joined_by(std::span<const OldWeld> welds, const Region& region) {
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
std::vector<Regions::BareFlange> Regions::BareFlanges() const {
    const auto [to_kernel, to_part] = rules.scale;
    const std::vector<OldWeld> welds = OldWeldsOfAssembly(to_kernel);
    std::vector<BareFlange> bare;
    for (const Region& region : Items())
        for (const OverlapSheet& sheet : region.Sheets()) {
            if (region.return_code > 0) continue; // it failed
            const double reach = rules.Depth(region.AskNumberFaceSets()) * to_kernel;
            if (std::ranges::any_of(welds, [&](const OldWeld& weld) {
                    return LiesOn(sheet, weld.place, reach) && region.IsSameFlange(weld.feature).held;
                }))
                continue;
            const double width = width_of(sheet.sheet) * to_part;
            std::vector<OldWeld> beside;
            for (const OldWeld& weld : welds)
                if (BV_range(sheet.sheet, weld.place, {rules.WidestGap() * to_kernel})) beside.push_back(weld);
            const double least_width = sheet.is_rest ? 2 * rules.site.to_border : rules.flange_width;
            if (width < 0.999 * least_width && are_joined_by(beside, region)) continue;
            const BV_range_o least{RulesOf(region).least_spacing * to_kernel};
            const bool is_crowded = std::ranges::any_of(
                welds, [&](const OldWeld& weld) { return bool(BV_range(sheet.sheet, weld.place, least)); });
            const Box3 box = BV_TOPOL_find_box(sheet.sheet);
            bare.push_back({&region, Math::middle(box.lo, box.hi) * to_part, width, is_crowded});
        }
    // Where more sheets lie there, those are what one spot would join.
    std::erase_if(bare, [all = bare](const BareFlange& own) {
        return std::ranges::any_of(all, [&](const BareFlange& other) {
            const int sheets = own.region->AskNumberFaceSets();
            return other.region->AskNumberFaceSets() > sheets &&
                   own.region->AskNumberSharedBodies(*other.region) == sheets &&
                   distance(own.middle, other.middle) < std::max(own.width, other.width);
        });
    });
    return bare;
}
} // namespace KYR::Weld
