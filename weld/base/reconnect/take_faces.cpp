// Rebuilds a collector from found faces: links that are there are used again, the others are made.
#include "weld/base/reconnect/take_faces.h"
#include "host/feature/links.h"
#include "host/geometry/faces.h"
#include "host/part/xform.h"
#include "weld/base/commit/steps.h"
#include "weld/base/plates/utilities.h"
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

// ---- the collector ------------------------------------------------------------------------------------------------

// In the space of the collector's part.
static std::optional<Point3> centre_of(const SC_collector& collector) {
    std::vector<Point3> centres;
    for (const auto& [face, xform] : collector.AskEntities())
        if (PX_ask_ptag_of_ky_eid(face) != BV_ENTITY_null)
            centres.push_back(Math::apply(XFORM_ask_xform(xform), PX_face_ask_centroid(face)));
    return centres.empty() ? std::nullopt : std::optional(LSFIT_ask_pts_centroid_3d(centres));
}

Vector3 ConnectionFinderUpdateCollectorFromFaceSets(std::span<const tag_list> groups, const LinkOptions& options,
                                                    SC_collector* collector) {
    if (!collector || groups.empty()) return {};
    const std::map<tag_t, tag_t> known = linked_faces(*collector);
    std::vector<SC_rule> rules;
    for (const tag_list& group : groups) {
        tag_list reused, rest;
        for (const tag_t face : group)
            if (const auto link = known.find(face); face && link != known.end())
                reused.push_back(link->second);
            else if (face)
                rest.push_back(face);
        tag_list linked = LinkFaces(rest, options).faces;
        std::erase(linked, 0u); // faces that cannot be copied are left out
        for (const tag_list& faces : {reused, linked})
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
