// Checked questions about features and the pieces of bodies.
#include "weld/base/feature/entities.h"
#include "host/feature/bref.h"
#include "host/feature/fset.h"
#include "host/kernel/topology.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/lookup.h"

using namespace KYR;

namespace {
// Checks tags before anything is read from them, and answers questions about features, bodies,
// faces and edges. Existence is tested before the type, so a tag without object raises the same
// error in each query that starts here, and only an object of the wrong type raises the error
// chosen by the caller. The feature queries lead from a body or a face to the features behind it;
// the edge queries translate between kernel entities and tags. Errors are raised rather than
// returned, so callers use the results without testing them.
void need(tag_t t, ES_type type, int otherwise) {
    if (!OM::find(t)) ERROR_raise(Fault::no_such_object);
    if (RM_ask_entity_type_and_subtype(t) != type) ERROR_raise(otherwise);
}
// A face object can exist while the kernel has no entity for it; that case gets an error of its
// own, apart from a tag that is no face.
BV_ENTITY_t need_kernel_face(tag_t face) {
    need(face, EntityType::face, Fault::not_a_face);
    const BV_ENTITY_t e = PX_ask_ptag_of_ky_eid(face);
    if (e == BV_ENTITY_null) ERROR_raise(Fault::face_asleep, "Face tag has no associated brevel tag.");
    return e;
}
} // namespace

// ---- features -----------------------------------------------------------------------------------------------------

FEATURE_RECORD& WELD__need_feature(tag_t t) {
    // The lookup is null for a missing object as well as for one of another class, so both raise
    // the same error here, unlike in need.
    auto* f = OM::find_as<FEATURE_RECORD>(t);
    if (!f) ERROR_raise(Fault::not_a_feature);
    return *f;
}
int WELD__need_kind(tag_t t) {
    const int kind = WELD__ask_feat_type_of_set2(t);
    // Building the message calls WELD__need_feature, so a tag that is no feature already raises
    // there, and the longer text is left to features that are no welds.
    if (kind == Weld::Kind::none)
        ERROR_raise(Fault::not_a_feature,
                    FREC_ask_displayed_name(WELD__need_feature(t)) + " is no weld and no set of welds");
    return kind;
}
std::vector<FEATURE_RECORD*> WELD__ask_fset_members(FEATURE_RECORD& f) {
    return FSET_frec_is_a_group(&f) ? FSET_ask_group_members(f) : std::vector{&f};
}

std::vector<FEATURE_RECORD*> WELD__ask_body_features(tag_t body) {
    need(body, EntityType::body, Fault::not_a_body);
    const BREF* b = BREF_ask_bref_of_eidbody(body);
    if (!b) ERROR_raise(Fault::body_without_feature, "Body does not have a reference.");
    std::vector<FEATURE_RECORD*> features = BREF_ask_all_frecs_of_bref(*b);
    // A plate that became a weld belongs to that feature too.
    if (FEATURE_RECORD* weld = Weld::WeldOf(body); weld && !std::ranges::count(features, weld))
        features.push_back(weld);
    // Tested only after the weld was added, so a body known to nothing but its weld still passes.
    // The root feature query relies on this when it takes element 0.
    if (features.empty()) ERROR_raise(Fault::body_has_no_features);
    FREC_sort_frecs(features);
    return features;
}
FEATURE_RECORD& weld_modl_ask_body_root_feat(tag_t body) { return *WELD__ask_body_features(body)[0]; }

std::vector<FEATURE_RECORD*> WELD__ask_face_features(tag_t face) {
    // Called for its errors alone; the kernel face is not needed.
    need_kernel_face(face);
    FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(face);
    if (!maker) ERROR_raise(Fault::face_without_feature);
    return {maker};
}
std::vector<FEATURE_RECORD*> WELD__ask_source_features_of_bodies(tag_span objects) {
    std::vector<FEATURE_RECORD*> out;
    // Other objects are passed over, but a body without features still raises from inside the
    // loop. A feature that made two of the bodies is listed twice.
    for (const tag_t t : objects)
        if (WELD__is_body(t))
            for (FEATURE_RECORD* f : WELD__ask_body_features(t))
                if (WELD_feat_name_cmp(f, "EXTRACT") || WELD_feat_name_cmp(f, "LINKED") ||
                    WELD_feat_name_cmp(f, "PROMOTION"))
                    out.push_back(f);
    return out;
}

tag_list WELD_ask_points_in_feat(const FEATURE_RECORD* f) {
    if (!f) return {};
    if (!WELD_feat_name_cmp(f, "POINTS") && !WELD_feat_name_cmp(f, "WELD_PT"))
        ERROR_raise(Fault::not_a_feature_set, FREC_ask_displayed_name(*f) + " makes no weld points");
    // With body parameters each point among the children counts. Without them, a point that
    // carries the attribute "Point Type" is dropped.
    const bool has_body = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
    tag_list points = FREC_ask_rm_children(*f);
    std::erase_if(points, [&](tag_t t) { // those with a type only help to place the others
        return es0017(t) != EntityForm::point || (!has_body && WELD__read_attribute(t, "Point Type"));
    });
    return points;
}

// ---- bodies, faces, edges -----------------------------------------------------------------------------------------

bool WELD__is_body(tag_t t) { return OM::find(t) && RM_ask_entity_type_and_subtype(t) == EntityType::body; }
tag_t WELD__ask_body_of_face(tag_t face) {
    need(face, EntityType::face, Fault::not_a_face);
    return ES_solid_ask_body(face);
}
tag_t WELD__ask_body_of_edge(tag_t edge) {
    need(edge, EntityType::edge, Fault::not_an_edge);
    return ES_solid_ask_body(edge);
}

tag_list weld_modl_ask_face_edges(tag_t face) {
    // Asked first, so that an occurrence without prototype raises this error and not one of those
    // in need_kernel_face.
    if (OCC_is_occurrence(face) && !OCC_ask_prototype_of_occ(face))
        ERROR_raise(Fault::part_not_loaded, "Error code 630041 from weld_modl_ask_face_edges");
    const BV_list edges = BV_FACE_ask_edges(need_kernel_face(face));
    // Edges found through the kernel are exchanged for their occurrences in the same component. A
    // face outside any component has 0 here, and its edges keep their own tags.
    const tag_t component = OCC_ask_part_occurrence(face);
    tag_list out;
    for (const BV_ENTITY_t e : edges) out.push_back(component ? OCC_find_occurrence(component, pxlook(e)) : pxlook(e));
    return out;
}

bool WELD__edges_share_end_points(tag_t a, tag_t b) {
    constexpr double near = 1e-5;
    need(a, EntityType::edge, Fault::not_an_edge);
    need(b, EntityType::edge, Fault::not_an_edge);
    const CurveEvaluator first(a), second(b);
    // One closed and one open edge never match. Two closed ones need the same centroid, and the
    // start of the first must lie on the second: concentric circles of radius 5 and 8 agree in the
    // centroid, but the start is 3 away, so they differ.
    if (first.closed(near) || second.closed(near)) // without ends, and their starts are a matter of chance
        return first.closed(near) && second.closed(near) && distance(first.centroid(), second.centroid()) <= near &&
               second.closest(first.ends().start).distance <= near;
    const CurveEnds ours = first.ends(), theirs = second.ends();
    const auto is_end = [&](const Point3& p) {
        return distance(p, theirs.start) <= near || distance(p, theirs.end) <= near;
    };
    // Only ends are compared: a line from (0,0,0) to (10,0,0) matches an arc that runs back
    // between these points, but not an edge that shares just one of them.
    return is_end(ours.start) && is_end(ours.end);
}
