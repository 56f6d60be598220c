// Transforms and cached faces of marks.
#include "weld/kinds/mark/connections.h"
#include "host/feature/links.h"
#include "host/om/refs.h"
#include "host/om/update.h"
#include "weld/base/reconnect/take_faces.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace KYR::Weld {
// An empty reference yields 0 instead of being skipped, so each tag keeps the position of its
// xform.
tag_list TagsOf(const XformList& xforms) {
    tag_list out;
    for (const auto& x : xforms) out.push_back(x ? x.tag : 0);
    return out;
}
XformList ReplacedXforms(const XformList& old, tag_span now) {
    // Zeros are skipped, and so is a tag that `now` takes over: with old xforms {5, 0, 7} and
    // `now` {7}, only 5 is condemned.
    for (const tag_t t : TagsOf(old))
        if (t && std::ranges::find(now, t) == now.end()) ES__geom_set_condemned(t);
    return OM::refs_to(now);
}

static tag_t work_component() { return UseAtWork() ? UseAtWork() : OCC_ask_root_of_occ_part(CONTEXT_ask_root_part()); }
// The work component for a face of the work part's own; 0 for one whose link leads nowhere.
static tag_t component_behind(tag_t face) {
    // A face that lies in a component is settled here. Only a face of the work context goes on to
    // the root feature of its body, whose link xform, if there is one, leads to the component.
    if (const auto component = IP_is_object_not_in_work_context(face)) return *component;
    const auto* maker = FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(face));
    const tag_t way = maker ? VEXIL_ask_link_xform(*maker) : 0;
    return way ? XFORM_assy_context_ask_part_occ(way, UseAtWork()) : work_component();
}
// The work part is one of the joined parts like any other, but a mark within it alone needs no transform.
tag_list XformsOfFaceSets(const std::vector<tag_list>& face_sets) {
    const tag_t work = work_component();
    tag_list components, out;
    // The first face speaks for its whole set. Sets that are empty or lead nowhere add nothing, so
    // the result can be shorter than `face_sets`; take_connections compares the sizes for that
    // reason.
    for (const tag_list& faces : face_sets)
        if (const tag_t component = faces.empty() ? 0 : component_behind(faces[0])) components.push_back(component);
    // This also holds for no components at all, as 0 equals 0. Components {work, work} give no
    // xforms, while {work, A} give two, the work component's own among them.
    if (std::ranges::count(components, work) == std::ssize(components)) return out;
    for (const tag_t component : components) out.push_back(XFORM_assy_context_find_or_create(work, component));
    return out;
}

int CheckXforms(const FEATURE_RECORD& f, const XformList& xforms) {
    constexpr int faulty = 5;
    for (const auto& x : xforms) {
        // The stub test needs only the tag and comes before the reference is followed. The first
        // fault ends the check, so at most one line is logged.
        const char* fault = OM::is_stub(x.tag)                   ? " has xform that is a stub reference."
                            : x && x->ask_part() != f.ask_part() ? " and xform must be in the same part file."
                                                                 : nullptr;
        if (!fault) continue;
        ERROR_log("Feature record " + FREC_ask_displayed_name(f) + fault);
        return faulty;
    }
    return 0;
}

tag_t PopulateCachedFaceCollector(tag_span faces, tag_t collector) {
    auto* c = OM::find_as<SC_collector>(collector);
    // A collector that exists is kept even when there are no faces, and is then updated with an
    // empty list.
    if (!c && faces.empty()) return 0;
    if (!c) c = SC_collectorFactory::object(PartAtWork());
    Utils::ConnectionFinderUpdateCollectorFromFaces(faces, {}, c);
    return c->ask_tag();
}
void UpdateCachedFacesObject(DIEDES_GENERIC_tag& cache, const tag_list& collectors) {
    constexpr int between_managed_parts = 1;
    for (const tag_t t : collectors)
        if (const auto* c = OM::find_as<SC_collector>(t); c && IsCollaborativeDesign())
            for (const tag_t x : c->AskAllXforms()) XFORM_convert_link_usage_type_for_xform(x, between_managed_parts);
    // The old collectors have to be compared before Set, since afterwards Ask would no longer give
    // the list that is being replaced.
    for (const tag_t t : cache.Ask())
        if (std::ranges::find(collectors, t) == collectors.end()) UPDATE_log_object_to_delete(t);
    cache.Set(collectors);
}
void CacheFaceSets(DIEDES_GENERIC_tag& cache, const std::vector<tag_list>& face_sets) {
    // The number of collectors gathered so far is also the index of the current set, so set 2
    // takes up the cached collector 2 again.
    tag_list collectors;
    for (const tag_list& faces : face_sets)
        collectors.push_back(PopulateCachedFaceCollector(faces, cache.Ask(static_cast<int>(collectors.size()))));
    UpdateCachedFacesObject(cache, collectors);
}
bool AreAllFound(const FaceSets& sets) {
    // none_of is true for an empty list, so having no sets at all needs its own test.
    return !sets.faces.empty() && std::ranges::none_of(sets.faces, &tag_list::empty);
}
} // namespace KYR::Weld
