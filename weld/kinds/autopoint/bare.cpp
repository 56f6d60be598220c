// What stays without spots, so that the user can be told of it.
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "host/system/text.h"
#include "weld/base/geometry/attempt.h"
#include "weld/kinds/autopoint/hollows.h"
#include <cmath>
#include <set>

namespace KYR::Weld {
namespace {
// As if it were a rectangle.
double width_of(BV_ENTITY_t sheet) {
    // Length and width of a rectangle are the roots of w² - half·w + area = 0, where half is
    // length plus width; the smaller root is the width. A sheet of 100 by 15 has area 1500 and
    // half 115, so the square root is 85 and the width (115 - 85) / 2 = 15. A shape rounder than a
    // square, such as a disc, would put a negative number under the root; max makes it 0 there,
    // which gives half / 2.
    const double area = BV_TOPOL_eval_mass_props(sheet).amount;
    const double half = BV_TOPOL_eval_mass_props(DIEDES_UTILS_ask_outer_laminar_edges(sheet)).amount / 2;
    return (half - std::sqrt(std::max(0., half * half - 4 * area))) / 2;
}
// The rules are taken by value, so the flange width is zero for this ladder alone, while the
// callers build their Line with the real one. A flange that yields no ladder comes back empty:
// widest_place then gives up, and WideGaps passes over the sheet.
std::optional<Ladder> ladder_on(BV_ENTITY_t sheet, PlacementRules rules) {
    rules.flange_width = 0;
    return Attempt([&] { return LadderOf(sheet, rules); });
}
// Where the flange lacks least.
std::optional<Clearance::Width> widest_place(const Region& region, BV_ENTITY_t flange, const Neighbours* neighbours,
                                             const PlacementRules& rules) {
    const auto ladder = ladder_on(flange, rules);
    if (!ladder) return {};
    constexpr int samples = 9;
    const Clearance clearance(region.faces, BV_TOPOL_find_box(flange), neighbours, rules);
    const Line line(ladder->rungs, rules);
    std::optional<Clearance::Width> widest;
    // The samples stand at tenths of the line, from 0.1 to 0.9, so its ends are left out. Places
    // without a width are skipped. What counts is free minus needed, which may be below zero: 12
    // free of 14 needed (-2) wins over 10 of 14 (-4).
    for (int i = 1; i <= samples; ++i)
        if (const auto place = line.at(line.length() * i / (samples + 1), 0))
            if (const auto width = clearance.WidthAt(*place);
                width && (!widest || width->free - width->needed > widest->free - widest->needed))
                widest = width;
    return widest;
}

// Where more sheets lie on each other than one weld joins, its groups take turns, and none has the whole row.
class HighPiles {
  public:
    explicit HighPiles(const Regions& regions) {
        // The pile numbers run parallel to Items(), and a number that occurs more than once marks
        // groups that share a pile. The pointers kept here lead into Items(), so the regions must
        // not change while this object is in use.
        const std::vector<int> piles = regions.AskPiles();
        for (std::size_t i = 0; i < piles.size(); ++i)
            if (std::ranges::count(piles, piles[i]) > 1) m_groups.push_back(&regions.Items()[i]);
    }
    bool contains(const Region& region) const {
        // It is enough that the sheets of the region are all among those of one group, so a pair
        // B, C inside a group A, B, C, D counts, too.
        return std::ranges::any_of(m_groups, [&](const Region* group) {
            return region.AskNumberSharedBodies(*group) == region.AskNumberFaceSets();
        });
    }

