// Follows links into the assembly, and objects to their welds.
#include "weld/base/feature/sources.h"
#include "host/feature/fset.h"
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "host/part/context.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "host/part/xform.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/process_aid_kinds.h"
#include "weld/base/terms/traits.h"

using namespace KYR;
using namespace KYR::Weld;

// ---- links --------------------------------------------------------------------------------------------------------

tag_t WELD_get_assy_ctxt_part_occ(tag_t xform, tag_t part_occ) {
    if (!XFORM_is_assy_context_xform(xform)) ERROR_raise(Fault::not_an_assembly_transform);
    // The occurrence must be of the very part that holds the transform. Whether it is an
    // occurrence at all is tested first, before its prototype is asked for.
    if (!OCC_is_part_occurrence(part_occ) || OCC_ask_prototype_of_occ(part_occ) != PART_ask_part_of_object(xform))
        ERROR_raise(Fault::occurrence_unfit_for_transform);
    return XFORM_assy_context_ask_part_occ(xform, part_occ);
}

tag_t WELD__ask_occ_tag_frm_lnk_feat(const FEATURE_RECORD& link, tag_t source) {
    const tag_t xform = VEXIL_ask_link_xform(link);
    // No transform means that link and source share a part, so the source needs no occurrence.
    if (!xform) return source;
    if (!XFORM_is_assy_context_xform(xform)) return 0;
    // The displayed assembly is tried first; the search through all uses of the part is only the
    // fallback.
    if (const tag_t shown = ShownThrough(xform, source)) return shown;
    for (const tag_t use : OCC_ask_part_occs_of_occ_part(link.ask_part())) // in assemblies that are not displayed
        if (const tag_t component = XFORM_assy_context_ask_part_occ(xform, use))
            return OCC_find_occurrence(component, source);
    return 0;
}

static tag_t shown_source(const FEATURE_RECORD& f, tag_t source) { // extracted geometry has its source beside it
    const tag_t shown = source && WELD_feat_name_cmp(&f, "LINKED") ? WELD__ask_occ_tag_frm_lnk_feat(f, source) : 0;
    // Falls back to the source itself, so a result other than 0 does not prove that an assembly
    // shows it.
    return shown ? shown : source;
}
tag_t WELD_ask_linked_feat_source(const FEATURE_RECORD& f) {
    const tag_t source = VEXIL_ask_link_source(f);
    // The link may still name a source that no longer exists.
    if (!OM::find(source)) return 0;
    // A body or face can be known by its tag and yet have no geometry behind it. Curves are not
    // put to this test.
    if ((WELD__is_body(source) || ES_solid_is_a_face(source)) && PX_ask_ptag_of_ky_eid(source) == BV_ENTITY_null)
        return 0;
    return shown_source(f, source);
}

static bool copies_faces(const FEATURE_RECORD* f) {
    return WELD_feat_name_cmp(f, "LINKED_FACE") || WELD_feat_name_cmp(f, "EXTRACT_FACE");
}
// A copy may hold several faces: each has its own source.
static tag_t source_of_face(const FEATURE_RECORD& copy, tag_t face) {
    return shown_source(copy, VEXIL_map_link_geom_to_source(copy, face));
}
tag_t WELD_ask_linked_face_parent(tag_t face) {
    // Null for whatever is no face; copies_faces has to turn that down before the record is read.
    const FEATURE_RECORD* f = ES_solid_is_a_face(face) ? MOD_UI_ask_frec_of_disp_entity(face) : nullptr;
    return copies_faces(f) ? source_of_face(*f, face) : 0;
}

tag_list WELD__ask_source_faces_of_sheet(tag_t body) {
    // Several copies in one sheet may come from the same face, which is then listed once.
    OM::Set sources;
    for (const FEATURE_RECORD* f : WELD__ask_source_features_of_bodies({&body, 1}))
        if (copies_faces(f)) sources.insert(WELD_ask_linked_feat_source(*f));
    return {sources.begin(), sources.end()};
}

static tag_t source_behind(const SC_entity& picked, bool in_assembly) {
    // Outside an assembly the tag stays as it is. A 0 stays 0 and is not looked up.
    const auto shown = [&](tag_t xform, tag_t t) { return in_assembly && t ? ShownThrough(xform, t) : t; };
    // A pick that brings its own transform needs no search for a link: its entity is already the
    // source, and its body is the answer.
    if (picked.xform) return shown(picked.xform, ES_solid_ask_body(picked.entity));
    // Otherwise the feature that made the body of the face tells whether the face is a copy.
    const auto* maker = FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(picked.entity));
    const auto* link = parms_of<LinkedGeometryParms>(maker);
    if (!link) return in_assembly ? DIEDES_UTILS_OCC_ask_occ_of_tag(picked.entity) : picked.entity;
    const tag_t source = link->MapToSource(picked.entity);
    // A promoted face keeps the face it maps to, while other links go on to the body of the
    // source. A missing source is passed on as 0, since it has no body to ask for.
    return shown(link->GetXform().tag, PROM_is_prom_frec(*maker) || !source ? source : ES_solid_ask_body(source));
}
tag_list WELD_ask_source_body_from_face_collector(bool in_assembly, const SC_collector* collector) {
    OM::Set sources;
    // No collector gives an empty list, and picks that are not faces are skipped.
    if (collector)
        for (const SC_entity& e : collector->AskEntities())
            if (ES_solid_is_a_face(e.entity)) sources.insert(source_behind(e, in_assembly));
    return {sources.begin(), sources.end()};
}

