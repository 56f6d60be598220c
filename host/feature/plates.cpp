// Gives imported bodies new geometry.
#include "host/feature/plates.h"
#include "host/feature/build.h"
#include "host/feature/found_again.h"
#include "host/feature/successors.h"
#include "host/feature/thickness.h"
#include "host/kernel/exchange.h"
#include "host/kernel/measure.h"
#include "host/math/box_tree.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/part.h"
#include <fmt/format.h>
#include <set>

using namespace KYR;

static std::vector<BREF*> imported_bodies(tag_t part) {
    std::vector<BREF*> out;
    for (OM::Object* o : OM::objects_of(part, BREF::ThisClass())) {
        auto* body = static_cast<BREF*>(o);
        const auto* maker = OM::find_as<FEATURE_RECORD>(body->GetMaker().tag);
        if (!parms_of<BREP_PARMS>(maker)) continue;
        if (maker->IsSuppressed())
            ERROR_raise(Fault::wrong_argument,
                        FREC_ask_displayed_name(*maker) + " is suppressed and cannot be replaced");
        out.push_back(body);
    }
    return out;
}

namespace {
struct Release {
    std::vector<BV_ENTITY_t> bodies;
    std::vector<Plate> plates;
    void add(BV_ENTITY_t body, const std::string& name) {
        bodies.push_back(body);
        plates.push_back(plate(body, name));
    }
};

Release release_in(const std::filesystem::path& file) {
    const BV_model model = BV_STEP_read(file);
    Release out;
    for (const BV_product& p : model.products) {
        if (!p.components.empty())
            ERROR_raise(Fault::wrong_argument,
                        file.string() + " is an assembly: replace the plates of each component by a file of its own");
        for (std::size_t i = 0; i < p.bodies.size(); ++i)
            out.add(p.bodies[i], i < p.body_names.size() && !p.body_names[i].empty() ? p.body_names[i] : p.name);
    }
    return out;
}
} // namespace

static Vector3 extent_of(const std::vector<BV_ENTITY_t>& bodies) {
    Box3 box = empty_box;
    for (const BV_ENTITY_t body : bodies) grow(box, BV_TOPOL_find_box(body));
    return box.hi - box.lo;
}

// Plates that are as they were, and where others have changed.
struct Unchanged {
    std::vector<const BREF*> plates;
    std::vector<Box3> others;
};
// What rests on them is not built again, but for what another plate may be in the way of, or what waits for one. It is
// told of the exchange all the same: the part may have got another number.
static void log_what_rests_on(const Unchanged& unchanged) {
    constexpr double near = 0.05;
    const auto may_differ = [&](const FEATURE_RECORD& f) {
        const std::vector<BREF*> bodies = FREC_ask_brefs(f);
        return f.AskLastError() || bodies.empty() || std::ranges::any_of(bodies, [&](const BREF* body) {
                   const Box3 box = BV_TOPOL_find_box(body->ask_body());
                   return std::ranges::any_of(unchanged.others,
                                              [&](const Box3& other) { return squared_gap(box, other) < near * near; });
               });
    };
    OM::Set seen;
    for (const BREF* plate : unchanged.plates)
        for (FEATURE_RECORD* f :
             MODL_ask_feature_dependents(*OM::find_as<FEATURE_RECORD>(plate->GetMaker().tag), false)) {
            if (!seen.insert(f->ask_tag())) continue;
            const bool is_at_home = f->ask_part() == plate->ask_part();
            (is_at_home && !may_differ(*f) ? UPDATE_log_object_created : UPDATE_log_object_to_update)(f->ask_tag());
        }
}

PlateExchange PART_replace_plates(tag_t part, const std::filesystem::path& file) {
    const std::vector<BREF*> plates = imported_bodies(PART_ask(part).ask_tag());
    UNDO_scope undo("Replace plates");
    const Release now = release_in(file);
    Release old;
    for (BREF* body : plates) {
        Build::forget_changes(*body);
        old.add(body->ask_body(), body->GetUserName());
    }
    const Successors found = successors(old.plates, now.plates);
    if (found.empty() && !plates.empty())
        ERROR_raise(Fault::wrong_argument, fmt::format("No plate of {} is in {}: the file needs all plates of the part",
                                                       PART_name_for_display(part), file.string()));
    PlateExchange exchange;
    tag_list bodies;
    for (const BREF* plate : plates) bodies.push_back(plate->ask_tag());
    const auto tellers = PLATE_ask_true_tellers(bodies);
    const Vector3 grown = extent_of(now.bodies) - extent_of(old.bodies);
    exchange.has_grown = std::max({grown.x, grown.y, grown.z}) > 0.01;
    std::set<std::size_t> gone, added;
    for (std::size_t i = 0; i < plates.size(); ++i) gone.insert(i);
    for (std::size_t k = 0; k < now.bodies.size(); ++k) added.insert(k);
    Unchanged unchanged;
    for (const auto& [i, k] : found) {
        gone.erase(i), added.erase(k);
        if (BV_BODY_is_copy(now.bodies[k], old.bodies[i])) {
            BV_ENTITY_delete(now.bodies[k]);
            unchanged.plates.push_back(plates[i]);
            continue;
        }
        exchange_body(*plates[i], now.bodies[k]);
        UPDATE_log_object_to_update(plates[i]->GetMaker().tag);
        unchanged.others.insert(unchanged.others.end(), {old.plates[i].box, now.plates[k].box});
    }
    for (const std::size_t i : gone) {
        UPDATE_log_object_to_delete(exchange.gone.emplace_back(plates[i]->ask_tag()));
        unchanged.others.push_back(old.plates[i].box);
    }
    for (const std::size_t k : added) {
        unchanged.others.push_back(now.plates[k].box);
        BREF& body = BREF::create(part, now.bodies[k]);
        body.SetUserName(now.plates[k].name);
        exchange.came.push_back(body.ask_tag());
    }
    CM_create_brep_frecs(part);
    log_what_rests_on(unchanged);
    exchange.thickness = PLATE_tell_again(tellers);
    undo.keep();
    return exchange;
}
