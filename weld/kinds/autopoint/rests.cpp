// Where a further sheet lies on a side of a flange, what it leaves is a flange of its own, and gets the welds that it
// lacks. The hollow of a hat is none: no electrode comes there.
#include "host/geometry/make_curve.h"
#include "host/geometry/overlap.h"
#include "host/kernel/measure.h"
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/autopoint/crowd.h"
#include "weld/kinds/autopoint/hollows.h"
#include "weld/kinds/autopoint/ladder.h"
#include "weld/kinds/autopoint/locations.h"
#include <map>
#include <ranges>

namespace KYR::Weld {
using Region = ClearanceBrowserInterference;

namespace {
using Covers = std::map<tag_t, BV_list>; // the sheets on which each further body lies

bool is_below(const Point3& metres, const Vector3& up, tag_span bodies, const PlacementRules& rules) {
    const Point3 at = metres * rules.scale.to_part;
    return !INT_ray_body(at, up, bodies, 1).empty() || !INT_ray_body(at, -up, bodies, 1).empty();
}

Covers covers_of(const OverlapSheet& sheet, const Region& region, const Regions& regions) {
    Covers covers;
    for (const Region& other : regions.Items()) {
        if (other.AskNumberFaceSets() != 2 || region.AskNumberSharedBodies(other) != 1) continue;
        for (const OverlapSheet& beside : other.Sheets()) {
            if (FACETOPS_ask_are_boxes_disjoint_3d(sheet.box, beside.box)) continue;
            for (const tag_t body : other.AskBodies())
                if (!std::ranges::count(region.AskBodies(), body)) covers[body].push_back(beside.sheet);
        }
    }
    return covers;
}
// A row fits there, and at least one place of it lies outside the hollows of these bodies.
bool can_be_welded(BV_ENTITY_t rest, tag_span bodies, const PlacementRules& rules) {
    const auto ladder = LadderOf(rest, DIEDES_UTILS_ask_outer_laminar_edges(rest), rules);
    const FaceFinder face(rest);
    return ladder && std::ranges::any_of(ladder->rungs, [&](const Rung& rung) {
               const auto on = face.nearest(rung.centre() * rules.scale.to_kernel);
               return on && !is_below(on->point, on->normal, bodies, rules);
           });
}
std::vector<Owned> rests_of(const OverlapSheet& sheet, const Covers& covers, const PlacementRules& rules) {
    BV_list all;
    tag_list bodies;
    for (const auto& [body, feet] : covers) {
        bodies.push_back(body);
        all.insert(all.end(), feet.begin(), feet.end());
    }
    const double area = BV_TOPOL_eval_mass_props(sheet.sheet).amount;
    std::vector<Owned> rests;
    for (const BV_ENTITY_t left :
         WELDSHEET_create_uncovered_sheets(rules.AskBrevelBoundingBoxTol(), {sheet.sheet}, all)) {
        Owned rest(left);
        if (BV_TOPOL_eval_mass_props(left).amount <= 0.999 * area && can_be_welded(left, bodies, rules))
            rests.push_back(std::move(rest));
    }
    return rests;
}
} // namespace

void Regions::FindRests() {
    std::vector<std::pair<Region*, Owned>> found; // new sheets would come among those that are looked at
    for (Region& region : Items()) {
        const int own = region.AskNumberFaceSets();
        if (region.return_code > 0 || own < 2 || own > 3) continue;
        for (const OverlapSheet& sheet : std::as_const(region).Sheets())
            if (const Covers covers = covers_of(sheet, region, *this); !covers.empty())
                for (Owned& rest : rests_of(sheet, covers, rules)) found.emplace_back(&region, std::move(rest));
    }
    for (auto& [region, body] : found) {
        OverlapSheet& rest = region->NewSheet();
        rest.sheet = body.release();
        rest.box = FACETOPS_increase_box_3d(BV_TOPOL_find_box(rest.sheet), rules.AskBrevelBoundingBoxTol());
        rest.is_rest = true;
    }
}
} // namespace KYR::Weld
