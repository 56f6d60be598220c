// Reads the guide curves from the members of named sets.
#include "weld/tools/queries/guides.h"
#include "host/feature/modelling.h"
#include "host/feature/smart.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "host/part/group.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/sides.h"
#include "weld/base/terms/traits.h"

using namespace KYR;
using namespace KYR::Weld;

// Finds the guide curves of a named weld set by looking at the ordinary features it holds.
// WELD_ask_guide_curves chooses the way by kind: the guides of swept and sweep features, the
// curves under points, the profile of an extrusion, or the curves grouped with a body.
// WELD_ask_groove_or_edge_guide serves the two kinds with a pair of guides. Both read sweeps
// through this function, which keeps each guide as a chain of its own; guides_of then joins the
// chains into one list.
WELD_sweep_strings WELD__ask_extrusion_along_guide(const FEATURE_RECORD& f) {
    WELD_sweep_strings out;
    if (const auto* swept = parms_of<FF_SWEPT_PARMS>(&f)) {
        for (const ObjectRefs& guide : swept->GetGuides()) out.guides.push_back(TagsOf(guide));
        out.sections = {TagsOf(swept->GetSection())};
    } else if (const auto* sweep = parms_of<SWEEP_parms>(&f)) {
        // An empty guide adds no chain, so an extrusion gives an empty list and not a list with an
        // empty chain in it.
        if (!sweep->GetGuide().empty()) out.guides = {TagsOf(sweep->GetGuide())};
        out.sections = {TagsOf(sweep->GetProfile())};
    }
    return out;
}

static tag_list guides_of(std::span<FEATURE_RECORD* const> features) {
    tag_list out;
    for (const FEATURE_RECORD* f : features)
        for (const tag_list& chain : WELD__ask_extrusion_along_guide(*f).guides)
            out.insert(out.end(), chain.begin(), chain.end());
    return out;
}

// Also through the smart points that it follows. 0: it was made on none.
static tag_t curve_under(tag_t point) {
    // Goes depth first up the parents and stops at the first curve. A point that follows a second
    // point on a curve gives that curve; an object without parents ends the search with 0.
    for (const tag_t parent : SO_ask_parents(point))
        if (const tag_t curve = es0017(parent) == EntityForm::curve ? parent : curve_under(parent)) return curve;
    return 0;
}
static tag_list curves_under_points(const FEATURE_RECORD* points) {
    // Many points usually lie on one curve; the set lists it once.
    OM::Set curves(each(WELD_ask_points_in_feat(points), curve_under));
    return {curves.begin(), curves.end()};
}

// A tape that follows nothing any more keeps its curves in one group with its body.
static tag_list curves_beside_body(const FEATURE_RECORD* f) {
    // A missing feature or a body in no group ends in an empty list. Otherwise everything in the
    // group that isn't a body counts as a curve.
    const tag_t group = f ? GROUP_ask_owning_group(FREC_ask_body_eid(*f)) : 0;
    return those(group ? GROUP_ask_members(group) : tag_list{},
                 [](tag_t t) { return RM_ask_entity_type(t) != EntityType::body.type; });
}

static void check_associated(tag_t weld_set) {
    const tag_list bodies = WELD_ask_body_id(weld_set);
    // Only the first body is asked for its status. A set without a body passes.
    if (!bodies.empty() && AskText(bodies[0], "Update Status").find("Disassociate") != std::string::npos)
        ERROR_raise(Fault::no_source_feature, "The weld does not follow its guide curves any more");
}

tag_list WELD_ask_guide_curves(tag_t weld_set) {
    if (!weld_set) return {};
    const int kind = WELD__need_kind(weld_set);
    if (!IsNamedSet(kind)) return {};
    FEATURE_RECORD& set = WELD__need_feature(weld_set);
    // The remainder takes off the offset of the non-associative kinds, so both variants of a kind
    // share one case.
    switch (kind % NamedSet::non_associative) {
    case NamedSet::fillet:
        // A swept feature takes precedence; the sweeps are read only if the set has none.
        if (FEATURE_RECORD* swept = FirstMember(set, "SWEPT")) return guides_of({&swept, 1});
        return guides_of(WELD__ask_feat_tag_from_fset(set, "SWEEP"));
    case NamedSet::seam:
    case NamedSet::bead:
        // Checked before the sweeps are read, so a weld that was cut off raises its fault and
        // doesn't pass for one without guides.
        check_associated(weld_set);
        return guides_of(WELD__ask_feat_tag_from_fset(set, "SWEEP"));
    case NamedSet::arc_spot:
    case NamedSet::spot:
    case NamedSet::dollop:
    case NamedSet::clinch:
        check_associated(weld_set);
        return curves_under_points(FirstMember(set, "POINTS"));
    case NamedSet::tape: {
        // Past the remainder, a kind other than plain tape can only be its non-associative
        // variant, which has no extrusion left to ask.
        if (kind != NamedSet::tape) return curves_beside_body(FirstMember(set, "UNPARAMETERIZED_FEATURE"));
        const auto* extruded = parms_of<SWEEP_parms>(FirstMember(set, "EXTRUDED"));
        // The tape is extruded from its guide, so the profile is the answer here, not a guide of
        // the feature.
        return extruded ? TagsOf(extruded->GetProfile()) : tag_list{};
    }
    default:
        return {};
    }
}

std::array<tag_t, 2> WELD_ask_groove_or_edge_guide(tag_t weld_set) {
    const int kind = WELD__ask_feat_type_of_set2(weld_set);
    if (!IsNamedSet(kind, NamedSet::groove) && !IsNamedSet(kind, NamedSet::edge)) return {};
    FEATURE_RECORD& set = WELD__need_feature(weld_set);
    // An associative weld still has its edit data, which names both guides; the other variant has
    // to be read from its swept feature.
    if (kind < NamedSet::non_associative) {
        const auto guides = WELD__grv_edg_edit_get_data(set).guides;
        return {guides[0], guides[1]};
    }
    FEATURE_RECORD* swept = FirstMember(set, "SWEPT");
    tag_list guides = swept ? guides_of({&swept, 1}) : tag_list{};
    // Makes both places readable: one curve c gives {c, 0}, no curves give {0, 0}, and anything
    // beyond two is cut off.
    guides.resize(2);
    return {guides[0], guides[1]};
}
