// Where a further sheet lies on a side of a flange, what it leaves is a flange of its own, and gets the welds that it
// lacks.
#include "host/geometry/faces.h"
#include "host/geometry/overlap.h"
#include "host/kernel/measure.h"
#include "weld/base/geometry/owned.h"
#include "weld/kinds/autopoint/ladder.h"
#include "weld/kinds/autopoint/regions.h"

namespace KYR::Weld {
using Region = ClearanceBrowserInterference;

static BV_list covers_of(const OverlapSheet& sheet, const Region& region, const Regions& regions) {
    BV_list covers;
    for (const Region& other : regions.Items())
        if (other.AskNumberFaceSets() == 2 && region.AskNumberSharedBodies(other) == 1)
            for (const OverlapSheet& beside : other.Sheets())
                if (!FACETOPS_ask_are_boxes_disjoint_3d(sheet.box, beside.box)) covers.push_back(beside.sheet);
    return covers;
}

void Regions::FindRests() {
    struct Rest {
        Region* region;
        Owned body;
        Ladder ladder;
    };
    std::vector<Rest> found; // new sheets would come among those that are looked at
    for (Region& region : Items()) {
        const int own = region.AskNumberFaceSets();
        if (region.return_code > 0 || own < 2 || own > 3) continue;
        for (const OverlapSheet& sheet : std::as_const(region).Sheets()) {
            const BV_list covers = covers_of(sheet, region, *this);
            if (covers.empty()) continue;
            const double area = BV_TOPOL_eval_mass_props(sheet.sheet).amount;
            for (const BV_ENTITY_t left :
                 WELDSHEET_create_uncovered_sheets(rules.AskBrevelBoundingBoxTol(), {sheet.sheet}, covers)) {
                Owned rest(left);
                if (BV_TOPOL_eval_mass_props(left).amount > 0.999 * area) continue;
                if (auto ladder = LadderOf(left, rules)) found.push_back({&region, std::move(rest), *ladder});
            }
        }
    }
    for (auto& [region, body, ladder] : found) {
        OverlapSheet& rest = region->NewSheet();
        rest.sheet = body.release();
        rest.box = FACETOPS_increase_box_3d(BV_TOPOL_find_box(rest.sheet), rules.AskBrevelBoundingBoxTol());
        rest.ladder = {ladder};
        rest.is_rest = true;
    }
}
} // namespace KYR::Weld
