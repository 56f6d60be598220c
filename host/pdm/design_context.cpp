// Worksets, subsets and their elements, as components of ordinary parts.
#include "host/pdm/design_context.h"
#include "host/om/refs.h"
#include "host/part/context.h"
#include "host/pdm/design_feature.h"
#include "host/system/error.h"
#include "host/system/lasting.h"
#include <algorithm>

using KYR::Part::PdmDesignFeature;

// Builds and searches the tree of a design: a workset holds subsets, and a subset holds panels and
// control elements, each as a component. For a control element the component names a revision,
// which in turn names the element in the same part. So the part comes first, then the revision,
// then the component, which is given its revision last. The searches go the other way, from an
// occurrence up to the subset that holds it, or from a revision to the components that show it.
// The staging directory and the switch for independent creation hold for the whole program.
OM_REGISTER(KYR::Assy::Core::ModelElement, 0, KYR::OM::abstract_class, "host", 1)
OM_REGISTER(KYR::Assy::Core::DesignFeatureRevision, 0, 0, "host", 1)
OM_REGISTER(KYR::Assy::Core::DesignOccurrenceRevision, 0, 0, "host", 1)
OM_REGISTER(KYR::Assy::Core::DesignSubordinateRevision, 0, 0, "host", 1)
OM_REGISTER(KYR::Assy::Core::DesignControlElement, 0, 0, "host", 1)
OM_REGISTER(KYR::Assy::Core::DesignOccurrenceInstance, 0, 0, "host", 1)
OM_REGISTER(KYR::Assy::Core::DesignFeatureInstance, 0, 0, "host", 1)
OM_REGISTER(KYR::Assy::Subset::SubsetInstance, 0, 0, "host", 1)

namespace {
KYR::Lasting<std::filesystem::path> staging_directory;
bool s_independent_creation = true;
} // namespace

namespace KYR::Assy::Core {
std::string ModelElement::GetStagingDirectory() { return staging_directory().string(); }
std::vector<DesignOccurrenceInstance*> ModelElement::GetAllModelElementInstances() const {
    // A component belongs to its part, so the part is what refers to the revision on top.
    std::vector<DesignOccurrenceInstance*> out;
    // The list of instances can have empty places; the cast gives null for these as well as for
    // ordinary components, so both drop out. The comparison then leaves out components that show
    // another revision.
    for (const PART_part* p : OM::referencing<PART_part>(ask_tag()))
        for (OCC_instance* i : p->instances())
            if (auto* d = dynamic_cast<DesignOccurrenceInstance*>(i); d && d->GetRevision() == this) out.push_back(d);
    return out;
}
std::vector<Attr::AttributeGroup*> ModelElement::AskGroups() const { return OM::living(m_groups); }
void ModelElement::AddGroup(Attr::AttributeGroup& g) {
    // Setting the place just past the end appends; AddDesignFeature below does the same.
    set_at(m_groups, m_groups.size(), OM::Owned<Attr::AttributeGroup>(&g));
}

std::vector<DesignControlElement*> DesignFeatureRevision::GetAllReferencingDesignControlElements() const {
    std::vector<DesignControlElement*> out;
    for (const PdmDesignFeature* f : OM::referencing<PdmDesignFeature>(ask_tag()))
        if (auto* e = f->GetDesignControlElement()) out.push_back(e);
    return out;
}

std::vector<PdmDesignFeature*> DesignControlElement::GetDesignFeatures() const { return OM::living(m_designFeatures); }
void DesignControlElement::AddDesignFeature(PdmDesignFeature& f) {
    set_at(m_designFeatures, m_designFeatures.size(), OM::Ref<PdmDesignFeature>(&f));
}
DesignOccurrenceRevision* DesignControlElement::GetReferencingDor() const {
    return first_of(OM::referencing<DesignOccurrenceRevision>(ask_tag()));
}

namespace Utilities {
bool IsIndependentDesignFeatureCreationEnabled() { return s_independent_creation; }
void SetIndependentDesignFeatureCreation(bool on) { s_independent_creation = on; }
ModelElement* GetModelElementRevision(tag_t part_occ) {
    // Null for an ordinary component such as a panel, and also for a design component whose
    // revision is not set.
    const auto* i = OM::find_as<DesignOccurrenceInstance>(OCC_ask_instance(part_occ));
    return i ? i->GetRevision().get() : nullptr;
}
} // namespace Utilities
} // namespace KYR::Assy::Core

