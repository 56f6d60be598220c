// Makes, names and refreshes the design features of welds.
#include "weld/base/design/design_feature.h"
#include "host/part/in_part.h"
#include "host/pdm/managed.h"
#include "host/system/callback.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/search.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace KYR::Weld {
using Assy::Core::DesignOccurrenceInstance;
using Part::PdmDesignFeature;

// Ties welds to the design features that stand for them in a collaborative design: finds, makes,
// names and refreshes these, and takes them along when a weld is deleted. RefreshDesignFeature
// starts from the weld's objects and can make a missing design feature, while
// CpdUpdateDesignFeatureOfWeldFeature starts from a known one; both end in
// CpdUpdateDesignFeatureObjects, which renews objects and attributes. Naming comes before that
// step and must happen once only. The lookup by object answers 0 unless exactly one design feature
// refers to it.
tag_t GetDesignFeature(tag_t object) {
    const auto all = object ? OM::referencing<PdmDesignFeature>(object) : std::vector<PdmDesignFeature*>{};
    if (all.size() > 1 && MACH__checking_level >= 1) ERROR_assertion_failed("!( dfsVector.size() > 1 )");
    return all.size() == 1 ? all[0]->ask_tag() : 0;
}
// For anything but a feature, the welds are collected through the design features of its part. If
// that gives none, the result holds what WeldOf answers, so it has at least one entry.
std::vector<FEATURE_RECORD*> CpdGetWelds(tag_t object) {
    std::vector<FEATURE_RECORD*> welds;
    if (!OM::find_as<FEATURE_RECORD>(object))
        for (const PdmDesignFeature* design : CpdCheckDesignPart(CheckPartType::any, object).features)
            if (const auto* implementation = ImplementationOf(design->ask_tag()))
                welds.push_back(implementation->GetQvWeldFeature());
    return welds.empty() ? std::vector{WeldOf(object)} : welds;
}
// The feature has to come first: CpdUpdateDesignFeatureObjects hands the first object of the list
// to SetAttrGroup.
std::vector<tag_t> CpdGetWeldFeatureObjects(const FEATURE_RECORD& f) {
    std::vector<tag_t> out{f.ask_tag()};
    if (const tag_t body = FREC_ask_body_eid(f)) out.push_back(body);
    return out;
}
static void take_components(const Assy::Core::ModelElement* element, OM::Set& deleting) {
    if (!element) return;
    for (const auto* component : element->GetAllModelElementInstances()) deleting.insert(component->ask_tag());
}
// Adds to `deleting` what would be left over without the weld. In a design feature's part these
// are the components of that design feature. In a control element they are the design feature and
// its revision, and the element's components only if nothing else needs it.
void TakeDesignObjectsAlong(const FEATURE_RECORD& weld, OM::Set& deleting) {
    const PART_part& part = PART_ask(weld.ask_part());
    // A user who works in the weld's own part is about to put another weld in its place.
    const bool leaves_part = weld.ask_part() != CONTEXT_ask_users_part();
    for (const auto* feature : OM::referencing<PdmDesignFeature>(weld.ask_tag())) {
        const auto* element = feature->GetDesignControlElement();
        if (part.IsDesignFeature() && leaves_part) take_components(feature->GetDesignFeatureRevision(), deleting);
        if (!part.IsDesignControlElement() || !element) continue;
        for (const tag_t t : {feature->ask_tag(), OM_ask_object_tag(feature->GetDesignFeatureRevision())})
            deleting.insert(t);
        // Points and datums that lie there need no design features.
        const auto goes = [&](const OM::Object* o) { return o == &weld || deleting.contains(o->ask_tag()); };
        // The design feature and its revision must be in `deleting` before this test, or they
        // would count as still needing the element. Of two welds in one element, the first leaves
        // the components alone while the second stays; once the set holds the first with its
        // design feature, the second takes them.
        const bool is_last = std::ranges::all_of(element->GetDesignFeatures(), goes) &&
                             std::ranges::all_of(GetWeldsInPart(weld.ask_part(), AllWeldCategories()), goes);
        if (is_last && leaves_part) take_components(element->GetReferencingDor(), deleting);
    }
}
void CpdNotifyDesignFeatureAlertUpdated(const FEATURE_RECORD* f) {
    if (f) Automotive::Utils::NotifyDesignFeatureAlertUpdated(f->ask_tag());
}

