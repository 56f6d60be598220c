// Finds the link that has a face already, or makes one.
#include "weld/base/reconnect/link_faces.h"
#include "host/feature/links.h"
#include "host/part/xform.h"
#include "host/system/cause.h"
#include "weld/base/commit/steps.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/reconnect/faults.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld::Utils {
static tag_t component_of(tag_t face) { return OCC_ask_part_occurrence(DIEDES_UTILS_OCC_ask_occ_of_tag(face)); }

// A link that is independent of position lies where its source does in its own part. That is the place of the weld
// only when the component is not moved against the weld's part.
static tag_t link_transform(tag_t face) {
    const tag_t way = WayFrom(component_of(face));
    // The way is kept unless links are to be independent of position and the component sits
    // unmoved against the weld's part. Otherwise it is dropped for a fresh xform, so that it does
    // not stay behind unused.
    if (!MakePositionIndependent() || !MTX4_is_identity(XFORM_ask_xform(way), 1e-10)) return way;
    OM::destroy(OM::find(way));
    return EXTRACT_UTILS_create_xform();
}

template <class Link> static FEATURE_RECORD& make_link(tag_span sources, const LinkOptions& options) {
    auto* link = OM::create<Link>(PartAtWork());
    // The first source decides the transform for all, so they must come from one component;
    // grouping by body in LinkFaces sees to that.
    link->SetSources(sources, link_transform(sources[0]));
    FEATURE_RECORD* const made = &FREC_create(*link);
    if (options.layer >= 1) SetLayerOfFeatureEntities(options.layer, {&made, 1});
    return *made;
}

// For faces of one body; null when they cannot be copied.
static FEATURE_RECORD* new_link(tag_span faces, const LinkOptions& options) {
    // Faces that cannot be copied are no error for the caller: the exception is acknowledged, and
    // null later becomes a 0 for each of them. Failures with bodies and promotions are raised
    // instead.
    if (options.method == LinkMethod::faces) try {
            return &make_link<EXTRACT_face_parms>(faces, options);
        } catch (const Error::Exception&) {
            ERROR_acknowledge();
            return nullptr;
        }
    const bool promote = options.method == LinkMethod::promotions;
    // Both conditions are checked before any feature is made.
    if (promote && UseAtWork()) ERROR_raise(Fault::promotion_outside_displayed_part, "Cannot make promotion");
    if (promote && !PROM_allow_promotions()) ERROR_raise(Fault::promotions_not_allowed, "Promotion are not allowed.");
    // One face is enough to name the body, as all given here share it.
    const std::array body{ES_solid_ask_body(faces[0])};
    if (!promote) return &make_link<EXTRBDY_feature_parms>(body, options);
    try {
        return &make_link<PROM_feature_parms>(body, options);
    } catch (...) { Error::InFlight().raise("Body promotion fails to create"); }
}

static FEATURE_RECORD* known_link(tag_t face, const LinkOptions& options) {
    const bool whole = options.method != LinkMethod::faces;
    if (!whole && !options.reuse) return nullptr;
    const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(face), source = whole ? ES_solid_ask_body(own) : own;
    // Links refer to the geometry in its own part, so the search starts from the prototype and not
    // from the occurrence.
    for (auto* f : OM::referencing<FEATURE_RECORD>(source, PartAtWork())) {
        // Body links and promotions pass the same test of parameters, so the flag must also agree
        // with the method.
        const bool fits = whole ? parms_of<EXTRBDY_feature_parms>(f) &&
                                      PROM_is_prom_frec(*f) == (options.method == LinkMethod::promotions)
                                : parms_of<EXTRACT_face_parms>(f) != nullptr;
        // A link fits only if it is active, associative, no weld itself and not later than
        // allowed. One part may be used by several components, so the link must also lead through
        // that of the face, and it must really hold a counterpart of it.
        if (fits && IsAtHome(f->ask_tag()) && !f->IsSuppressed() && !parms_of<WeldParms>(f) &&
            parms_of<LinkedGeometryParms>(f)->GetAssociative() &&
            (!options.latest || f->time_stamp() <= options.latest->time_stamp()) &&
            ComponentThrough(VEXIL_ask_link_xform(*f), own) == component_of(face) &&
            VEXIL_map_source_to_link_geom(*f, own))
            return f;
    }
    return nullptr;
}

LinkedFaces LinkFaces(tag_span faces, const LinkOptions& options) {
    // With method none every face counts as at home, so no link is looked up or made.
    const auto is_at_home = [&](tag_t face) {
        return options.method == LinkMethod::none || IsAtHome(DIEDES_UTILS_OCC_ask_prototype_of_tag(face));
    };
    std::map<tag_t, FEATURE_RECORD*> link_of;
    tag_list unlinked;
    // Known links are looked up for all faces first; only the rest are grouped, so that faces of
    // one body share a new link.
    for (const tag_t face : faces)
        if (!is_at_home(face) && !(link_of[face] = known_link(face, options))) unlinked.push_back(face);
    for (const tag_list& of_body : GroupBy(unlinked, ES_solid_ask_body)) {
        FEATURE_RECORD* const link = new_link(of_body, options);
        for (const tag_t face : of_body) link_of[face] = link;
    }

    LinkedFaces out;
    for (const tag_t face : faces) {
        const bool stays = is_at_home(face);
        // A face that stays may itself belong to a link made earlier; the feature at the root of
        // its body shows that, and it is then listed too.
        FEATURE_RECORD* link = stays ? FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(face)) : link_of[face];
        // The 0 keeps the answer in step with the faces that were given.
        out.faces.push_back(stays ? face : link ? VEXIL_map_source_to_link_geom(*link, face) : 0);
        if (parms_of<LinkedGeometryParms>(link) && IsAtHome(link->ask_tag()) && !std::ranges::count(out.links, link))
            out.links.push_back(link);
    }
    if (options.before) OrderLinks(out.links, *options.before);
    return out;
}
} // namespace KYR::Weld::Utils
