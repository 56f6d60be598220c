// Rebuilds a collector from found faces: links that are there are used again, the others are made.
#include "weld/base/reconnect/take_faces.h"
#include "host/feature/links.h"
#include "host/geometry/faces.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/reconnect/faults.h"
#include "weld/base/terms/design_mode.h"
#include <map>

namespace KYR::Weld::Utils {
// ---- links --------------------------------------------------------------------------------------------------------

// From each source, as the assembly shows it, to its linked face.
static std::map<tag_t, tag_t> linked_faces(const SC_collector& collector) {
    std::map<tag_t, tag_t> out;
    for (const SC_entity& e : collector.AskEntities()) {
        const auto* link =
            e.xform ? nullptr : parms_of<EXTRACT_surface_parms>(MOD_UI_ask_frec_of_disp_entity(e.entity));
        if (!link || !link->GetXform() || !link->IsLoaded()) continue;
        if (const tag_t source = link->MapToSource(e.entity))
            out.emplace(ShownThrough(link->GetXform().tag, source), e.entity);
    }
    return out;
}

// A link that is independent of position lies where its source does in its own part. That is the place of the weld
// only when the component is not moved against the weld's part.
static tag_t link_transform(tag_t face) {
    const tag_t shown = DIEDES_UTILS_OCC_ask_occ_of_tag(face);
    const tag_t component = OCC_is_occurrence(shown) ? OCC_ask_part_occurrence(shown) : 0;
    const tag_t way = XFORM_assy_context_parms_create(CONTEXT_ask_work_occ(), component);
    if (!MakePositionIndependent() || !MTX4_is_identity(XFORM_ask_xform(way), 1e-10)) return way;
    OM::destroy(OM::find(way));
    return EXTRACT_UTILS_create_xform();
}

template <class Link> static FrecResult make_link(tag_span sources, tag_t xform, const LinkOptions& options) {
    auto* link = OM::create<Link>(CONTEXT_ask_work_part());
    link->SetSources(sources, xform);
    const FrecResult made = DIEENG_CreateFrecWithParmsForWelds(*link);
    if (made.code) return made;
    if (options.before) OrderLinks({&made.frec, 1}, *options.before);
    if (options.layer >= 1) SetLayerOfFeatureEntities(options.layer, {&made.frec, 1});
    return made;
}

// Faces that cannot be copied are left out.
static tag_list through_linked_faces(tag_span faces, const LinkOptions& options) {
    const FrecResult made = make_link<EXTRACT_face_parms>(faces, link_transform(faces[0]), options);
    if (made.code) {
        ERROR_log("The faces that were found cannot be linked: " + ERROR_decode(made.code));
        return {};
    }
    return WELDPT_ask_faces_of_features({&made.frec, 1});
}
static tag_list through_linked_body(tag_span faces, const LinkOptions& options) {
    const bool promote = options.method == LinkMethod::promotions;
    if (promote && CONTEXT_ask_in_context())
        ERROR_raise(Fault::promotion_outside_displayed_part, "Cannot make promotion");
    const std::array body{ES_solid_ask_body(faces[0])};
    const tag_t xform = link_transform(faces[0]);
    const FrecResult made = promote ? make_link<PROM_feature_parms>(body, xform, options)
                                    : make_link<EXTRBDY_feature_parms>(body, xform, options);
    if (made.code) ERROR_raise(made.code, promote ? "Body promotion fails to create" : "");
    tag_list linked;
    for (const tag_t face : faces)
        if (const tag_t t = VEXIL_map_source_to_link_geom(*made.frec, face)) linked.push_back(t);
    return linked;
}

// What the work part picks for faces of one part: one link for each body that they come from.
static tag_list reachable(const tag_list& faces, const LinkOptions& options) {
    if (faces.empty() || options.method == LinkMethod::none ||
        PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(faces[0])) == CONTEXT_ask_work_part())
        return faces;
    const auto link = options.method == LinkMethod::faces ? through_linked_faces : through_linked_body;
    tag_list out;
    for (const tag_list& of_body : GroupBy(faces, ES_solid_ask_body))
        std::ranges::copy(link(of_body, options), std::back_inserter(out));
    return out;
}

// ---- the collector ------------------------------------------------------------------------------------------------

// In the space of the collector's part.
static std::optional<Point3> centre_of(const SC_collector& collector) {
    std::vector<Point3> centres;
    for (const auto& [face, xform] : collector.AskEntities())
        if (PX_ask_ptag_of_ky_eid(face) != BV_ENTITY_null)
            centres.push_back(Math::apply(xform ? XFORM_ask_xform(xform) : Matrix4{}, PX_face_ask_centroid(face)));
    return centres.empty() ? std::nullopt : std::optional(LSFIT_ask_pts_centroid_3d(centres));
}

Vector3 ConnectionFinderUpdateCollectorFromFaceSets(std::span<const tag_list> groups, const LinkOptions& options,
                                                    SC_collector* collector) {
    if (!collector || groups.empty()) return {};
    const Part::Context::CoreContextStateSaver context;
    if (collector->ask_part() != CONTEXT_ask_work_part()) CONTEXT_set_work_part_quiet(collector->ask_part());

    const std::map<tag_t, tag_t> known = linked_faces(*collector);
    std::vector<SC_rule> rules;
    for (const tag_list& group : groups) {
        tag_list reused, rest;
        for (const tag_t face : group)
            if (const auto link = known.find(face); face && link != known.end())
                reused.push_back(link->second);
            else if (face)
                rest.push_back(face);
        for (const tag_list& faces : {reused, reachable(rest, options)})
            if (!faces.empty()) rules.push_back(SC_face_rule(faces));
    }
    if (rules.empty()) return {};

    const auto before = centre_of(*collector);
    if (rules.size() > 1 && std::ranges::any_of(rules, &SC_rule::xform)) collector->SetMultiComponent(true);
    collector->ReplaceRules(rules);
    const auto after = centre_of(*collector);
    return before && after ? *after - *before : Vector3{};
}

void ConnectionFinderUpdateCollectorFromFaces(tag_span faces, const LinkOptions& options, SC_collector* collector) {
    if (!collector) return;
    collector->Clear();
    ConnectionFinderUpdateCollectorFromFaceSets(GroupByPart(faces), options, collector);
}
} // namespace KYR::Weld::Utils
