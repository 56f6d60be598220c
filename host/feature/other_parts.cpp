// A part may change while those that take geometry from it are closed. So a feature notes what it saw there, and is out
// of date when it is loaded and sees something else.
#include "host/feature/build.h"
#include "host/feature/found_again.h"
#include "host/feature/optional_answers.h"
#include "host/feature/relations.h"
#include "host/feature/smart.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/om/update.h"
#include "host/part/loading.h"
#include "host/part/xform.h"
#include <algorithm>

namespace KYR {
constexpr double lacks_some = 1e300; // no look ends so: there is more that has gone, or is not loaded

static std::vector<double> look_of_other_parts(const FEATURE_RECORD& f, Ground ground) {
    const auto is_at_home = [&](const OM::Object* o) { return o->ask_part() == f.ask_part(); };
    std::erase_if(ground.pieces, is_at_home);
    std::erase_if(ground.bodies, is_at_home);
    for (const BODY_PIECE* p : ground.pieces) std::erase(ground.bodies, p->ask_body());

    std::vector<double> out = look_of(ground.pieces);
    for (const BREF* whole : ground.bodies) {
        if (!BV_ENTITY_is(whole->ask_body())) continue;
        Vector3 sum, squares; // a plate may grow about its middle
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(whole->ask_body())) {
            const Point3 p = BVP_EDGE_get_mid_point(e);
            sum = sum + (p - Point3{});
            squares = squares + Vector3{p.x * p.x, p.y * p.y, p.z * p.z};
        }
        out.insert(out.end(), {sum.x, sum.y, sum.z, squares.x, squares.y, squares.z});
    }
    for (const tag_t way : ground.ways) std::ranges::copy(XFORM_ask_xform(way).m, std::back_inserter(out));
    for (const tag_t o : ground.occurrences)
        std::ranges::copy(OCC_ask_transform_of_occurrence(o).m, std::back_inserter(out));
    if (const auto* follower = dynamic_cast<const FollowsAnotherPart*>(f.GetParms()))
        std::ranges::copy(follower->AskValuesThere().value_or(std::vector<double>{}), std::back_inserter(out));
    if (!ground.complete) out.push_back(lacks_some);
    return out;
}

// The part of a component that was deleted is still open, and may never be opened again.
static Ground ground_in_reach(FEATURE_RECORD& f) {
    Ground ground = ground_of(inputs_of(f), &f);
    if (std::ranges::none_of(ground.ways, XFORM_is_broken)) return ground;
    const auto has_gone = [&](const OM::Object* o) {
        return o->ask_part() != f.ask_part() && OCC_where_is_part_used(o->ask_part()).empty();
    };
    std::erase_if(ground.pieces, has_gone);
    std::erase_if(ground.bodies, has_gone);
    ground.complete = false;
    return ground;
}

// What lies elsewhere in an assembly that is not open is merely out of sight. All else has gone, or its file has.
static bool has_lost_parts(const Ground& ground) {
    return !ground.complete && !ground.ways.empty() && std::ranges::none_of(ground.ways, XFORM_leads_out_of_sight);
}

static bool is_out_of_sight(const FEATURE_RECORD& f) {
    const auto* follower = dynamic_cast<const FollowsAnotherPart*>(f.GetParms());
    return follower && !follower->AskValuesThere();
}

void Build::note_other_parts(FEATURE_RECORD& f) {
    if (!f.m_abroad.empty() && is_out_of_sight(f)) return; // as it was seen last
    std::vector<double> now;
    if (!f.m_suppressed) {
        const Ground ground = ground_in_reach(f);
        if (!f.m_abroad.empty() && !ground.complete && !has_lost_parts(ground)) return; // as it was seen last
        now = look_of_other_parts(f, ground);
    }
    if (now != f.m_abroad) f.set(f.m_abroad, std::move(now));
}
bool Build::have_other_parts_changed(FEATURE_RECORD& f) {
    if (f.m_abroad.empty() || is_out_of_sight(f)) return false;
    const Ground ground = ground_in_reach(f);
    return (ground.complete || has_lost_parts(ground)) &&
           !std::ranges::equal(look_of_other_parts(f, ground), f.m_abroad,
                               [](double a, double b) { return std::abs(a - b) <= 1e-8; });
}

// The copy that a link keeps looks the same without its source, but what rests on it has to say so.
static void log_with_users(FEATURE_RECORD& f) {
    UPDATE_log_object_to_update(f.ask_tag());
    for (const tag_t t : inputs_of(f))
        if (SO_is_so(t)) UPDATE_log_object_to_update(t); // a point on a plate lies elsewhere when that has moved
    if (f.GetParms() && f.GetParms()->is_extraction())
        for (const FEATURE_RECORD* user : MODL_ask_feature_dependents(f, false))
            UPDATE_log_object_to_update(user->ask_tag());
}

// With its components again: they may take from each other, and only now are all of them there.
static void log_what_is_out_of_date(tag_t part, OM::Set& seen) {
    if (!OM::find(part) || !seen.insert(part)) return;
    for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
        if (const auto* follower = dynamic_cast<const FollowsAnotherPart*>(f->GetParms());
            follower && follower->HasLostItsReason())
            UPDATE_log_object_to_delete(f->ask_tag());
        else if (Build::have_other_parts_changed(*f))
            log_with_users(*f);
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
    for (const tag_t t : above)
        if (OCC_where_is_part_used(t).empty())
            OCC_ask_root_of_occ_part(t); // a way is only seen in a tree that was made
    OM::Set seen;
    for (const tag_t t : above) log_what_is_out_of_date(t, seen);
}
[[maybe_unused]] static const bool s_watching = [] {
    CALLBACK_add_function(CALLBACK_add_reason("PART_LOADED"),
                          [](int, const CALLBACK_data_t& loaded) { log_what_sees_it_anew(loaded.tags[0]); });
    return true;
}();
} // namespace KYR
