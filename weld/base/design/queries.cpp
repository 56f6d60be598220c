// Finds the subsets, design parts and components of objects.
#include "weld/base/design/queries.h"
#include "host/feature/links.h"
#include "host/part/entity_type.h"
#include "weld/base/design/faults.h"
#include "weld/base/design/implementation.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/traits.h"
#include <algorithm>
#include <set>

namespace KYR::Weld {
using Assy::Subset::SubsetInstance;

// ---- design parts -------------------------------------------------------------------------------------------------

DesignPart CpdCheckDesignPart(CheckPartType type, tag_t t) {
    // Where the lookup gives null, both casts below give null too, and the answer is an empty
    // DesignPart with holds_welds false.
    OM::Object* object = OM::find(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
    DesignPart out;
    if (type == CheckPartType::any || type == CheckPartType::design_feature) {
        // A feature part answers with the one feature it carries. An object that is not such a
        // part is tried as the feature itself, so callers may pass either.
        const auto* part = dynamic_cast<Part::DesignFeaturePart*>(object);
        if (auto* f = part ? part->GetPdmDesignFeature() : dynamic_cast<Part::PdmDesignFeature*>(object))
            out.features.push_back(f);
    }
    // Unlike a feature part, a control element can bring many features: those of every
    // DesignControlElement in the part are gathered.
    if (const auto* part = dynamic_cast<PART_part*>(object);
        part && part->IsDesignControlElement() &&
        (type == CheckPartType::any || type == CheckPartType::control_element)) {
        for (auto* e : OM::objects_of<Assy::Core::DesignControlElement>(part->ask_tag()))
            for (auto* f : e->GetDesignFeatures()) out.features.push_back(f);
        // A control element without features counts as holding welds. With two features of which
        // neither has an implementation, this gives false and so does the test below.
        out.holds_welds = out.features.empty();
    }
    // Uses |= because any_of over an empty list is false and would wipe out the answer just given
    // for an empty control element.
    out.holds_welds |= std::ranges::any_of(out.features, [](auto* f) { return ImplementationOf(f->ask_tag()); });
    return out;
}
bool CpdIsWeldDesignElementOrFeaturePart(tag_t t) { return CpdCheckDesignPart(CheckPartType::any, t).holds_welds; }
bool IsEntityFromDesignFeatureOrDesignControlElementPart(CheckPartType type, tag_t entity) {
    return CpdCheckDesignPart(type, CpdGetPartOccurrenceOfEntity(entity)).holds_welds; // also in a subset alone
}

// ---- subsets ------------------------------------------------------------------------------------------------------

SubsetInstance* CpdGetSubsetInstance(tag_t t) {
    if (OCC_is_part_occurrence(t)) return GetOwningSubsetInstance(t);
    return OM::find_as<PART_part>(t) ? OCC::GetSubsetInstanceForPart(t) : OM::find_as<SubsetInstance>(t);
}

static std::vector<tag_t> components_of(tag_t t) {
    // Where the prototype is a part, all its uses under the displayed root count, even if t itself
    // names only one of them.
    const tag_t object = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
    if (OM::find_as<PART_part>(object)) return OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), object);
    std::vector<tag_t> out;
    if (const auto* section = OM::find_as<SC_section>(object)) {
        for (const tag_t e : section->AskKyEids()) out.push_back(CpdGetPartOccurrenceOfEntity(e));
    } else {
        const auto* collector = OM::find_as<SC_collector>(object);
        // What is neither section nor collector is treated as a list of one. It holds t and not
        // the prototype, so that an occurrence keeps its component for the calls below.
        for (const tag_t e : collector ? collector->AskKyEids() : tag_list{t}) {
            const tag_t body = CpdGetSourceBody(e);
            out.push_back(CpdGetPartOccurrenceOfEntity(body ? body : e)); // such as a port
        }
    }
    return out;
}
std::vector<tag_t> CpdGetOwningSubsetParts(tag_t t) {
    // The set lets a subset count once: three components in two subsets give two parts. Components
    // outside any subset add nothing.
    OM::Set out;
    for (const tag_t component : components_of(t))
        if (const SubsetInstance* subset = GetOwningSubsetInstance(component)) out.insert(subset->ask_child());
    return {out.begin(), out.end()};
}

static tag_list components_showing(tag_t entity) {
    // An occurrence is shown by its own component alone, a prototype by each use of its part.
    // Without a displayed root or an owning part the list is empty.
    if (OCC_is_occurrence(entity)) return {OCC_ask_part_occurrence(entity)};
    const tag_t root = CONTEXT_ask_root_part(), part = PART_ask_part_of_object(entity);
    return root && part ? OCC_ask_part_occs_in_part(root, part) : tag_list{};
}
int CpdGetSubsetPartsOfEntity(tag_t entity, tag_list& parts, std::vector<SubsetInstance*>& instances) {
    // Both lists grow together, so parts[i] belongs to instances[i] as long as the caller passes
    // them in step. Parts left by earlier calls count as known and are not added again.
    for (const tag_t component : components_showing(entity))
        if (SubsetInstance* subset = GetOwningSubsetInstance(component);
            subset && !std::ranges::count(parts, subset->ask_child())) {
            parts.push_back(subset->ask_child());
            instances.push_back(subset);
        }
    // Tests the whole list: an entity that adds nothing still gives 0 when an earlier call has
    // left a part there.
    return parts.empty() ? int{Fault::no_subset_for_weld} : 0;
}
bool IsEntityFromSubsetOwnedPart(tag_t entity) {
    // The first two tests answer without a look at the assembly. An entity of 0 gives true, so
    // true does not prove that there is an entity.
    return !entity || !CpdIsEnableStandaloneDfInWeld() ||
           std::ranges::any_of(components_showing(entity), GetOwningSubsetInstance);
}
bool CpdIsSameCD(tag_t a, tag_t b) {
    std::set<std::string> designs;
    // One object outside all subsets settles the answer, whatever the other one lies in.
    for (const tag_t object : {a, b}) {
        const tag_list subsets = CpdGetOwningSubsetParts(object);
        if (subsets.empty()) return false;
        for (const tag_t part : subsets)
            if (const SubsetInstance* subset = CpdGetSubsetInstance(part)) designs.insert(subset->GetDesign());
    }
    // With a in design D1 and b in subsets of D1 and D2, the set holds two names and the answer is
    // false. Subsets that name no design leave a single empty string, which is not a match either.
    return designs.size() == 1 && !designs.contains("");
}

