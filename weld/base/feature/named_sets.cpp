// Finds named sets from their objects, and their parts from their members.
#include "weld/base/feature/named_sets.h"
#include "host/feature/bref.h"
#include "host/feature/modelling.h"
#include "host/part/context.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/sides.h"
#include "weld/base/feature/sources.h"
#include "weld/base/feature/stack_faces.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/traits.h"
#include <bit>

namespace KYR::Weld {
// ---- connected parts ----------------------------------------------------------------------------------------------

template <class Sets> static ConnectedParts bodies_of(const Sets& sets) {
    // Each side keeps its entry even when it has no pieces, so the place in the result still tells
    // the side. Two pieces of one body list that body twice.
    ConnectedParts parts;
    for (const tag_list& pieces : sets) {
        tag_list& bodies = parts.emplace_back();
        for (const tag_t t : pieces) bodies.push_back(ES_solid_ask_body(t));
    }
    return parts;
}

static ConnectedParts parts_of_groove(FEATURE_RECORD& set) {
    const WELD_sweep_s data = WELD__grv_edg_edit_get_data(set);
    // The type decides which of the stored selections describes the sides: the two flared types
    // were made from faces, the others from edges. An older title is tried if the usual one has no
    // text.
    std::string type = AskText(data.body, Title::weld_type);
    if (type.empty()) type = AskText(data.body, "Weld Type");
    WELD_sides sides = type == "GROOVE-FLARED V" || type == "GROOVE-FLARED BEVEL" ? data.faces : data.edges;
    // One piece is enough to find the body of a side. A side without pieces is filled up with a 0,
    // so the body is then asked of 0.
    for (tag_list& side : sides) side.resize(1);
    return bodies_of(sides);
}

// Goes back a single step, from a linked curve to its source or from an offset curve to the curve
// it was offset from. An edge, or a curve made in another way, is returned as it is.
static tag_t edge_behind(tag_t curve) {
    const FEATURE_RECORD* maker = es0017(curve) == EntityForm::curve ? MOD_UI_ask_frec_of_disp_entity(curve) : nullptr;
    if (WELD_feat_name_cmp(maker, "LINKED_CURVE")) return WELD_ask_linked_feat_source(*maker);
    if (const auto* offset = parms_of<OFFCRV_feature_parms>(maker)) return offset->GetCurve().tag;
    return curve;
}
// The rim of the hole in the upper plate was projected on the lower one.
static ConnectedParts parts_of_plug(FEATURE_RECORD& set) {
    const auto* projection = parms_of<CPROJ_normal_feature_parms>(FirstMember(set, "CPROJ"));
    // Without a projection there are still two sides, each holding 0, so a caller sees entries and
    // not an empty result.
    if (!projection) return {{0}, {0}};
    // The projection may lie on a linked copy of the face. The source is preferred, because the
    // part that is joined is the one that the face came from, not the body of the link.
    const tag_t face = projection->GetFace().tag, source = WELD_ask_linked_face_parent(face);
    return {{WELD__ask_body_of_edge(edge_behind(projection->GetCurve().tag))},
            {WELD__ask_body_of_face(source ? source : face)}};
}

static tag_list bodies_with_number(const std::string& title, const std::string& number) {
    tag_list bodies =
        ES_cycle_entities_by_subtype(CONTEXT_ask_root_part(), EntityType::body.type, EntityType::body.subtype);
    std::erase_if(bodies, [&](tag_t body) {
        // In an assembly the number may be written on the component and not on the body. The
        // component is asked only if the body itself lacks the title; a title on the body wins
        // even if its number differs.
        const bool ask_component = OCC_is_occurrence(body) && !WELD__read_attribute(body, title);
        return AskText(ask_component ? OCC_ask_part_occurrence(body) : body, title) != number;
    });
    return bodies;
}
// A weld that follows nothing any more knows its parts by the numbers that are written on it.
static ConnectedParts parts_by_numbers(FEATURE_RECORD& set) {
    // The titles are gathered from all bodies of the weld, but their texts are read from the first
    // one only.
    const tag_list welds = WELD_ask_body_id(set.ask_tag());
    const std::string key = STR_make_uc(PMAN_ask_string("Weld_ConnectedPartTitle"));
    ConnectedParts parts;
    for (const std::string& title : WELD_populate_attr_list(welds)) {
        // Upper case on both sides makes the comparison independent of spelling, and the
        // configured title may be just a portion of the attribute's.
        if (STR_make_uc(title).find(key) == std::string::npos) continue;
        // Each matching title makes one side, added before the search, so a side whose numbers
        // lead to no body remains as an empty entry. The text "12,14" puts the bodies with number
        // 12 and then those with 14 on the same side. Empty pieces, as in "12,,14", are skipped,
        // since they would match bodies whose text is empty.
        tag_list& bodies = parts.emplace_back();
        for (const std::string& number : STR_split(AskText(welds[0], title), ','))
            if (!number.empty())
                std::ranges::copy(bodies_with_number(AskText(welds[0], "Part Number Title"), number),
                                  std::back_inserter(bodies));
    }
    return parts;
}

static ConnectedParts parts_of_stack(FEATURE_RECORD& set) {
    return bodies_of(WELD__ask_weld_faces(set.ask_tag()).faces);
}

// Kinds with a construction of their own are settled in the switch. Of the rest, those below
// non_associative are read from their stack of faces. The others have numbers to go by, but sets
// of points try the stack first.
ConnectedParts ConnectedPartsOfNamedSet(FEATURE_RECORD& set, int kind) {
    switch (kind) {
    case NamedSet::fillet:
        // The faces are asked only if the set has a sweep under one of its two names; otherwise
        // the sides stay empty.
        return bodies_of(FirstMember(set, "SWEPT") || FirstMember(set, "SWEEP") ? WELD__ask_sel_faces_from_feature(set)
                                                                                : WELD_sides{});
    case NamedSet::groove:
    case NamedSet::edge:
        return parts_of_groove(set);
    case NamedSet::plug:
    case NamedSet::slot:
        return parts_of_plug(set);
    case NamedSet::tape:
        return bodies_of(WELD__get_tape_faces(set));
    case NamedSet::own_fillet:
        return AskConnectedParts(OM_ask_object_tag(FirstMember(set, "FILLET_WELD")));
    }
    if (kind < NamedSet::non_associative) return parts_of_stack(set);
    const ConnectedParts stack = IsNamedSetOfPoints(kind) ? parts_of_stack(set) : ConnectedParts{};
    // This tests for sides, not bodies: a stack with entries that are all empty is still returned,
    // and the numbers are not tried.
    return stack.empty() ? parts_by_numbers(set) : stack;
}

// ---- from an object to its set ------------------------------------------------------------------------------------

static bool is_set_of_points(const std::string& name) {
    // The type of a set is a flag whose bit position is the kind: 8 has three zero bits below its
    // one and stands for kind 3. The names below are accepted whatever their type.
    if (IsNamedSetOfPoints(std::countr_zero(WELD__ask_feat_set_type(name)))) return true;
    return name == "WELD_SPOT" || name == "RESISTANCE_SPOT_FEATURE" || name == "GROOVE_FEATURE";
}

// The members that make the bodies of the weld; none for sets that have no bodies, or another name.
static std::vector<FEATURE_RECORD*> members_with_bodies(FEATURE_RECORD& set) {
    const std::string name = WELD_ask_feat_set_type_name(&set);
    if (name == "WELD_FILLET" || name == "FILLET_FEATURE") return WELD__ask_feat_tag_from_fset(set, "FILLET_WELD");
    // Has to come before the next test, because is_set_of_points accepts this name too and the
    // groove would be reported to have no bodies.
    if (name == "GROOVE_FEATURE") return WELD__ask_feat_tag_from_fset(set, "WELD_GROOVE");
    if (!WELD__ask_feat_set_type(name) || is_set_of_points(name)) return {};
    // The remainder takes a non-associative kind back to the one it corresponds to:
    // non_associative + 2 becomes 2, and smaller kinds stay as they are.
    return WeldMembersOfSet(set, WELD__ask_feat_type_of_set2(set.ask_tag()) % NamedSet::non_associative);
}

static LegacyWeldSet set_of_point_or_curve(tag_t t) {
    const FEATURE_RECORD* f = WELD__ask_feature_of_smart_object(t);
    // A point must belong to a weld feature or have a parent point, otherwise it is ignored. For a
    // curve it is enough that a feature is behind it.
    if (!f || (es0017(t) == EntityForm::point && !WELD_IsAWeldFeature(f) && !WELD__ask_parent_point(t))) return {};
    LegacyWeldSet last;
    for (const FEATURE_RECORD* set : FSET_frec_ask_groups_of_member(*f)) {
        // Every set tried overwrites the last, and the search stops at the first set of points. If
        // there is none, the object of the last set is returned with found still false, so callers
        // must look at found and not just at the object.
        last = {is_set_of_points(WELD_ask_feat_set_type_name(set)), set->ask_tag()};
        if (last.found) break;
    }
    return last;
}

LegacyWeldSet FindLegacyWeldSetOfObject(tag_t object) {
    // An occurrence without a prototype cannot be searched at all, and raising an error keeps that
    // apart from the answer that there is no set.
    const tag_t t = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    if (OCC_is_occurrence(object) && !t) ERROR_raise(Fault::wrong_argument, "The component is not loaded");
    using namespace EntityType;
    if (const int type = RM_ask_entity_type(t);
        type == point.type || type == line.type || type == arc.type || type == spline.type)
        return set_of_point_or_curve(t);

    auto* const feature = OM::find_as<FEATURE_RECORD>(t);
    const BREF* body = BREF_ask_bref_of_eidbody(t);
    if (!feature && !body) return {};
    // A given feature is looked up by itself. For a body all the features that worked on it are
    // tried, since the one in the set need not be the first of them.
    for (const FEATURE_RECORD* f : feature ? std::vector{feature} : BREF_ask_all_frecs_of_bref(*body))
        for (FEATURE_RECORD* set : FSET_frec_ask_groups_of_member(*f))
            for (const FEATURE_RECORD* member : members_with_bodies(*set)) {
                if (member == feature) return {true, t};
                // Being in the same set is not enough: the member's top body must be this very
                // body. Then the set is returned, whereas a feature gets itself back.
                if (body && WELD_modl_ask_feat_top_body(member->ask_tag()) == body->ask_tag())
                    return {true, set->ask_tag()};
            }
    return {};
}
} // namespace KYR::Weld