namespace KYR::Assy::Subset {
// Adds the feature, or takes it out when add is false. Adding a known one or removing an unknown
// one changes nothing, so each feature is in the list at most once.
void SubsetInstance::AddDesignFeatureComponentPath(PdmDesignFeature& f, bool add) {
    const OM::Ref<PdmDesignFeature> path(&f);
    const bool known = std::find(m_designFeatures.begin(), m_designFeatures.end(), path) != m_designFeatures.end();
    if (add == known) return;
    if (add) return set_at(m_designFeatures, m_designFeatures.size(), path);
    // The erase works on the member directly instead of through set_at, so the change is logged
    // first, while the old list is still whole.
    log();
    std::erase(m_designFeatures, path);
}
std::vector<PdmDesignFeature*> SubsetInstance::GetDesignFeatureComponentPaths() const {
    std::vector<PdmDesignFeature*> out = OM::living(m_designFeatures);
    OM::Set shown;
    for (const OCC_instance* i : PART_ask(ask_child()).instances())
        if (i) shown.insert(i->ask_child());
    // Only the answer is filtered, not the stored list: a feature counts while its part is a
    // direct component of the subset, and would show up again if that component came back.
    std::erase_if(out, [&shown](const PdmDesignFeature* f) { return !shown.contains(f->ask_part()); }); // it has left
    return out;
}
// Gives this subset a component for the same part as the element, with its placement, name and
// kind; the part itself is shared, not copied. The element must be a direct component of the
// source subset, otherwise an error is raised.
void SubsetInstance::CopyDesignElementsFromSource(const SubsetInstance& source, const OCC_instance& element) {
    if (element.ask_part() != source.ask_child())
        ERROR_raise(Fault::wrong_argument,
                    "Component " + element.GetUserName() + " is not in subset " + source.GetUserName());
    const auto& own = PART_ask(ask_child()).instances();
    // Compared by part alone: if the subset already shows the part, even in another place, nothing
    // is added.
    if (std::any_of(own.begin(), own.end(),
                    [&](const OCC_instance* i) { return i && i->ask_child() == element.ask_child(); }))
        return;
    OCC_instance& copy = OCC_add_component_of_class(element.ask_class(), ask_child(), element.ask_child(),
                                                    element.ask_placement(), element.GetUserName(), element.ask_kind());
    // The copy was made with the class of the element, so if it is a design occurrence the element
    // is one too, and the static cast holds. Both then name the same revision.
    if (auto* d = dynamic_cast<Core::DesignOccurrenceInstance*>(&copy))
        d->SetRevision(static_cast<const Core::DesignOccurrenceInstance&>(element).GetRevision());
}
} // namespace KYR::Assy::Subset

using KYR::Assy::Subset::SubsetInstance;

SubsetInstance* GetOwningSubsetInstance(tag_t part_occ) {
    if (!OCC_is_part_occurrence(part_occ)) return nullptr;
    // Starts at the occurrence itself, so that of a subset gives its own instance. Going upwards,
    // the nearest subset wins over one further out.
    for (const auto* o = KYR::OM::find_as<KYR::PartOccurrence>(part_occ); o; o = o->ask_parent())
        if (auto* s = dynamic_cast<SubsetInstance*>(o->ask_instance())) return s;
    return nullptr;
}
SubsetInstance* KYR::OCC::GetSubsetInstanceForPart(tag_t part) {
    // Only uses below the root part are searched: a subset that is loaded but not shown there
    // gives null. Of several uses the first that lies in a subset decides.
    for (const tag_t o : OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), part))
        if (SubsetInstance* s = GetOwningSubsetInstance(o)) return s;
    return nullptr;
}

// ---- setting up a design ----------------------------------------------------------------------------------------

static tag_t open_or_create(const std::filesystem::path& file, int units, PART_kind kind) {
    const bool exists = PART_ask_part_of_file(file) || std::filesystem::exists(file);
    return exists ? PART_load(file) : PART_create(file, units, kind);
}
tag_t PDM_create_workset(const std::filesystem::path& file, int units) {
    return PART_create(file, units, PART_kind::workset);
}
tag_t PDM_add_subset(tag_t workset, const std::filesystem::path& file, const std::string& design) {
    const tag_t subset = open_or_create(file, PART_ask_units(workset), PART_kind::subset);
    // The cast relies on the class passed in the call. The empty matrix places the subset at the
    // origin of the workset.
    auto& i = static_cast<SubsetInstance&>(OCC_add_component_of_class(SubsetInstance::ThisClass(), workset, subset, {},
                                                                      PART_name_for_display(subset), OCC_subset));
    i.SetDesign(design);
    return subset;
}
tag_t PDM_add_element(tag_t subset, const std::filesystem::path& panel, const Matrix4& rigid) {
    const tag_t part = PART_load(panel);
    OCC_add_component_of_class(KYR::OCC_instance::ThisClass(), subset, part, rigid, PART_name_for_display(part),
                               OCC_panel);
    return part;
}
tag_t PDM_add_control_element(tag_t subset, const std::filesystem::path& file) {
    using namespace KYR::Assy::Core;
    const tag_t part = open_or_create(file, PART_ask_units(subset), PART_kind::design_control_element);
    // The first call for a file makes the revision and its element. A second call, perhaps for
    // another subset, finds the revision in the part and reuses it, so that both components name
    // the same one.
    auto known = KYR::OM::objects_of<DesignOccurrenceRevision>(part);
    if (known.empty()) {
        auto* revision = KYR::OM::create<DesignOccurrenceRevision>(part);
        revision->SetUserName(PART_name_for_display(part));
        revision->SetDesignControlElement(KYR::OM::create<DesignControlElement>(part));
        known.push_back(revision);
    }
    auto& i = static_cast<DesignOccurrenceInstance&>(
        OCC_add_component_of_class(DesignOccurrenceInstance::ThisClass(), subset, part, {}, PART_name_for_display(part),
                                   OCC_design_control_element));
    // Without this the component would be there, but GetModelElementRevision would find nothing
    // for it.
    i.SetRevision(known.front());
    return part;
}
void PDM_set_staging_directory(const std::filesystem::path& d) { staging_directory() = d; }