// ---- occurrences --------------------------------------------------------------------------------------------------

tag_t CpdGetPartOccurrenceOfEntity(tag_t t) {
    if (OCC_is_occurrence(t)) return OCC_ask_part_occurrence(t);
    return GetPartOccOfWeldFeature(t);
}
tag_t GetPartOccOfWeldFeature(tag_t t) {
    const tag_t root = CONTEXT_ask_root_part(), part = PART_ask_part_of_object(t);
    return first_of(root && part ? OCC_ask_part_occs_in_part(root, part) : std::vector<tag_t>{});
}
tag_t CpdGetSourceBody(tag_t entity) {
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(entity);
    // Only a solid entity has a body to ask for. For others the answer is 0, and components_of
    // then goes on with the entity itself.
    const tag_t body = RM_ask_entity_type(prototype) == EntityType::body.type ? ES_solid_ask_body(prototype) : 0;
    if (!body) return 0;
    const tag_t component = OCC_ask_part_occurrence(entity);
    const FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(body);
    // A body made by linking a face stands for the plate which that face belongs to, so the search
    // goes on from the source. Links to anything else keep their own body.
    if (const tag_t source = maker ? VEXIL_ask_link_source(*maker) : 0;
        RM_ask_entity_type_and_subtype(source) == EntityType::face) {
        const tag_t xform = VEXIL_ask_link_xform(*maker), plate = ES_solid_ask_body(source);
        // The transform leads from the component of the linked copy to that of the plate. Without
        // one there is no such way, and the plate is asked directly for an occurrence.
        return xform ? XFORM_assy_context_ask_occ(xform, component, plate) : DIEDES_UTILS_OCC_ask_occ_of_tag(plate);
    }
    return component ? OCC_establish_occurrence(component, body) : DIEDES_UTILS_OCC_ask_occ_of_tag(body);
}
void CpdGetCollectorPartOccurrences(const SC_collector& collector, tag_list& components) {
    // Prototypes are passed over, as they name no component. The list keeps the order in which
    // components are first met.
    for (const tag_t t : collector.AskKyEids())
        if (OCC_is_occurrence(t) && !std::ranges::count(components, OCC_ask_part_occurrence(t)))
            components.push_back(OCC_ask_part_occurrence(t));
}
tag_t CpdGetPartOccFromXform(tag_t xform, tag_t context_occ) {
    const tag_t found = XFORM_assy_context_ask_part_occ(xform, context_occ);
    // What the transform itself finds comes first; the way through the linked object is tried only
    // in a collaborative design.
    if (found || !IsCollaborativeDesign()) return found;
    const auto* link = OM::find_as<Assy::Core::PdmInterPartLinkContext>(XFORM_ask_assy_context_of_xform(xform));
    // Takes the first use of the linked object's part under the displayed root; context_occ has no
    // influence here.
    return link ? GetPartOccOfWeldFeature(link->GetLinkedObject().tag) : 0;
}

// ---- features -----------------------------------------------------------------------------------------------------

tag_t CpdGetFeatureForProto(tag_t t) {
    // Returns t unchanged outside a collaborative design, for 0, and where no weld is found for
    // it.
    const FEATURE_RECORD* f = t && IsCollaborativeDesign() ? WeldOf(t) : nullptr;
    return f ? f->ask_tag() : t;
}
DesignWeldKind CpdGetDesignFeatureWeldKind(tag_t design_feature) {
    auto* implementation = ImplementationOf(design_feature);
    // Without an implementation the name is empty, matches none of the classes below and ends as
    // `other`, just as an unknown class does.
    const std::string name = implementation ? implementation->GetPelmarClassName() : "";
    return name == "Zrk0ArcFilletWeld"     ? DesignWeldKind::fillet
           : name == "Zrk0AdhesiveFill"    ? DesignWeldKind::fill
           : name == "Zrk0ArcGrooveWeld"   ? DesignWeldKind::groove
           : name == "Zrk0ArcPlugSlotWeld" ? DesignWeldKind::plug_slot
                                           : DesignWeldKind::other;
}
bool IsSupportPromotedBody(const FEATURE_RECORD* f) {
    constexpr int first_release = 184700;
    // The null test must stay first, since the other terms use f. Version 184699 is refused,
    // 184700 is accepted.
    return f && Is(WELD__ask_feat_type_of_set2(f->ask_tag()), Trait::promotes) &&
           PMAN_ask_logical("Weld_JointPromotedBodySource") && f->AskAlgorithmVersion() >= first_release;
}
} // namespace KYR::Weld