void CpdUpdateDesignFeatureObjects(tag_t design_feature, std::span<const tag_t> objects) {
    auto* implementation = IsCollaborativeDesign() ? ImplementationOf(design_feature) : nullptr;
    const auto* revision = implementation ? implementation->GetDesignFeature()->GetDesignFeatureRevision() : nullptr;
    if (!revision) return;
    // The old list is emptied first, so that objects the weld no longer has drop out.
    implementation->RemoveAllObjects();
    implementation->AddObjects(objects);
    // The revision is checked out, where needed, before the attributes are written.
    KYMGR_checkout_on_modify_if_needed(revision->ask_tag());
    implementation->SetDesignFeatureAttributes();
    if (!objects.empty()) implementation->SetAttrGroup(objects[0]);
    implementation->SetWeldObjectIdWithDFName();
}

// ---- making -------------------------------------------------------------------------------------------------------

static void CpdNameDesignFeature(PdmDesignFeature& f, tag_t part_occ, const DesignMetaData& kind) {
    // A prefix "AB" and the name "001" give "AB_001"; without a name it is "AB_". A second call
    // would add the prefix again, so callers must name a design feature only when it is new to
    // them.
    if (!kind.prefix.empty())
        Attr::SetUserAttribute(f.ask_tag(), design_feature_name,
                               kind.prefix + '_' + Attr::GetText(f.ask_tag(), design_feature_name).value_or(""));
    // Those who listen are told after the name is set and so can read the final one. Without a
    // component there is nothing to tell them.
    if (const tag_t told[] = {f.ask_tag(), part_occ}; part_occ)
        CALLBACK_call_list(OCC_design_feature_created_reason, {told});
    if (auto* implementation = ImplementationOf(f.ask_tag());
        implementation && WantsAttributeGroups(kind.characteristics))
        implementation->CreateAttrGroup();
}

// `place`: a subset, or a control element and its component.
template <class... Place> static PdmDesignFeature::Created create(const DesignMetaData& kind, Place&... place) {
    constexpr int design_feature_template = 4;
    // The class is looked up by the name in the kind's data, and an unknown name is raised before
    // anything is made.
    const OM::Class* implementation = OM::Class::of_name(kind.implementation);
    if (!implementation)
        ERROR_raise(Fault::unknown_class, "There is no design feature for a weld of the kind " + kind.prefix);
    const bool metric = PART_ask_units(CONTEXT_ask_root_part()) == 0; // a subset may have other units than its workset
    const auto form =
        Gateway::FileNewManager::FindDefaultTemplate(design_feature_template, kind.specialization, metric);
    // This builder goes at once: a deletion by the next update would look at every feature of the design.
    const std::unique_ptr<Assy::ProductContentBuilder, void (*)(OM::Object*)> content(
        Assy::ProductContentBuilderFactory::Create(), [](OM::Object* o) { OM::destroy(o); });
    return PdmDesignFeature::CreatePdmDesignFeature(*content, form, {}, *implementation, place...);
}

// The design feature comes back without its prefix and attribute group.
// CpdUpdateDesignFeatureOfWeldFeature adds them when the weld exists.
NewDesignFeature CpdCreateDesignFeatureInSubset(tag_t subset, const DesignMetaData& kind) {
    if (!IsCollaborativeDesign()) return {};
    const auto [feature, part] = create(kind, subset);
    // The layer is set on each use of the new part; 0 or less leaves the uses where they are.
    if (auto* implementation = ImplementationOf(feature->ask_tag()))
        if (const int layer = implementation->GetWeldLayer(); layer > 0)
            for (const tag_t use : OCC_ask_part_occs_of_occ_part(part)) OCC_set_layer_on_part_occurrence(use, layer);
    return {feature->ask_tag(), part};
}
void CpdUpdateDesignFeatureOfWeldFeature(FEATURE_RECORD& weld, tag_t design_feature) {
    auto* implementation = IsCollaborativeDesign() ? ImplementationOf(design_feature) : nullptr;
    if (!implementation) return;
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(&weld);
    const tag_t part_occ = GetPartOccOfWeldFeature(design_feature);
    // A design feature that tracks no objects has not been given a weld yet, and only then is it
    // named. The question must come before the update below, which fills the list.
    if (parms && part_occ && implementation->GetTrackedObjects().empty())
        if (const DesignMetaData kind = parms->Get9KWFeatureSpecificMetaData(); !kind.prefix.empty())
            CpdNameDesignFeature(*implementation->GetDesignFeature(), part_occ, kind);
    CpdUpdateDesignFeatureObjects(design_feature, CpdGetWeldFeatureObjects(weld));
}

