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

// A body counts as imported when its root feature has BREP_PARMS; bodies that other features build
// are passed over. One suppressed import stops the whole exchange.
static std::vector<BREF*> imported_bodies(tag_t part) {
    std::vector<BREF*> out;
    for (auto* body : OM::objects_of<BREF>(part)) {
        const auto* maker = FREC_ask_root_frec_of_body(body);
        if (!parms_of<BREP_PARMS>(maker)) continue;
        if (maker->IsSuppressed())
            ERROR_raise(Fault::wrong_argument,
                        FREC_ask_displayed_name(*maker) + " is suppressed and cannot be replaced");
        out.push_back(body);
    }
    return out;
}

// The bodies of all products go into one flat list, and a body is known by its index there from
// then on. One without a name of its own takes that of its product.
static std::vector<NamedPlate> release_in(const std::filesystem::path& file) {
    const BV_model model = BV_STEP_read(file);
    std::vector<NamedPlate> out;
    for (const BV_product& p : model.products) {
        if (!p.components.empty())
            ERROR_raise(Fault::wrong_argument,
                        file.string() + " is an assembly: replace the plates of each component by a file of its own");
        for (std::size_t i = 0; i < p.bodies.size(); ++i)
            out.push_back(
                {p.bodies[i], i < p.body_names.size() && !p.body_names[i].empty() ? p.body_names[i] : p.name});
    }
    return out;
}

static std::vector<Box3> boxes_of(const std::vector<NamedPlate>& plates) {
    std::vector<Box3> out;
    for (const NamedPlate& p : plates) out.push_back(BV_TOPOL_find_box(p.body));
    return out;
}
// The size of the box around all plates together: plates from 0 to 1 and from 2 to 3 along x give
// 3.
static Vector3 extent_of(const std::vector<Box3>& boxes) {
    Box3 all = empty_box;
    for (const Box3& box : boxes) grow(all, box);
    return all.hi - all.lo;
}

// Plates that are as they were, and where others have changed.
struct Unchanged {
    std::vector<const BREF*> plates;
    // The boxes of what was exchanged, both before and after, of what goes and of what is new.
    std::vector<Box3> others;
};
// What rests on them is not built again, but for what another plate may be in the way of, or what waits for one. It is
// told of the exchange all the same: the part may have got another number.
static void log_what_rests_on(const Unchanged& unchanged) {
    // In metres, so five centimetres. The gap is compared as a square, hence near * near.
    constexpr double near = 0.05;
    // A feature with an error, a suppressed one or one without bodies has no box that could tell
    // whether the exchange matters to it, so it is built again in any case.
    const auto may_differ = [&](const FEATURE_RECORD& f) {
        const std::vector<BREF*> bodies = FREC_ask_brefs(f);
        return f.AskLastError() || f.IsSuppressed() || bodies.empty() ||
               std::ranges::any_of(bodies, [&](const BREF* body) {
                   const Box3 box = BV_TOPOL_find_box(body->ask_body());
                   return std::ranges::any_of(unchanged.others,
                                              [&](const Box3& other) { return squared_gap(box, other) < near * near; });
               });
    };
    OM::Set seen;
    for (const BREF* plate : unchanged.plates)
        for (FEATURE_RECORD* f : MODL_ask_feature_dependents(*FREC_ask_root_frec_of_body(plate), false)) {
            // A feature that rests on several unchanged plates is logged once.
            if (!seen.insert(f->ask_tag())) continue;
            // Dependents in another part are always updated; only those in the part of the plate
            // can be spared.
            const bool is_at_home = f->ask_part() == plate->ask_part();
            (is_at_home && !may_differ(*f) ? UPDATE_log_object_created : UPDATE_log_object_to_update)(f->ask_tag());
        }
}

PlateExchange PART_replace_plates(tag_t part, const std::filesystem::path& file) {
    const std::vector<BREF*> plates = imported_bodies(PART_ask(part).ask_tag());
    if (plates.empty() && !PART_ask(part).instances().empty())
        ERROR_raise(
            Fault::wrong_argument,
            PART_name_for_display(part) +
                " has no plates of its own, only components: name the one that has them, as \"seam show\" does");
    // A raise from here on leaves the scope before `keep`.
    UNDO_scope undo("Replace plates");
    const std::vector<NamedPlate> now = release_in(file);
    // Has the same order as `plates`, so the index i in `found` serves for both, and for
    // old_boxes.
    std::vector<NamedPlate> old;
    for (BREF* body : plates) {
        Build::forget_changes(*body);
        old.push_back({body->ask_body(), body->GetUserName()});
    }
    const Successors found = successors(old, now);
    // A part without plates may find nothing: then all bodies of the file are simply added.
    if (found.empty() && !plates.empty())
        ERROR_raise(Fault::wrong_argument, fmt::format("No plate of {} is in {}: the file needs all plates of the part",
                                                       PART_name_for_display(part), file.string()));
    // The old boxes have to be taken now, as exchange_body gives the same objects their new
    // geometry.
    const std::vector<Box3> old_boxes = boxes_of(old), boxes = boxes_of(now);
    PlateExchange exchange;
    tag_list bodies = each(plates, &BREF::ask_tag);
    // Asked while the plates still have their old geometry; PLATE_tell_again uses the answer after
    // the exchange.
    const auto tellers = PLATE_ask_true_tellers(bodies);
    // Compares sizes and not positions: plates that were only shifted give 0, and a length that
    // goes from 2.00 to 2.02 gives 0.02 and counts as grown.
    const Vector3 grown = extent_of(boxes) - extent_of(old_boxes);
    exchange.has_grown = std::max({grown.x, grown.y, grown.z}) > 0.01;
    // Both start with every index and lose those that were paired. What is left has no
    // counterpart.
    std::set<std::size_t> gone, added;
    for (std::size_t i = 0; i < plates.size(); ++i) gone.insert(i);
    for (std::size_t k = 0; k < now.size(); ++k) added.insert(k);
    Unchanged unchanged;
    for (const auto& [i, k] : found) {
        gone.erase(i), added.erase(k);
        // The plate keeps its old body, so the one just read is not needed and is deleted. Its
        // boxes stay out of `others`, or all that rests on it would seem near a change.
        if (BV_BODY_is_copy(now[k].body, old[i].body)) {
            BV_ENTITY_delete(now[k].body);
            unchanged.plates.push_back(plates[i]);
            continue;
        }
        exchange_body(*plates[i], now[k].body);
        UPDATE_log_object_to_update(plates[i]->GetMaker().tag);
        // Both boxes count: a weld may lie where the plate was or where it is now.
        unchanged.others.insert(unchanged.others.end(), {old_boxes[i], boxes[k]});
    }
    for (const std::size_t i : gone) {
        UPDATE_log_object_to_delete(exchange.gone.emplace_back(plates[i]->ask_tag()));
        unchanged.others.push_back(old_boxes[i]);
    }
    for (const std::size_t k : added) {
        unchanged.others.push_back(boxes[k]);
        BREF& body = BREF::create(part, now[k].body);
        body.SetUserName(now[k].name);
        exchange.came.push_back(body.ask_tag());
    }
    CM_create_brep_frecs(part);
    // Only after the three loops, when `others` has the boxes of all changes.
    log_what_rests_on(unchanged);
    exchange.thickness = PLATE_tell_again(tellers);
    undo.keep();
    return exchange;
}
