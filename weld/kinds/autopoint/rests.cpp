// Where a further sheet lies on a side of a flange, or its row leaves a branch aside, what is left is a flange of its
// own, and gets the welds that it lacks.
#include "host/geometry/overlap.h"
#include "host/geometry/ruled.h"
#include "weld/base/geometry/attempt.h"
#include "weld/kinds/autopoint/flanges.h"
#include "weld/kinds/autopoint/locations.h"
#include "weld/kinds/autopoint/regions.h"

namespace KYR::Weld {
static BV_list covers_of(const OverlapSheet& sheet, const Region& region, const Regions& regions) {
    BV_list covers;
    for (const Region& other : regions.Items())
        if (other.AskNumberFaceSets() == 2 && region.AskNumberSharedBodies(other) == 1)
            for (const OverlapSheet& beside : other.Sheets())
                if (!beside.is_rest && !FACETOPS_ask_are_boxes_disjoint_3d(sheet.box, beside.box))
                    covers.push_back(beside.sheet);
    return covers;
}

// Four corners for each straight stretch of the run. It is a little wider than the flange there, so that no slivers
// stay beside it and hang on to the branches.
static OwnedList band_along(const Run& run, const PlacementRules& rules) {
    const double spare = rules.Millimetres(0.02);
    const auto is_straight = [&](std::size_t first, std::size_t last) {
        const Vector3 a = run[last].a - run[first].a, b = run[last].b - run[first].b;
        for (std::size_t i = first + 1; i < last; ++i) {
            const double f = distance(run[i].a, run[first].a) / length(a);
            if (distance(run[first].a + a * f, run[i].a) > spare || distance(run[first].b + b * f, run[i].b) > spare)
                return false;
        }
        return true;
    };
    const auto side = [&](const Rung& rung, const Point3& p, double way) {
        return (p + rung.across() * (way * spare)) * rules.scale.to_kernel;
    };
    OwnedList band;
    for (std::size_t first = 0, last = 1; last < run.size(); first = last++) {
        while (last + 1 < run.size() && is_straight(first, last + 1)) ++last;
        const Rung &from = run[first], &to = run[last];
        const Owned line(BVP_BCURVE_create_line_segment(side(from, from.a, -1), side(to, to.a, -1)));
        const Point3 far = side(from, from.b, 1);
        const Vector3 way = side(to, to.b, 1) - far;
        band.add(RuledSheet(line, [&](double share) { return far + way * share; }));
    }
    return band;
}
// Of a flange that branches: the one strip of it that has the row.
static OwnedList strip_with_row(BV_ENTITY_t sheet, const Ladder& ladder, const PlacementRules& rules) {
    constexpr double nearly_all = 0.98;
    const double to_kernel = rules.scale.to_kernel;
    double area = 0;
    for (std::size_t i = 1; i < ladder.rungs.size(); ++i)
        area += ladder.rungs[i].width() * distance(ladder.rungs[i].centre(), ladder.rungs[i - 1].centre());
    if (area * to_kernel * to_kernel > nearly_all * BV_TOPOL_eval_mass_props(sheet).amount) return {};
    OwnedList band;
    for (const Run& run : RunsOn(sheet, ladder, rules)) band.add(band_along(run, rules).release());
    return band;
}

static OverlapSheet& add_rest(Region& region, Owned body, const std::optional<Ladder>& ladder,
                              const PlacementRules& rules) {
    OverlapSheet& rest = region.NewSheet();
    rest.sheet = body.release();
    rest.box = FACETOPS_increase_box_3d(BV_TOPOL_find_box(rest.sheet), rules.AskBrevelBoundingBoxTol());
    rest.ladder = {ladder};
    rest.is_rest = true;
    return rest;
}
struct Left {
    Owned body;
    std::optional<Ladder> ladder; // nothing: it is too narrow
};
static std::optional<std::vector<Left>> left_by(const BV_list& covers, BV_ENTITY_t sheet, const PlacementRules& rules) {
    if (covers.empty()) return {};
    std::vector<Left> all;
    const double area = BV_TOPOL_eval_mass_props(sheet).amount;
    bool is_cut = true;
    for (const BV_ENTITY_t left : WELDSHEET_create_uncovered_sheets(rules.AskBrevelBoundingBoxTol(), {sheet}, covers)) {
        is_cut &= BV_TOPOL_eval_mass_props(left).amount <= 0.999 * area;
        all.push_back({Owned(left), Attempt([&] { return LadderOf(left, rules); })}); // the kernel refuses slivers
    }
    return is_cut ? std::optional(std::move(all)) : std::nullopt;
}

void FindBranches(Region& region, const PlacementRules& rules) {
    for (int i = 0; i < std::ssize(region.Sheets()); ++i) { // also the new ones: branches may branch
        const OverlapSheet& sheet = std::as_const(region).Sheets()[i];
        if (!sheet.ladder) continue;
        if (auto branches = Attempt(
                [&] { return left_by(strip_with_row(sheet.sheet, *sheet.ladder, rules).get(), sheet.sheet, rules); }))
            for (auto& [body, own] : *branches)
                CreateWeldLocations(add_rest(region, std::move(body), own, rules), region, rules);
    }
}
void Regions::FindRests() {
    std::vector<std::pair<Region*, Left>> found; // new sheets would come among those that are looked at
    for (Region& region : Items()) {
        const int own = region.AskNumberFaceSets();
        if (region.return_code > 0 || own < 2 || own > 3) continue;
        for (OverlapSheet& sheet : region.Sheets())
            if (auto rests = left_by(covers_of(sheet, region, *this), sheet.sheet, rules)) {
                sheet.is_divided = true;
                for (Left& left : *rests) found.emplace_back(&region, std::move(left));
            }
    }
    for (auto& [region, left] : found) add_rest(*region, std::move(left.body), left.ladder, rules);
}
} // namespace KYR::Weld
