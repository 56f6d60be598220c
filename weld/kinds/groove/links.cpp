// Which link a groove weld needs, and questions about those that it has.
#include "weld/kinds/groove/links.h"
#include "host/feature/module_root.h"
#include "weld/base/commit/skip_welds.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/preferences/defaults.h"
#include "weld/kinds/groove/feature.h"

using namespace KYR;
using namespace KYR::Weld;
using Utils::LinkMethod;
using Features = std::vector<FEATURE_RECORD*>;

// Flared grooves never count as cutting, whatever preparation is set.
static bool cuts_plates(const GWELD_appl_data_s& groove) {
    return groove.prepare_edges != GWELD_preparation::none && !IsFlared(groove.section.groove_shape);
}
bool GWELD_is_promotion_needed(int link_method, const GWELD_appl_data_s& groove) {
    constexpr int by_promotion = 2;
    return link_method == by_promotion && cuts_plates(groove);
}
LinkMethod Groove::LinkMethodFor(const GWELD_appl_data_s& groove) {
    // Edges that are prepared already need no cut, so linked faces will do. Past this line the
    // plates are cut, and the preference alone decides between promotions and bodies.
    if (!cuts_plates(groove) || groove.section.groove_type == GWELD_edges::prepared) return LinkMethod::faces;
    return GWELD_is_promotion_needed(WELD_ask_def_groove_data_link_method(), groove) ? LinkMethod::promotions
                                                                                     : LinkMethod::bodies;
}
// Keeps the order in which links are found, those of the first set before those of the second; a
// link behind both is listed where it came up first.
Features Groove::LinksOf(const GWELD_appl_data_s& groove) {
    Features out;
    for (const tag_t faces : {groove.first_set.faces, groove.second_set.faces})
        for (FEATURE_RECORD* link : WELDPT_ask_links_of_collector(OM::find_as<SC_collector>(faces)))
            if (!std::ranges::count(out, link)) out.push_back(link);
    return out;
}
void Groove::CopyPicks(GWELD_appl_data_s& groove) {
    for (GWELD_data_set_s* set : {&groove.first_set, &groove.second_set})
        CopyInputs({&set->faces, &set->bottom_edges, &set->top_edges});
}

// ---- making links -------------------------------------------------------------------------------------------------

static GWELD_links linked(tag_span faces, LinkMethod method, std::span<FEATURE_RECORD* const> own = {}) {
    // With no links of its own this is the end of the span, which must not be dereferenced; hence
    // the test for empty below, which passes null as the latest.
    const auto latest = std::ranges::max_element(own, {}, &FEATURE_RECORD::time_stamp);
    return Utils::LinkFaces(faces, {.method = method, .reuse = true, .latest = own.empty() ? nullptr : *latest});
}
// Puts the source in place of each face that a promotion has brought and keeps the others, so the
// result matches the input in number and order.
static tag_list unpromoted(tag_span faces) {
    tag_list out(faces.begin(), faces.end());
    for (tag_t& face : out)
        if (const tag_t base = Groove::SourceOf<PROM_feature_parms>(face)) face = base;
    return out;
}
GWELD_links GWELD_create_face_links(tag_span faces) { return linked(faces, LinkMethod::bodies); }
GWELD_links GWELD_create_extracted_face_links(tag_span faces) { return linked(faces, LinkMethod::faces); }
GWELD_links GWELD_create_flared_face_links(tag_span faces) { return linked(faces, LinkMethod::faces); }
GWELD_links GWELD_create_body_promotion(tag_span faces) { return linked(faces, LinkMethod::promotions); }
// An edited weld may hand in faces of promoted bodies. They are traced back first, so that the new
// link starts from the component's face and not from its promoted copy.
GWELD_links GWELD_edit_face_links(tag_span faces, std::span<FEATURE_RECORD* const> own) {
    return linked(unpromoted(faces), LinkMethod::bodies, own);
}
GWELD_links GWELD_edit_extracted_face_links(tag_span faces, std::span<FEATURE_RECORD* const> own) {
    return linked(unpromoted(faces), LinkMethod::faces, own);
}
// Takes the faces as they are, without tracing them back through promotions; LinkMethodFor never
// picks promotions for a flared groove.
GWELD_links GWELD_edit_flared_face_links(tag_span faces, std::span<FEATURE_RECORD* const> own) {
    return linked(faces, LinkMethod::faces, own);
}
GWELD_links GWELD_edit_body_promotion(tag_span faces, std::span<FEATURE_RECORD* const>) {
    return linked(faces, LinkMethod::promotions); // a body is promoted once, whenever that was
}

// ---- questions ----------------------------------------------------------------------------------------------------

bool GWELD_is_vexil_link_frec(const FEATURE_RECORD* f) {
    // Either linked faces or linked bodies; promotions are not asked for here.
    return parms_of<EXTRACT_face_parms>(f) || parms_of<EXTRBDY_feature_parms>(f);
}
bool GWELD_is_vexil_link_broken(FEATURE_RECORD* f) {
    // Null counts as not broken. The source part's file is looked for only if the link itself is
    // not reported as broken.
    return f && (VEXIL_is_link_broken(f->ask_tag()).broken || ModuleRoot::HasSourcePartFileMissing({f}));
}
GWELD_set_members GWELD_get_WeldFsetParms_children(FEATURE_RECORD* f) {
    // SetOf is reached only for a groove weld or a weld set, so for other features the set stays
    // null and both lists stay empty.
    GWELD_set_members members{GWELD_is_a_GrooveWeld_frec(f) || parms_of<WeldFsetParms>(f) ? SetOf(*f) : nullptr};
    // Members that are neither grooves nor links are left out.
    for (FEATURE_RECORD* m : members.set ? FSET_GetAllMembersOfFeatureSet(*members.set) : Features{})
        if (GWELD_is_a_GrooveWeld_frec(m))
            members.grooves.push_back(m);
        else if (GWELD_is_vexil_link_frec(m))
            members.links.push_back(m);
    return members;
}
// Adds to what xforms holds already and does not remove duplicates: two links with the same
// transform give it twice. Links without one and tags that are no SC_base add nothing.
void GWELD_ask_xforms_from_collectors(std::vector<tag_t>& xforms, tag_span collectors) {
    for (const tag_t t : collectors)
        if (const auto* picked = OM::find_as<SC_base>(t))
            for (const FEATURE_RECORD* link : AskLinks(*picked))
                if (const tag_t xform = VEXIL_ask_link_xform(*link)) xforms.push_back(xform);
}
// Sections can go the same way because the lookup there asks for SC_base and not for SC_collector.
void GWELD_ask_xforms_from_sections(std::vector<tag_t>& xforms, tag_span sections) {
    GWELD_ask_xforms_from_collectors(xforms, sections);
}
tag_t GWELD_ask_occ_of_promoted_entity(tag_t promoted, tag_t entity) {
    // First the occurrence of the part that the promotion came from, then the entity's own
    // occurrence below it.
    return OCC_find_occurrence(PROM_ask_src_occ_part_of_object(promoted), entity);
}
