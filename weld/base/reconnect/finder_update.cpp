// Collectors, sections, links and the set of a weld that gets other plates.
#include "weld/base/reconnect/finder_update.h"
#include "host/feature/links.h"
#include "host/ui/part_navigator.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/reconnect/sections.h"

namespace KYR::Weld {
using Features = std::vector<FEATURE_RECORD*>;

static void add(Features& all, const Features& more) {
    for (FEATURE_RECORD* f : more)
        if (!std::ranges::count(all, f)) all.push_back(f);
}

// The centre of a face shifts when its plate has moved, and also when that has only another size. Then its edges by the
// weld are where they were: of both guesses the one counts that meets edges better.
static void move_edges(SC_section& section, std::vector<Point3> middles, const Vector3& shift,
                       const SC_collector& plate) {
    tag_list faces;
    for (const SC_entity& e : plate.AskEntities())
        if (!e.xform) faces.push_back(e.entity);
    const WELD_nearest_edges in_place = WELDPT_ask_edges_nearest_points(middles, faces);
    for (Point3& p : middles) p = p + shift;
    const WELD_nearest_edges moved = WELDPT_ask_edges_nearest_points(middles, faces);
    Utils::ConnectionFinderRebuildSection(section, in_place.distance <= moved.distance ? in_place.edges : moved.edges);
}

FinderChange RebuildFaceSets(FEATURE_RECORD& weld, const WeldInputs& inputs, const FaceSets& found,
                             Utils::LinkMethod method, int layer) {
    FinderChange change;
    for (std::size_t i = 0; i < inputs.faces.size(); ++i) {
        SC_collector* const plate = inputs.faces[i];
        SC_section* const section = i < inputs.sections.size() ? inputs.sections[i] : nullptr;
        add(change.before, WELDPT_ask_links_of_collector(plate));
        if (plate && i < found.faces.size() && !found.faces[i].empty()) {
            const std::vector<Point3> middles = Utils::GetSectionCurveMidPoints(section);
            const Vector3 shift = Utils::ConnectionFinderUpdateCollectorFromFaceSets(
                Utils::GroupByPart(found.faces[i]), {method, layer, FindEarliestFeature(&weld)}, plate);
            if (section && !section->IsEmpty()) move_edges(*section, middles, shift, *plate);
        }
        add(change.after, WELDPT_ask_links_of_collector(plate));
    }
    return change;
}

tag_list FinishFinderUpdate(FEATURE_RECORD& weld, const FinderChange& change, WELD_feature_filter same_type) {
    FEATURE_RECORD* set = SetOf(weld);
    for (FEATURE_RECORD* link : change.after) {
        if (std::ranges::count(change.before, link)) continue;
        PN_notify_object_updated(link->ask_tag());
        if (set) FSET_append_members(*set, {&link, 1}); // else it would stay behind when the weld is deleted
    }

    Features left = change.before;
    if (set)
        for (FEATURE_RECORD* member : FSET_ask_group_members(*set))
            if (parms_of<EXTRACT_face_parms>(member)) add(left, {member});
    std::erase_if(left, [&](const FEATURE_RECORD* f) { return std::ranges::count(change.after, f); });
    if (set) FSET_RemoveMembersfromGroup(*set, left);

    tag_list unused;
    for (FEATURE_RECORD* link : left)
        if (!WELDPT_is_feature_shared(*link, set, same_type)) unused.push_back(link->ask_tag());
    parms_of<DIEDES_GENERIC_BODY_PARMS>(&weld)->ResetChecksumsOfFset();
    UPDATE_log_object_to_update(weld.ask_tag());
    return unused;
}
} // namespace KYR::Weld
