// A part may change while those that take geometry from it are closed. So a feature notes what it saw there, and is out
// of date when it is loaded and sees something else.
#include "host/feature/build.h"
#include "host/feature/found_again.h"
#include "host/feature/relations.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/loading.h"
#include "host/part/xform.h"
#include "host/system/callback.h"
#include <algorithm>

namespace KYR {
static std::vector<double> look_abroad(const FEATURE_RECORD& f, Ground ground) {
    const auto is_at_home = [&](const OM::Object* o) { return o->ask_part() == f.ask_part(); };
    std::erase_if(ground.pieces, is_at_home);
    std::erase_if(ground.bodies, is_at_home);
    for (const BODY_PIECE* p : ground.pieces) std::erase(ground.bodies, p->ask_body());

    std::vector<double> out = look_of(ground.pieces);
    for (const BREF* whole : ground.bodies) {
        if (!BV_ENTITY_is(whole->ask_body())) continue;
        Vector3 sum;
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(whole->ask_body()))
            sum = sum + (BVP_EDGE_get_mid_point(e) - Point3{});
        out.insert(out.end(), {sum.x, sum.y, sum.z});
    }
    for (const tag_t way : ground.ways) std::ranges::copy(XFORM_ask_xform(way).m, std::back_inserter(out));
    return out;
}

void Build::note_other_parts(FEATURE_RECORD& f) {
    std::vector<double> now;
    if (!f.m_suppressed) {
        const Ground ground = ground_of(inputs_of(f), &f);
        now = look_abroad(f, ground);
        if (!ground.complete) now.push_back(0); // looks different as soon as the rest is there
    }
    if (now != f.m_abroad) f.set(f.m_abroad, std::move(now));
}
bool Build::other_parts_changed(FEATURE_RECORD& f) {
    if (f.m_abroad.empty()) return false;
    const Ground ground = ground_of(inputs_of(f), &f);
    return ground.complete && !std::ranges::equal(look_abroad(f, ground), f.m_abroad,
                                                  [](double a, double b) { return std::abs(a - b) <= 1e-8; });
}

// With its components again: they may take from each other, and only now are all of them there.
static void log_what_is_out_of_date(tag_t part, OM::Set& seen) {
    if (!OM::find(part) || !seen.insert(part)) return;
    for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
        if (Build::other_parts_changed(*f)) UPDATE_log_object_to_update(f->ask_tag());
    for (const OCC_instance* i : PART_ask(part).instances())
        if (i) log_what_is_out_of_date(i->ask_child(), seen);
}
// A component may have been closed for a while, and have changed meanwhile.
static void log_what_sees_it_anew(tag_t part) {
    if (PART_is_loading_components()) return;
    std::vector<tag_t> above{part};
    for (std::size_t i = 0; i < above.size(); ++i)
        for (const tag_t user : OCC_where_is_part_used(above[i]))
            if (std::ranges::find(above, user) == above.end()) above.push_back(user);
    OM::Set seen;
    for (const tag_t t : above) log_what_is_out_of_date(t, seen);
}
[[maybe_unused]] static const bool s_watching = [] {
    CALLBACK_add_function(CALLBACK_add_reason("PART_LOADED"),
                          [](int, const CALLBACK_data_t& loaded) { log_what_sees_it_anew(loaded.tags[0]); });
    return true;
}();
} // namespace KYR
