// Faces of components, picked directly or through links.
#include "weld/finder/take_faces.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "weld/common/links.h"
#include "weld/features/linked_geometry.h"
#include <algorithm>

namespace KYR::Weld {
// Turns found faces into the rules of a collector, grouped by component. Faces in the work
// occurrence are replaced by their prototypes. Faces of other components stay as they are, or
// become linked faces if the collector used links before, through one of those links where it
// shows the same face.
static tag_t component_of(tag_t face) { return OCC_is_occurrence(face) ? OCC_ask_part_occurrence(face) : 0; }

static tag_t linked(tag_t face, tag_t component, std::span<FEATURE_RECORD* const> links) {
    const tag_t source = OCC_ask_prototype_of_occ(face);
    // A part may occur more than once, so it is not enough that a link knows the source: it must
    // also show it at this very occurrence.
    for (const FEATURE_RECORD* link : links)
        if (ShownThrough(VEXIL_ask_link_xform(*link), source) == face)
            if (const tag_t known = VEXIL_map_source_to_link_geom(*link, source)) return known;
    return WELDPT_ask_linked_face(
        &WELDPT_create_linked_face(source, XFORM_assy_context_parms_create(CONTEXT_ask_work_occ(), component)));
}

void TakeFaces(SC_collector& collector, std::span<const tag_t> faces) {
    // Asked before the rules are replaced, since the old ones decide whether links are wanted.
    const std::vector<FEATURE_RECORD*> links = AskLinks(collector);
    std::vector<std::pair<tag_t, tag_list>> groups; // by component, in the order of the faces
    for (tag_t face : faces) {
        tag_t component = component_of(face);
        if (component && component == CONTEXT_ask_work_occ()) {
            face = OCC_ask_prototype_of_occ(face);
            component = 0;
        } else if (component && !links.empty()) {
            face = linked(face, component, links);
            component = 0;
        }
        // Without links, faces of components A, B and A give two rules, the first with two faces.
        auto group = std::ranges::find(groups, component, &std::pair<tag_t, tag_list>::first);
        if (group == groups.end()) group = groups.insert(group, {component, {}});
        group->second.push_back(face);
    }
    std::vector<SC_rule> rules;
    for (const auto& [component, picked] : groups) rules.push_back(SC_face_rule(picked));
    if (rules.size() > 1) collector.SetMultiComponent(true);
    collector.ReplaceRules(rules);
}
} // namespace KYR::Weld
