// Finds new welds that mostly lie inside of older ones, or the other way round.
#include "app/made_again.h"
#include "host/feature/record.h"
#include "host/geometry/curve.h"
#include "host/part/attribute.h"
#include "host/part/context.h"
#include "host/part/entity_form.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include "host/part/part.h"
#include "host/pdm/contents.h"
#include "host/system/ranges.h"
#include <algorithm>

namespace {
struct Weld {
    std::string name, type;
    tag_t object;
    Box3 box;
    double volume;
};
bool are_in_one_place(const Weld& a, const Weld& b) {
    if (a.volume == 0 || b.volume == 0) return a.type == b.type && a.box == b.box; // lines and sheets share no volume
    for (const auto axis : {&Point3::x, &Point3::y, &Point3::z})
        if (a.box.hi.*axis <= b.box.lo.*axis || b.box.hi.*axis <= a.box.lo.*axis) return false;
    return ES_ask_common_volume(a.object, b.object) >
           std::min(a.volume, b.volume) / 2; // in a corner they share only ends
}
} // namespace

MadeAgain::MadeAgain() {
    for (const tag_t part : PART_ask_all_loaded())
        for (const KYR::FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part)) m_before.insert(f->ask_tag());
}

std::vector<std::string> MadeAgain::lines() const {
    const tag_t root = CONTEXT_ask_root_part();
    if (!root) return {};
    std::vector<Weld> older, newer;
    const auto look_in = [&](tag_t part, tag_t component) {
        for (const KYR::FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part)) {
            if (!KYR::Attr::HasUserAttribute(f->ask_tag(), "ID")) continue;
            const auto add = [&](tag_t object, const Box3& box, double volume) {
                (m_before.contains(f->ask_tag()) ? older : newer)
                    .push_back({FREC_ask_displayed_name(*f), f->GetParms()->GetName(), object, box, volume});
            };
            const auto shown = [component](tag_t t) { return component ? OCC_establish_occurrence(component, t) : t; };
            for (const tag_t body : FREC_ask_body_eids(*f))
                add(shown(body), ES_ask_box(shown(body)), ES_ask_volume(shown(body)));
            for (const tag_t t : FREC_ask_rm_children(*f))
                if (es0017(t) == EntityForm::curve) { // such as that of a surface weld
                    const CurveEvaluator line(shown(t));
                    add(shown(t), {line.at(line.first()).point, line.at(line.last()).point}, 0);
                }
        }
    };
    look_in(root, 0);
    for (const tag_t component : PDM_ask_components(root)) // a workset has each weld in a part of its own
        if (const tag_t part = OCC_ask_prototype_of_occ(component)) look_in(part, component);

    std::vector<std::string> again, first;
    for (const Weld& weld : newer) {
        const auto twin = std::ranges::find_if(older, [&](const Weld& o) { return are_in_one_place(weld, o); });
        if (twin == older.end() || (!again.empty() && again.back() == weld.name)) continue;
        again.push_back(weld.name);
        first.push_back(twin->name);
    }
    if (again.empty()) return {};
    return {STR_join_ranges(again) + ": in the same place as " + STR_join_ranges(first) +
            ", which the part had already"};
}
