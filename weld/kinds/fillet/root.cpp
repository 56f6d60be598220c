// The root line of a weld, as previews, symbols and checks ask for it.
#include "host/geometry/make_curve.h"
#include "host/kernel/topology.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/fillet/legs.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>

using namespace KYR;
using namespace KYR::Weld::Fillet;

// Turns the root of a fillet weld into host curves with a length and, when asked from a record, a
// cross-section near the first seed point. A record becomes a Task, for which a straight root is
// tried before the site is searched; a finished feature has its root traced between the faces of
// its body instead. Both run under an undo mark, which turns an exception into a code and takes
// back curves already made.
static tag_t host_curve(BV_ENTITY_t curve) {
    const Weld::Owned kernel(curve);
    return kfp_bv_edge(kernel);
}

// The section stays empty here: path_for fills it in afterwards, ask_root leaves it so.
static FILLWELD_path_result_s result_of(const Path& path, const Task& task) {
    FILLWELD_path_result_s result;
    result.path_length = path.length() / task.to_kernel;
    result.closed = path.closed;
    for (const Rail& edge : path.edges)
        for (const BV_ENTITY_t c : edge.curves()) result.curves.push_back(host_curve(c));
    return result;
}

// Right in a corner the plane of the section would lie in the next wall.
static double share_for_section(double share) { return std::clamp(share, 0.001, 0.999); }

static FILLWELD_path_result_s result_of(const StraightRoot& root, const Task& task) {
    const auto line = [](const Point3& from, const Point3& to) {
        return host_curve(BVP_BCURVE_create_line_segment(from, to));
    };
    // A share only while along has unit length: a seed 50 along a root of 200 gives 0.25, one 20
    // before the start gives -0.1, which is then clamped to 0.001.
    const double picked = dot(task.seed(0) - root.start, root.along) / root.length;
    const Section s = root.section(task, root.at(share_for_section(picked) * root.length));
    return {.path_length = root.length / task.to_kernel,
            .curves = {line(root.start, root.at(root.length))},
            .section_legs = {line(s.root, s.toe[0]), line(s.root, s.toe[1])},
            .section_direction = root.along};
}

static FILLWELD_path_result_s path_for(const Task& task) {
    if (const auto root = straight_root(task)) return result_of(*root, task);
    const auto [joint, path, surrounded] = find_site(task);
    FILLWELD_path_result_s result = result_of(path, task);
    const auto hit_of = [&](const Rail& r) { return r.line().closest(task.seed(0)); };
    // Needs at least one edge; of equally near ones the first is taken.
    const Rail& picked = *std::ranges::min_element(path.edges, {}, [&](const Rail& r) { return hit_of(r).distance; });
    const double share = share_for_section(picked.share(hit_of(picked).parameter));
    // Must be set before the legs, as it is also the direction in which the plates are cut.
    result.section_direction = picked.tangent_at_share(share);
    result.section_legs = leg_curves(cut_plates(joint.faces, picked.at_share(share), result.section_direction),
                                     {task.leg(0), task.leg(1)});
    return result;
}
static FILLWELD_path_result_s ask_path(FILLWELD_appl_data_s& record) {
    // Before the Task, which is built from the updated record.
    FILLWELD_update_seed_points(record);
    const Task task(record);
    try {
        return path_for(task);
    } catch (const Error::Exception&) { // as the weld will be built then
        const std::optional<Task> other = other_way(task, WayToTouch(task));
        if (!other) throw;
        try {
            return path_for(*other);
        } catch (const Error::Exception&) {} // what was wrong at first tells more
        // Rethrows the first exception, since the inner one is already done with here.
        throw;
    }
}

template <class Ask> static FILLWELD_path under_mark(const Ask& ask) {
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    FILLWELD_path path;
    try {
        path.result = ask();
    } catch (...) {
        path.code = ERROR_acknowledge();
        UNDO_KY_undo_to_mark(mark);
    }
    // Reached on success too, where the curves stay and only the mark goes.
    UNDO_KY_delete_mark(mark);
    return path;
}
FILLWELD_path FILLWELD_create_fillet_weld_under_mark(FILLWELD_appl_data_s& record) {
    return under_mark([&] { return ask_path(record); });
}

// The record is a copy, so updated seed points don't reach the caller. If no path is found, that
// error is raised instead of the code.
void FILLWELD_refuse_path(FILLWELD_appl_data_s record, int code) {
    const UNDO_scope only_looking("path");
    ask_path(record);
    ERROR_raise(code);
}

// The faces of the body know from which plate they come; between them lies the root.
static FILLWELD_path_result_s ask_root(FEATURE_RECORD& frec, BV_ENTITY_t body) {
    FILLWELD_appl_data_s record = Weld::ReadFillet(frec);
    const Task task(record);
    // The joint gets its own copy, so the body of the feature isn't handed over.
    Joint joint{Weld::Owned(BV_ENTITY_copy(body)), {}};
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(joint.body))
        if (const auto side = plate_below(f)) joint.faces[*side].push_back(f);
    return result_of(find_path(task, joint), task);
}
FILLWELD_path FILLWELD_ask_intersection_curves_from_feature(tag_t feature) {
    auto* frec = OM::find_as<FEATURE_RECORD>(feature);
    const BV_ENTITY_t body = frec ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*frec)) : BV_ENTITY_null;
    // Gives an empty path with its default code, not an error.
    if (!parms_of<Weld::FilletWeldParms>(frec) || body == BV_ENTITY_null) return {};
    return under_mark([&] { return ask_root(*frec, body); });
}
