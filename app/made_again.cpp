// Finds new welds that mostly lie inside of older ones, or the other way round.
#include "app/made_again.h"
#include "host/feature/record.h"
#include "host/part/attribute.h"
#include "host/part/measure.h"
#include "host/part/part.h"
#include "host/system/ranges.h"
#include <algorithm>

namespace {
struct Weld {
    std::string name;
    tag_t body;
    Box3 box;
    double volume;
};
bool are_in_one_place(const Weld& a, const Weld& b) {
    if (a.volume == 0 || b.volume == 0) return a.box == b.box; // sheets have nothing in common but their place
    for (const auto axis : {&Point3::x, &Point3::y, &Point3::z})
        if (a.box.hi.*axis <= b.box.lo.*axis || b.box.hi.*axis <= a.box.lo.*axis) return false;
    return ES_ask_common_volume(a.body, b.body) > std::min(a.volume, b.volume) / 2; // in a corner they share only ends
}
} // namespace

MadeAgain::MadeAgain() {
    for (const tag_t part : PART_ask_all_loaded())
        for (const KYR::FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part)) m_before.insert(f->ask_tag());
}

std::vector<std::string> MadeAgain::lines() const {
    std::vector<std::string> out;
    for (const tag_t part : PART_ask_all_loaded()) {
        std::vector<Weld> older, newer;
        for (const KYR::FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part)) {
            if (!KYR::Attr::HasUserAttribute(f->ask_tag(), "Weld_Type")) continue;
            for (const tag_t body : FREC_ask_body_eids(*f))
                (m_before.contains(f->ask_tag()) ? older : newer)
                    .push_back({FREC_ask_displayed_name(*f), body, ES_ask_box(body), ES_ask_volume(body)});
        }
        std::vector<std::string> again, first;
        for (const Weld& weld : newer) {
            const auto twin = std::ranges::find_if(older, [&](const Weld& o) { return are_in_one_place(weld, o); });
            if (twin == older.end()) continue;
            again.push_back(weld.name);
            first.push_back(twin->name);
        }
        if (!again.empty())
            out.push_back(STR_join_ranges(again) + ": in the same place as " + STR_join_ranges(first) +
                          ", which the part had already");
    }
    return out;
}