  private:
    std::vector<const Region*> m_groups;
};

// Each sheet to the next one that it lies on: what only hangs together by way of a further sheet is loose there.
bool are_joined_by(std::span<const OldWeld> welds, const Region& region) {
    std::vector<std::set<std::string>> joined;
    for (const OldWeld& weld : welds) {
        std::set<std::string>& parts = joined.emplace_back();
        for (const std::string& part : weld.parts) parts.insert(STR_make_uc(part));
    }
    std::vector<std::string> own = region.AskConnectedParStrings();
    std::ranges::transform(own, own.begin(), [](const std::string& part) { return STR_make_uc(part); });
    // Looks for two neighbours in the list that no weld joins, so the names have to come in the
    // order of the stack. With A, B, C the welds A-B and B-C hold it; A-B and A-C do not, since no
    // weld has both B and C.
    return std::ranges::adjacent_find(own, [&](const std::string& upper, const std::string& lower) {
               return std::ranges::none_of(joined, [&](const std::set<std::string>& parts) {
                   return parts.contains(upper) && parts.contains(lower);
               });
           }) == own.end();
}
} // namespace

// Everywhere: by welds within the widest gap, or by those of a stack of more sheets that begins near by. Where that
// lacks some it is told of the stack.
bool Regions::IsHeld(const Region& region, const OverlapSheet& sheet, std::span<const OldWeld> welds) const {
    const double reach = rules.WidestGap() * rules.scale.to_kernel;
    const int own = region.AskNumberFaceSets();
    BV_list stacks;
    for (const Region& other : Items())
        if (other.AskNumberFaceSets() > own && region.AskNumberSharedBodies(other) == own)
            for (const OverlapSheet& stack : other.Sheets())
                if (!FACETOPS_ask_are_boxes_disjoint_3d(sheet.box, stack.box)) stacks.push_back(stack.sheet);
    const std::vector<Point3> rim =
        CurveEvaluator(BV_span(DIEDES_UTILS_ask_outer_laminar_edges(sheet.sheet)), 5 * fine).equal_points(24);
    // Each of the 24 points on the rim has to be held for itself. The welds near a point are
    // judged together, so A-B and B-C may come from two different ones. A larger stack has to be
    // within half the reach.
    return std::ranges::all_of(rim, [&](const Point3& p) {
        std::vector<OldWeld> near;
        std::ranges::copy_if(welds, std::back_inserter(near),
                             [&](const OldWeld& weld) { return distance(weld.place, p) < reach; });
        return are_joined_by(near, region) || (!stacks.empty() && BV_range(stacks, p, {reach / 2}));
    });
}

std::vector<Regions::BareFlange> Regions::BareFlanges(const Hollows& hollows, std::span<const OldWeld> welds) const {
    const auto [to_kernel, to_part] = rules.scale;
    const HighPiles piles(*this);
    std::vector<BareFlange> bare;
    for (const Region& region : Items())
        for (const OverlapSheet& sheet : region.Sheets()) {
            if (region.return_code > 0 || sheet.gap > 0 || sheet.is_divided) continue; // it failed, or is told of
            if (region.AskNumberFaceSets() == 4 && piles.contains(region)) continue;
            // One weld through the flange is enough to leave it out here, however long the flange
            // is; the room between welds is looked at in WideGaps.
            if (!WeldsThrough(region, sheet, welds).empty()) continue;
            const double width = width_of(sheet.sheet) * to_part;
            // The factor keeps a flange that is just as wide as asked from counting as narrow
            // through rounding: with 16 asked, the limit is 15.984. A wide flange of two sheets
            // that is no rest is told of even where welds near by would hold it.
            const bool may_do_without =
                region.AskNumberFaceSets() > 2 || sheet.is_rest || width < 0.999 * rules.flange_width;
            if (may_do_without && IsHeld(region, sheet, welds)) continue;
            // One point on the first face stands for the whole flange. If none is found the check
            // is passed over, and the flange stays in the running.
            if (const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(BV_BODY_ask_faces(sheet.sheet).at(0));
                inside && std::ssize(hollows.StackAt(region, {inside->point * to_part, inside->normal})) !=
                              region.AskNumberFaceSets())
                continue; // each of them lies on the third one, or they lie apart
            const BV_range_o least{RulesOf(region).least_spacing * to_kernel};
            const bool is_crowded = std::ranges::any_of(
                welds, [&](const OldWeld& weld) { return bool(BV_range(sheet.sheet, weld.place, least)); });
            const Box3 box = BV_TOPOL_find_box(sheet.sheet);
            const Neighbours neighbours = NeighboursOf(region, sheet);
            // The entry points into Items(), so it is valid no longer than these are.
            bare.push_back({&region, Math::middle(box.lo, box.hi) * to_part, width,
                            widest_place(region, sheet.sheet,
                                         sheet.is_rest || neighbours.HasAdhesive() ? &neighbours : nullptr, rules),
                            is_crowded, sheet.covers, neighbours.HasAdhesive()});
        }
    return bare;
}

std::vector<Regions::WideGap> Regions::WideGaps(const Hollows& hollows, std::span<const OldWeld> welds,
                                                tag_span made) const {
    const auto [to_kernel, to_part] = rules.scale;
    const HighPiles piles(*this);
    std::vector<WideGap> gaps;
    for (const Region& region : Items()) {
        if (region.AskNumberFaceSets() != 2 || region.return_code > 0 || piles.contains(region)) continue;
        const double most = RulesOf(region).WidestGap() + rules.Millimetres(0.1);
        for (const OverlapSheet& sheet : region.Sheets()) {
            const std::vector<const OldWeld*> row = WeldsThrough(region, sheet, welds);
            const auto is_new = [&](const OldWeld* weld) { return std::ranges::count(made, weld->feature) != 0; };
            const auto ladder =
                sheet.is_rest || std::ranges::none_of(row, is_new) ? std::nullopt : ladder_on(sheet.sheet, rules);
            if (!ladder) continue;
            const Line line(ladder->rungs, rules);
            struct Stop {
                double station;
                const OldWeld* weld; // null: the end of the flange
            };
            std::vector<Stop> stops;
            // The ends of the flange are stops without a weld. A ring has no ends, so there the
            // stops are its welds alone.
            if (!IsRound(ladder->rungs)) stops = {{0, nullptr}, {line.length(), nullptr}};
            for (const OldWeld* weld : row) stops.push_back({line.nearest(weld->place * to_part).station, weld});
            std::ranges::sort(stops, {}, &Stop::station);
            const FaceFinder face(sheet.sheet);
            for (std::size_t i = 1; i < stops.size(); ++i) {
                const auto& [from, before] = stops[i - 1];
                const auto& [to, behind] = stops[i];
                // Between two welds the straight distance counts as well as the way along the row,
                // and the smaller one decides. Welds round a bend that are 65 apart along the row
                // but 55 straight leave no wide gap if most is 60.1.
                const double apart = before && behind ? distance(before->place, behind->place) * to_part : to - from;
                if (std::min(apart, to - from) <= most) continue;
                WideGap gap{before ? before->feature : 0, behind ? behind->feature : 0, apart, {}};
                bool is_told = false; // of its sheets, which lie apart there
                // If the sheets lie too far apart at one of the three places, the whole gap is
                // dropped. The same cover can be entered up to three times, once for each place.
                for (const double part : {0.25, 0.5, 0.75}) {
                    const auto place = line.at(from + part * (to - from), 0);
                    const auto on = place ? face.nearest(place->at * to_kernel) : std::nullopt;
                    if (!on) continue;
                    const PointNormal at{on->point * to_part, on->normal};
                    is_told |= hollows.GapAt(region, at) > rules.site.gap;
                    if (const tag_t cover = hollows.CoverOf(region, at, unit(place->direction)))
                        gap.covers.push_back(cover);
                }
                if (!is_told) gaps.push_back(std::move(gap));
            }
        }
    }
    return gaps;
}
} // namespace KYR::Weld
