// The record of one weld, step by step: who it is, its face sets, their order, and where they are nearest to it.
#include "weld/advisor/gathering.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "weld/advisor/face_sets.h"
#include "weld/common/attributes.h"
#include "weld/common/lookup.h"
#include "weld/features/feature_set.h"
#include "weld/finder/utilities.h"
#include "weld/finder/weld_queries.h"
#include <numeric>

namespace KYR::Weld {
// Works for a weld that is no feature too: then the ID is read from the object itself, weld_object
// comes from a null set, and the type comes from GetFeatureType.
static WELD_ADV_POINT_s record_of(tag_t weld, tag_t context) {
    WELD_ADV_POINT_s point;
    const FEATURE_RECORD* feature = WeldOf(weld);
    point.object = {.tag = weld, .context = context};
    point.feature = OM_ask_object_tag(feature);
    if (const auto id = WELD__read_attribute(feature ? point.feature : weld, "ID"))
        if (const auto* text = std::get_if<std::string>(&id->value)) point.id = *text;
    const FEATURE_RECORD* set = feature ? SetOf(*feature) : nullptr;
    point.weld_object = OM_ask_object_tag(set);
    point.feature_type = set ? parms_of<WeldParms>(set)->Kind() : GetFeatureType(weld);

    // The centre is brought into the space of the context: through the occurrence if it is one, or
    // from work part to absolute coordinates if it lies in the work part. Otherwise it stays as it
    // is.
    point.centre = GetCenterLocation(weld);
    if (OCC_is_occurrence(context))
        point.centre = OCC_transform_point(context, point.centre);
    else if (PART_ask_part_of_object(context) == CONTEXT_ask_work_part())
        point.centre = CONTEXT_adjust_point(CONTEXT_WORK_PART, point.centre, CONTEXT_ABSOLUTE);
    point.position = point.centre;
    return point;
}

static Point3 projection_point(const Point3& centre, const WELD_ADV_face_set& set) {
    tag_list faces;
    // Stops at the first entry without a tag, which is what MissingFace() makes. A set that starts
    // with one has no faces and gets a default point instead of an error.
    for (std::size_t i = 0; i < set.size() && set[i].object.tag; ++i) faces.push_back(set[i].object.tag);
    if (faces.empty()) return {};
    const auto hit = FaceFinder(tag_span(faces)).nearest(centre);
    if (!hit) ERROR_raise(3630215, "WELD_ADV__ask_projection_point: No faces found.");
    return hit->point;
}

// The part of each face set, or 0. Empty when they don't tell the sets apart.
static tag_list parts_of_sets(const WELD_ADV_POINT_s& point) {
    tag_list parts;
    for (const WELD_ADV_face_set& set : point.face_sets) {
        const auto first = std::ranges::find_if(set, [](const WELD_ADV_FACE_s& f) { return f.object.tag; });
        const tag_t face = first == set.end() ? 0 : DIEDES_UTILS_OCC_ask_prototype_of_tag(first->object.tag);
        const tag_t part = face ? PART_ask_part_of_object(face) : 0;
        // Two sets on one part can't be told apart by it. Sets without a part are let through here
        // and counted below.
        if (part && std::ranges::count(parts, part)) return {};
        parts.push_back(part);
    }
    // At least two parts must be known: {7, 0, 9} is kept, {7, 0} gives an empty list.
    return std::ssize(parts) - std::ranges::count(parts, 0u) < 2 ? tag_list{} : parts;
}

// The first weld gathered from a feature set fixes the order of parts for those that follow. With
// {7, 9} remembered, a weld that found {9, 7} has its two sets swapped. If the first had no usable
// order, that is remembered as well, and later ones with parts differ in size and stay as they
// are.
void WeldGathering::AlignFaceSets(WELD_ADV_POINT_s& point) {
    if (!point.weld_object) return;
    tag_list parts = parts_of_sets(point);
    const tag_list& order = m_partOrders.try_emplace(point.weld_object, parts).first->second;
    if (order.size() != parts.size()) return;
    for (std::size_t i = 0; i < order.size(); ++i) {
        const auto j = static_cast<std::size_t>(std::ranges::find(parts, order[i]) - parts.begin());
        if (!order[i] || j == parts.size()) continue;
        // The parts are swapped along with the sets, so that the next search sees the places as
        // they are now.
        std::swap(parts[i], parts[j]);
        std::swap(point.face_sets[i], point.face_sets[j]);
        if (!point.projection_points.empty()) std::swap(point.projection_points[i], point.projection_points[j]);
    }
}

PartNumbers& WeldGathering::NumbersOf(Family family) {
    return m_numbers.try_emplace(family, family, m_assembly).first->second;
}

WELD_ADV_POINT_s WeldGathering::Gather(tag_t weld, tag_t context) {
    WELD_ADV_POINT_s point = record_of(weld, context ? context : weld);
    if (Utils::ConnectionFinderIsSolidBodyWeld(weld)) FindFacesOfSolidWeld(point, m_assembly, NumbersOf(Family::weld));
    // Comes before the projection points are made, so that these follow the final order of the
    // sets.
    if (!m_options.check_run) AlignFaceSets(point);
    if (point.projection_points.empty())
        for (const WELD_ADV_face_set& set : point.face_sets)
            point.projection_points.push_back(projection_point(point.centre, set));
    return point;
}
} // namespace KYR::Weld

using namespace KYR;

// What is no feature gets place 0 and comes first; the + 1 keeps a time stamp of 0 apart from
// that. Stamps 12, none, 5 give places 13, 0, 6 and so the order 1, 2, 0. Equal places keep their
// order.
void WELD_ADV__sort_welds_by_feature_order(tag_list& welds, tag_list* contexts) {
    std::vector<std::uint64_t> places;
    for (const tag_t t : welds) {
        const FEATURE_RECORD* f = Weld::WeldOf(t);
        places.push_back(f ? f->time_stamp() + 1 : 0);
    }
    std::vector<std::size_t> order(welds.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](std::size_t i) { return places[i]; });
    for (tag_list* list : {&welds, contexts}) {
        if (!list) continue;
        // A copy, as the list is overwritten while it is read. Contexts, if given, must be at
        // least as long as the welds, or at() throws.
        const tag_list before = *list;
        for (std::size_t i = 0; i < order.size(); ++i) list->at(i) = before.at(order[i]);
    }
}

bool WELD_ADV_is_pre_qv5_weld(tag_t t) { return t && !parms_of<WeldFsetParms>(Weld::WeldOf(t)); }