static tag_t resolved(tag_t object) {
    const bool is_face = ES_solid_is_a_face(object);
    // Anything that is neither a face nor a feature leaves this null and is returned unchanged
    // below.
    const FEATURE_RECORD* f = is_face ? WELD__ask_face_features(object)[0] : OM::find_as<FEATURE_RECORD>(object);
    if (WELD_feat_name_cmp(f, "PROMOTION"))
        return PROM_FEAT_find_base_of_prom(is_face ? object : FREC_ask_body_eid(*f));
    if (!copies_faces(f)) return object;
    // A face is mapped by itself, because the feature that copied it may hold several with
    // different sources.
    const tag_t source = is_face ? source_of_face(*f, object) : WELD_ask_linked_feat_source(*f);
    // The source of a link can itself be a promoted face, so it is taken one step further to its
    // base.
    return PROM_is_object_a_promotion(source) ? PROM_FEAT_find_base_of_prom(source) : source;
}
tag_list WELD__resolve_source_faces(tag_span objects, bool keep_occurrences) {
    tag_list out;
    for (const tag_t t : objects) {
        // With `keep_occurrences` the list {a, b, c}, where only b is an occurrence, becomes {a,
        // source of b, c}. The first entry stays whatever it is. Length and order are kept, so
        // callers can match results to objects by index.
        const bool kept = keep_occurrences && (out.empty() || !OCC_is_occurrence(t));
        out.push_back(kept ? t : resolved(t));
    }
    return out;
}

// ---- the assembly -------------------------------------------------------------------------------------------------

tag_list WELD__ask_all_parts_in_assem() {
    tag_t top = CONTEXT_ask_root_part();
    if (!top) return {};
    // Climbs until no other part uses this one. Where several do, the first is followed, so only
    // one of the assemblies is covered.
    for (tag_list users; !(users = OCC_where_is_part_used(top)).empty();) top = users[0];
    tag_list parts{top};
    // Goes by component, so a part that is used twice is listed twice. Components that give no
    // part are skipped.
    for (const tag_t component : OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(top)))
        if (const tag_t part = OCC_ask_prototype_of_occ(component)) parts.push_back(part);
    return parts;
}

// ---- from an object to its weld -----------------------------------------------------------------------------------

tag_t WELD__ask_parent_point(tag_t point) {
    if (es0017(point) != EntityForm::point) return 0;
    // The first parent that is a point counts; parents of other forms are passed over.
    for (const tag_t parent : SO_ask_parents(point))
        if (es0017(parent) == EntityForm::point) return parent;
    return 0;
}

FEATURE_RECORD* WELD__ask_feature_of_smart_object(tag_t t) {
    FEATURE_RECORD* own = MOD_UI_ask_frec_of_disp_entity(t);
    return own ? own : MOD_UI_ask_frec_of_disp_entity(WELD__ask_parent_point(t));
}

static bool is_set_of_locations(const FEATURE_RECORD* set) {
    return std::ranges::count(process_aid_names, WELD_ask_feat_set_type_name(set));
}

static std::vector<FEATURE_RECORD*> features_that_may_be_welds(tag_t t) {
    switch (RM_ask_entity_type(t)) {
    case 0:
        return {};
    // Points, curves and datums have no body to search, so at most one feature comes from them.
    case EntityType::point.type:
    case EntityType::line.type:
    case EntityType::arc.type:
    case EntityType::spline.type:
    case EntityType::datum_axis.type:
    case EntityType::datum_plane.type: {
        FEATURE_RECORD* f = WELD__ask_feature_of_smart_object(t);
        return f ? std::vector{f} : std::vector<FEATURE_RECORD*>{};
    }
    }
    auto* f = OM::find_as<FEATURE_RECORD>(t);
    if (!IsJointmarkElement(f)) {
        std::vector<FEATURE_RECORD*> features = WELD__ask_body_features(t);
        // The weld of the body is found once, before the filter runs. Features without weld
        // parameters stay, since they may be members of a weld set.
        std::erase_if(features, [weld = WeldOf(t)](const FEATURE_RECORD* g) { // a groove that was only cut into it
            return parms_of<WeldParms>(g) && g != weld;
        });
        return features;
    }
    // A mirrored element gives no candidates, so the search for its weld ends with 0.
    return parms_of<WeldParms>(f)->IsMirrored() ? std::vector<FEATURE_RECORD*>{} : std::vector{f};
}

tag_t WELD_is_object_weld_or_datum(bool weld, tag_t object) {
    // Occurrences are traced to their prototype first, so the tag returned is that of a feature
    // and not of its occurrence.
    for (const FEATURE_RECORD* f : features_that_may_be_welds(DIEDES_UTILS_OCC_ask_prototype_of_tag(object))) {
        const int kind = WELD__ask_feat_type_of_set2(f->ask_tag());
        // Such kinds are their own answer, whatever `weld` asks for.
        if (Is(kind, Trait::alone)) return f->ask_tag();
        std::vector<FEATURE_RECORD*> groups = FSET_frec_ask_groups_of_member(*f);
        // For a weld that is not mirrored the master takes the place of the groups, which are then
        // not looked at.
        if (const auto* w = parms_of<WeldParms>(f); w && w->AskMaster() && !w->IsMirrored()) groups = {w->AskMaster()};
        // The first group that fits ends the whole search. If none does, the next candidate
        // feature is tried.
        for (const FEATURE_RECORD* group : groups)
            if (weld ? WELD__ask_feat_type_of_set2(group->ask_tag()) != Kind::none : is_set_of_locations(group))
                return group->ask_tag();
    }
    return 0;
}