// ---- refreshing ---------------------------------------------------------------------------------------------------

static PdmDesignFeature* create_in_control_element(const DesignMetaData& kind, tag_t part_occ) {
    // A missing component is raised as an error, while one that is no control element merely gives
    // null. RefreshDesignFeature catches the error, so its callers get 0 in both cases.
    if (!part_occ) ERROR_raise(Fault::not_a_subset);
    auto* instance = OM::find_as<DesignOccurrenceInstance>(OCC_ask_instance(part_occ));
    if (!instance || instance->ask_kind() != OCC_design_control_element) return nullptr;
    const auto* revision = dynamic_cast<Assy::Core::DesignOccurrenceRevision*>(instance->GetRevision().get());
    Assy::Core::DesignControlElement* element = revision ? revision->GetDesignControlElement().get() : nullptr;
    return element ? create(kind, *element, *instance).feature : nullptr;
}
// Components of any other kind give null, so a weld inside a control element is not matched with a
// neighbour's design feature.
static PdmDesignFeature* design_feature_of_component(tag_t part_occ) {
    if (!part_occ || OCC_ask_occurrence_kind(part_occ) != OCC_design_feature) return nullptr;
    return first_of(CpdCheckDesignPart(CheckPartType::design_feature, part_occ).features);
}
// An update may build a weld while the user works in another part: the weld's own part decides.
static tag_t first_design_feature(tag_t object, const DesignMetaData& kind, WhenNone when_none) {
    if (when_none == WhenNone::leave) return 0;
    const tag_t part_occ = UseOf(object);
    // Either a new design feature is made in the control element, or the one that the weld's own
    // component stands for is taken over. Both are named below, as no object led to them before.
    PdmDesignFeature* f = when_none == WhenNone::create ? create_in_control_element(kind, part_occ)
                                                        : design_feature_of_component(part_occ);
    if (f) CpdNameDesignFeature(*f, part_occ, kind);
    return OM_ask_object_tag(f);
}

tag_t RefreshDesignFeature(std::span<const tag_t> objects, const DesignMetaData& kind, WhenNone when_none) {
    static std::set<std::string> running; // those who hear of the attributes may start an update
    // The insertion comes last in the condition, so that the other early returns leave no entry
    // behind. It fails while a refresh for the same class is running, and the nested call then
    // answers 0.
    if (objects.empty() || !IsCollaborativeDesign() || !running.insert(kind.implementation).second) return 0;
    tag_t found = 0;
    try {
        // An existing design feature of any of the objects is preferred; only if none has one does
        // the first object decide where to make or find it.
        for (const tag_t t : objects)
            if (!found) found = GetDesignFeature(t);
        if (!found) found = first_design_feature(objects[0], kind, when_none);
        CpdUpdateDesignFeatureObjects(found, objects);
        if (auto* f = OM::find_as<PdmDesignFeature>(found)) FollowPanels(*f);
    } catch (...) { ERROR_acknowledge(); }
    // Errors end in the catch above, so this line is reached after a failure too. If the entry
    // stayed, every later refresh for this class would return 0. `found` keeps what it had before
    // the failure.
    running.erase(kind.implementation);
    return found;
}
void ShowWeldState(tag_t design_feature, FEATURE_RECORD& weld, int icon) {
    auto* implementation = ImplementationOf(design_feature);
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(&weld);
    if (!implementation || !parms) return;
    // Being the parent of a transform outranks missing parts, and the caller's icon is shown only
    // if neither holds.
    implementation->SetIconIdentifier(parms->IsParentOfTransform()  ? implementation->parent_of_transform
                                      : AskMissingPartsAlert(&weld) ? implementation->missing_parts
                                                                    : icon);
}
} // namespace KYR::Weld
