// What lies behind a selection.
#include "weld/base/geometry/selections.h"
#include "host/feature/links.h"
#include "host/part/entity_type.h"
#include "host/part/stand_in.h"
#include "host/part/xform.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace {
// Resolves selected objects to the prototypes, faces, edges and bodies behind them. Faces lead to
// bodies through source_body, which follows a link back to the body it was copied from, and parts
// lead to bodies through add_bodies, which descends the component tree. The remaining functions
// unpack collectors and sections or compare their loops. Null collectors and sections give empty
// lists.
tag_t source_body(tag_t entity) {
    const tag_t body = ES_solid_ask_body(entity);
    const FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(body);
    const tag_t source = maker ? VEXIL_ask_link_source(*maker) : 0;
    // Without a link to a face the body stands for itself.
    if (!source || !ES_solid_is_a_face(source)) return DIEDES_UTILS_OCC_ask_occ_of_tag(body);
    const tag_t original = ES_solid_ask_body(source), xform = VEXIL_ask_link_xform(*maker);
    const tag_t shown = xform ? XFORM_ask_occ_in_assembly(xform, original) : 0;
    // The link's own xform tells which occurrence was copied; failing that, any occurrence found
    // for the original has to do.
    return shown ? shown : DIEDES_UTILS_OCC_ask_occ_of_tag(original);
}

void add_bodies(tag_list& bodies, tag_t part_or_occurrence) {
    const bool component = OCC_is_part_occurrence(part_or_occurrence);
    for (const tag_t t : component ? OCC_cycle_ents_in_part_occ(part_or_occurrence, EntityType::body.type)
                                   : ES_cycle_entities_by_type(part_or_occurrence, EntityType::body))
        if (RM_ask_entity_type_and_subtype(t) == EntityType::body && RM_ask_alive_state(t) && !OCC_has_stand_in(t) &&
            BV_ENTITY_is(PX_ask_ptag_of_ky_eid(t)))
            bodies.push_back(t);
    // A part has its children under its root occurrence, and from there on each call gets an
    // occurrence. Without a loaded root only the part's own bodies are added.
    if (const tag_t parent = component ? part_or_occurrence : OCC_ask_loaded_root_of_occ_part(part_or_occurrence))
        for (const tag_t child : OCC_ask_children_of_part_occ(parent)) add_bodies(bodies, child);
}
} // namespace

FILLWELD_proto FILLWELD_ask_face_proto(tag_t object) {
    if (!OCC_is_occurrence(object)) return {object, 0};
    const tag_t prototype = OCC_ask_prototype_of_occ(object), part = PART_ask_part_of_object(prototype);
    // An occurrence whose prototype is in its own part belongs to no component, so it gets 0 as
    // well.
    if (part == PART_ask_part_of_object(object)) return {prototype, 0};
    return {prototype, part == KYR::Weld::PartAtWork() ? KYR::Weld::UseAtWork() : OCC_ask_part_occurrence(object)};
}

tag_t FILLWELD_ask_occurrence_in_context(tag_t object, tag_t context) {
    if (OCC_is_occurrence(object) || !OCC_is_occurrence(context)) return object;
    return OCC_find_occurrence(OCC_ask_part_occurrence(context), object);
}

FILLWELD_collected_faces FILLWELD_ask_collector_faces(tag_t collector) {
    const auto* selection = KYR::OM::find_as<KYR::SC_base>(collector);
    if (!selection) return {1, {}};
    tag_list faces = selection->AskKyEids();
    // Three faces and two edges give code 1 together with the three faces, so code 1 does not mean
    // an empty list.
    const bool others = std::erase_if(faces, [](tag_t t) { return !ES_solid_is_a_face(t); });
    return {others, faces};
}

tag_list FILLWELD_get_edge_tags_from_collector(const SC_section* section) {
    tag_list members;
    if (section)
        for (const SC_loop::Curve& c : section->AskOutputCurves()) members.push_back(c.object);
    return members;
}

tag_list FILLWELD_ask_section_eref_edges(const SC_section* section) {
    return those(FILLWELD_get_edge_tags_from_collector(section),
                 [](tag_t t) { return RM_ask_entity_type_and_subtype(t) == EntityType::edge; });
}

tag_list FILLWELD_ask_source_bodies_of_faces(tag_span entities) {
    tag_list bodies;
    for (const tag_t entity : entities)
        if (const tag_t body = source_body(entity); body && !std::ranges::count(bodies, body)) bodies.push_back(body);
    return bodies;
}

tag_list FILLWELD_ask_bodies_in_parts(tag_span parts) {
    tag_list bodies;
    // Nothing is filtered here: an assembly listed along with one of its components gives that
    // component's bodies twice.
    for (const tag_t part : parts) add_bodies(bodies, part);
    return bodies;
}

tag_list FILLWELD_ask_source_bodies_of_objects(tag_t collector) {
    return FILLWELD_ask_source_bodies_of_faces(FILLWELD_ask_collector_faces(collector).faces);
}

// Only loops before i are compared, so the first of two equal ones answers false and can be kept.
bool FILLWELD_is_loop_picked_before(std::span<const SC_loop> loops, std::size_t i, double tolerance) {
    if (loops[i].IsPoint()) return false;
    const CurveEvaluator& course = loops[i].AskCourse();
    const std::vector<Point3> places = course.equal_points(17);
    return std::ranges::any_of(loops.first(i), [&](const SC_loop& earlier) {
        // Places alone would not do, as a half ring lies wholly on the full one. At a tolerance of
        // 0.01, lengths of 100 and 100.08 still match, 100.2 does not.
        return !earlier.IsPoint() && std::abs(earlier.AskCourse().length() - course.length()) <= 10 * tolerance &&
               std::ranges::all_of(
                   places, [&](const Point3& p) { return earlier.AskCourse().closest(p).distance <= tolerance; });
    });
}
