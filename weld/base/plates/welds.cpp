// Sorts picked objects into weld points and beads, finds the weld points of components, and puts welds in order.
#include "weld/base/plates/welds.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/discrete.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/search.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/faults.h"
#include "weld/base/terms/traits.h"
#include <numeric>

using namespace KYR;
using namespace KYR::Weld;

// Gathers welds from picked objects or from components, tells the state of a spot and sorts welds
// by the age of their features. Picked points, features and bodies end up as points or beads, each
// paired with a context. For components the path leads from the prototype part through its weld
// sets to the points, and back to the occurrences in the assembly. Nothing is kept between calls,
// but welds and contexts run in parallel and must be changed together.
WELD_ADV_objects WELD_ADV__ask_objects(tag_span picked) {
    using namespace EntityType;
    WELD_ADV_objects out;
    for (const tag_t t : picked) {
        const ES_type type = RM_ask_entity_type_and_subtype(t);
        // Only a picked body is kept as context. For a picked feature the context is the tag that
        // goes into the list, so for a spot it is the point and not the feature.
        const auto add = [&](WELD_ADV_welds& list, tag_t weld) {
            list.welds.push_back(weld);
            list.contexts.push_back(type == body ? t : weld);
        };
        if (type == point) add(out.points, t);
        // A picked point is already in the list by now; leaving f null keeps it from being looked
        // up as a weld too.
        const FEATURE_RECORD* f = type == body || type == feature ? WeldOf(t) : nullptr;
        const auto* weld = parms_of<WeldParms>(f);
        if (!weld || FSET_frec_is_a_group(f)) continue;
        // The spot test comes first, so a spot goes in by its point whatever traits its kind has.
        // A weld that fits none of the three branches is dropped.
        if (const auto* discrete = parms_of<DiscreteWeld>(f); discrete && discrete->IsSpot())
            add(out.points, weld->AskPoint());
        else if (Is(weld->Kind(), Trait::drawn_line))
            add(out.beads, f->ask_tag());
        else if (Is(weld->Kind(), Trait::locator))
            add(out.points, f->ask_tag());
    }
    return out;
}

tag_list WELD_ADV_ask_weld_point_tags(FEATURE_RECORD& set) {
    // Only the first feature found under this name is read, and then the weld point features are
    // not searched at all.
    if (const auto plain = WELD__ask_feat_tag_from_fset(set, "POINTS"); !plain.empty())
        return WELD_ask_points_in_feat(plain[0]);
    tag_list points;
    for (const FEATURE_RECORD* member : WELD__ask_feat_tag_from_fset(set, "WELD_PT"))
        std::ranges::copy(WELD_ask_points_in_feat(member), std::back_inserter(points));
    return points;
}
static tag_list points_in_part(tag_t part) {
    // The order of this list is the order of the points in the result.
    std::vector<int> kinds{NamedSet::arc_spot, NamedSet::spot, NamedSet::clinch + NamedSet::non_associative};
    std::ranges::copy(KindsThatAre(Trait::point), std::back_inserter(kinds));
    tag_list points;
    for (const int kind : kinds)
        for (FEATURE_RECORD* set : WELD_locate_welds2(part, kind))
            std::ranges::copy(WELD_ADV_ask_weld_point_tags(*set), std::back_inserter(points));
    return points;
}
tag_list WELD_ADV_locate_welds(tag_span components) {
    tag_list out;
    for (const tag_t component : components) {
        const tag_t part = DIEDES_UTILS_OCC_ask_prototype_of_tag(component);
        if (!part) continue;
        for (const tag_t point : points_in_part(part)) {
            // When the component shows no occurrence of the point, the point of the part itself is
            // returned. Duplicates are not removed: a component given twice yields its points
            // twice.
            const tag_t shown = OCC_is_occurrence(component) ? OCC_find_occurrence(component, point) : 0;
            out.push_back(shown ? shown : point);
        }
    }
    return out;
}

WELD_ADV_spot_state WELD_ADV_is_spot_weld_fixed_or_retained(tag_t weld) {
    if (!weld)
        ERROR_raise(Fault::bad_advisor_input,
                    ERROR_for_log("WELD_ADV_is_spot_weld_fixed_or_retained:  Error input parameters."));
    auto* set = OM::find_as<FEATURE_RECORD>(WELD_is_object_weld_or_datum(true, weld));
    // The set is dereferenced further down, so this raise has to leave the function.
    if (!set)
        ERROR_raise(Fault::not_in_a_weld_set, ERROR_for_log("WELD_is_object_weld_or_datum:  Error object inputed."));
    // The set was looked up with the tag as given, but the feature and the named faces are looked
    // up on the prototype.
    const tag_t point = DIEDES_UTILS_OCC_ask_prototype_of_tag(weld);
    const FEATURE_RECORD* f = WeldOf(point);
    const WELD_face_sets named = WELD_get_spot_weld_faces_from_attributes({&point, 1});
    // With all named faces valid, one empty face list means a lost plate. Otherwise the broken
    // links of the feature decide, and IsWeldPoint is tested before its parameters are used.
    return {.fixed = WELD__is_non_assoc_frozen_spot(*set),
            .retained = named.all_valid ? std::ranges::any_of(named.faces, &tag_list::empty)
                                        : IsWeldPoint(f) && parms_of<WeldParms>(f)->LinksBroken()};
}

void WELD_ADV__sort_welds_by_feature_order(tag_list& welds, tag_list* contexts) {
    std::vector<std::uint64_t> places;
    for (const tag_t t : welds) {
        const FEATURE_RECORD* f = WELD_spot_get_sm_point_feature(t);
        // Adding 1 keeps 0 for welds without a feature, so a time stamp of 0 still sorts behind
        // them: no feature, 4 and 0 become 0, 5 and 1.
        places.push_back(f ? f->time_stamp() + 1 : 0);
    }
    std::vector<std::size_t> order(welds.size());
    std::iota(order.begin(), order.end(), 0);
    // Indices are sorted instead of the welds so that one order serves both lists; places 0, 5, 1
    // give the order 0, 2, 1. Being stable, the sort leaves welds with equal places as they were.
    std::ranges::stable_sort(order, {}, [&](std::size_t i) { return places[i]; });
    for (tag_list* list : {&welds, contexts}) {
        if (!list) continue;
        // The list is overwritten in place and needs a copy to read from. Contexts must be at
        // least as long as the welds, or at() throws.
        const tag_list before = *list;
        for (std::size_t i = 0; i < order.size(); ++i) list->at(i) = before.at(order[i]);
    }
}

bool WELD_ADV_is_pre_qv5_weld(tag_t t) {
    const FEATURE_RECORD* f = WeldOf(t);
    return t && !IsWeldPoint(f) && !parms_of<WeldFsetParms>(f);
}
