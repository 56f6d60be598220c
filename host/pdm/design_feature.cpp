// Makes design features, keeps what they track, and lets them hand over their files when a part is saved.
#include "host/pdm/design_feature.h"
#include "host/kernel/exchange.h"
#include "host/om/changes.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "host/part/loading.h"
#include "host/pdm/contents.h"
#include "host/system/callback.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include "host/system/lasting.h"
#include "host/ui/part_navigator.h"
#include <algorithm>
#include <fmt/format.h>
#include <set>

using namespace KYR;
using namespace KYR::Part;

namespace KYR::Part {
// Gives a new design feature its number, implementation and revision, and puts it either into a
// part of its own, which becomes a component of a subset, or into a control element. After that
// two callbacks drive the code. PART_LOADED tells waiting implementations which tracked objects
// have turned up, then deletes design features that lost their objects and repairs links.
// PART_SAVE reads the files that an implementation offers into StoredFile objects, unless the
// bodies still look as they did. A LastNumber in each subset remembers what was given, apart from
// the design feature that got it.
class LastNumber : public OM::Object { // that a subset has given to a design feature
    OM_BEGIN(LastNumber, Object)
    OM_ATTRIBUTE(1, int, Number, m_number)
    OM_PUBLIC
};
} // namespace KYR::Part

OM_REGISTER(KYR::Assy::ProductContentBuilder, 0, KYR::OM::builder, "host", 1)
OM_REGISTER(KYR::Part::PdmDesignFeatureImplementation, 0, 0, "host", 1)
OM_REGISTER(KYR::Part::StoredFile, 0, 0, "host", 1)
OM_REGISTER(KYR::Part::PdmDesignFeature, 0, 0, "host", 1)
OM_REGISTER(KYR::Part::DesignFeaturePart, 0, 0, "host", 1)
OM_REGISTER(KYR::Part::LastNumber, 0, 0, "host", 1)

const int OCC_design_feature_created_reason = CALLBACK_add_reason("OCC_design_feature_created");
const int OCC_design_feature_state_changed_reason = CALLBACK_add_reason("OCC_design_feature_state_changed");
const int OCC_design_feature_disconnected_reason = CALLBACK_add_reason("OCC_design_feature_disconnected");

Gateway::Template Gateway::FileNewManager::FindDefaultTemplate(int /*kind*/, const std::string& specialization,
                                                               bool metric) {
    // Nothing is looked up: the specialization goes through as it came, the kind is ignored, and
    // the units are 0 for metric and 1 otherwise.
    return {specialization, metric ? 0 : 1};
}
Assy::ProductContentBuilder* Assy::ProductContentBuilderFactory::Create() {
    return OM::create<ProductContentBuilder>();
}

// A new design feature carries its id under both titles. has_lost_its_objects relies on the name
// being changed later while the id stays.
constexpr char id_title[] = "Zrk0DesignFeature:zrk0design_feature_id", name_title[] = "Zrk0DesignFeature:object_name";

// ---- tracked objects --------------------------------------------------------------------------------------------

PdmDesignFeature* PdmDesignFeatureImplementation::GetDesignFeature() const {
    return dynamic_cast<PdmDesignFeature*>(ask_owner());
}
std::vector<tag_t> PdmDesignFeatureImplementation::GetTrackedObjects() const {
    std::vector<tag_t> out;
    // A reference that is neither filled nor a stub is passed over, so the result may be shorter
    // than m_objects and its indices need not match.
    for (const auto& o : m_objects)
        if (o || OM::is_stub(o.tag)) out.push_back(o.tag);
    return out;
}
void PdmDesignFeatureImplementation::RemoveAllObjects() { set(m_objects, std::vector<OM::Ref<OM::Object>>{}); }
void PdmDesignFeatureImplementation::AddObjects(std::span<const tag_t> objects) {
    // Each tag goes to the end with no check for duplicates. To replace the list, call
    // RemoveAllObjects first.
    for (const tag_t t : objects) set_at(m_objects, m_objects.size(), OM::Ref<OM::Object>::of(t));
}

// An implementation waits until all it tracks is there; each part that is loaded may bring some of it.
static Lasting<OM::Set> waiting;
void PdmDesignFeatureImplementation::on_loaded() { waiting().insert(ask_tag()); }

static void tell_of_resolved_objects(tag_t loaded_part) {
    const UNDO_pause_scope loading_is_no_change;
    // A copy, since the loop erases from the set while it runs.
    const std::vector<tag_t> all(waiting().begin(), waiting().end());
    for (const tag_t t : all) {
        auto* i = OM::find_as<PdmDesignFeatureImplementation>(t);
        const std::vector<tag_t> objects = i ? i->GetTrackedObjects() : std::vector<tag_t>{};
        // An implementation leaves the set once none of its objects is a stub. One that no longer
        // exists has an empty list here, so it leaves too, and the loop below never touches the
        // null pointer.
        if (std::none_of(objects.begin(), objects.end(), OM::is_stub)) waiting().erase(t);
        // Two cases count: the object lies in the part just loaded, or the implementation does and
        // its object was there before. If a weld in part A tracks a face in part B, loading B last
        // reports the face by the first test, loading A last by the second.
        for (const tag_t o : objects)
            if (const OM::Object* there = OM::find(o);
                there && (there->ask_part() == loaded_part || i->ask_part() == loaded_part))
                i->OnReferenceResolved(o);
    }
}

// A design feature waits for its first objects under its mere number, and gets its name with them.
static bool has_lost_its_objects(const PdmDesignFeature& f) {
    const auto name = Attr::GetUserAttribute(f.ask_tag(), name_title),
               id = Attr::GetUserAttribute(f.ask_tag(), id_title);
    // While name and id are both 000012, say, an empty list means that the objects are still to
    // come. Only a name that differs shows that there were some.
    return f.GetImplementation() && f.GetImplementation()->GetTrackedObjects().empty() && name && id &&
           name->value != id->value;
}

// A weld may have been deleted or led to other panels while one subset alone was open: the others still hold its design
// feature. The ends of a link are known only when the whole workset is there.
static void repair_links(tag_t loaded_part) {
    // A subset that is loaded as a component is left out here, for its links can be judged only
    // with the workset.
    const bool is_workset = PART_ask(loaded_part).IsWorkset(),
               is_subset_alone = PART_ask(loaded_part).IsSubset() && !PART_is_loading_components();
    if (!is_workset && !is_subset_alone) return;
    const Context::CoreContextStateSaver before;
    CONTEXT_set_root_part_quiet(loaded_part);
    for (PdmDesignFeature* f : PDM_ask_design_features(loaded_part)) {
        const UNDO_pause_scope loading_is_no_change;
        // Lost design features go in both cases, but links are fixed up for a workset only, and
        // not for a design feature that is about to go.
        if (has_lost_its_objects(*f))
            f->LogForDeletion();
        else if (auto* i = is_workset ? f->GetImplementation() : nullptr)
            i->FixUpDesignFeaturePdmInterpartLink();
    }
    UPDATE_do_delete_no_update(); // but this is: the subset itself is to lose it with the next save
}

// ---- making -----------------------------------------------------------------------------------------------------

PdmDesignFeature& PdmDesignFeature::create(tag_t part, const OM::Class& implementation, const std::string& id) {
    // Checked before anything is made, because the static_cast below relies on it.
    if (!implementation.is_a(PdmDesignFeatureImplementation::ThisClass()))
        ERROR_raise(Fault::wrong_argument, "Class " + implementation.name + " cannot implement a design feature");
    auto* f = OM::create<PdmDesignFeature>(part);
    f->set(f->m_implementation, static_cast<PdmDesignFeatureImplementation*>(OM::create(implementation, part)));
    f->set(f->m_revision, OM::create<Assy::Core::DesignFeatureRevision>(part));
    for (const char* title : {name_title, id_title}) Attr::SetUserAttribute(f->ask_tag(), title, id);
    return *f;
}
// Pads to six digits: 12 becomes 000012, while 1234567 keeps its seven.
static std::string id_of(std::size_t n) { return fmt::format("{:06}", n); }

// Names are made of the numbers, so those run through all subsets and control elements that are open, and none is given
// twice: each subset knows the last one that it gave.
static std::size_t next_number() {
    static auto& changes = *new OM::Changes;
    static auto& numbers = *new std::map<tag_t, std::size_t>;
    static auto& given = *new std::multiset<std::size_t>;
    // Only what changed since the last call is looked at. The old number of each object is dropped
    // before the present one is entered, so a deleted object falls out of both containers.
    for (const tag_t t : changes.take()) {
        // Several objects can hold one number, as a design feature and the LastNumber of its
        // subset do. So a single entry is erased by its iterator; erasing by value would remove
        // them all.
        if (const auto old = numbers.extract(t)) given.erase(given.find(old.mapped()));
        if (const auto* last = OM::find_as<LastNumber>(t)) given.insert(numbers[t] = last->GetNumber());
        if (!OM::find_as<PdmDesignFeature>(t)) continue;
        if (const auto id = Attr::GetText(t, id_title))
            given.insert(numbers[t] = std::strtoul(id->c_str(), nullptr, 10));
    }
    // With design features 000003 and 000007 open and a subset that gave 9 last, the next number
    // is 10.
    return given.empty() ? 1 : *given.rbegin() + 1;
}
static void keep_number(tag_t subset, std::size_t given) {
    // A subset has one such object, made with its first number and overwritten from then on.
    LastNumber* last = first_of(OM::objects_of<LastNumber>(subset));
    (last ? last : OM::create<LastNumber>(subset))->SetNumber(static_cast<int>(given));
}

PdmDesignFeature::Created PdmDesignFeature::CreatePdmDesignFeature(Assy::ProductContentBuilder&,
                                                                   const Gateway::Template& t,
                                                                   const std::array<std::string, 4>&,
                                                                   const OM::Class& implementation, tag_t subset_tag) {
    const PART_part& subset = PART_ask(subset_tag);
    if (!subset.IsSubset()) ERROR_raise(Fault::not_a_subset);
    const auto file_of = [&](const std::string& id) {
        return subset.ask_file().parent_path() / (PART_file_name_for(t.specialization) + "_" + id + ".prt");
    };
    // The number is free among what is open, but a file of that name may still lie in the folder.
    // If 4 comes next and the files for 000004 and 000005 exist, n ends at 6, and that is the
    // number to keep.
    std::size_t n = next_number();
    while (PART_ask_part_of_file(file_of(id_of(n))) || std::filesystem::exists(file_of(id_of(n)))) ++n;
    keep_number(subset_tag, n);

    const tag_t part =
        PART_create(file_of(id_of(n)), t.units, PART_kind::design_feature, DesignFeaturePart::ThisClass());
    PdmDesignFeature& f = create(part, implementation, id_of(n));
    auto& i = static_cast<Assy::Core::DesignFeatureInstance&>(
        OCC_add_component_of_class(Assy::Core::DesignFeatureInstance::ThisClass(), subset_tag, part, {},
                                   file_of(id_of(n)).stem().string(), OCC_design_feature));
    // LogForDeletion starts from the revision to find the components it has to delete, so the
    // component must be tied to it.
    i.SetRevision(f.GetDesignFeatureRevision());
    if (const auto* shown = OCC::GetSubsetInstanceForPart(subset_tag)) { // it is made for what its subset is aimed at
        f.m_revision->SetEffectivityFormula(shown->GetTargetEffectivity());
        f.m_revision->SetEffectivityDisplayString(shown->GetTargetEffectivityDisplayString());
        f.m_revision->SetPartitionSet(shown->GetTargetPartitionSet());
    }
    return {&f, part};
}
PdmDesignFeature::Created PdmDesignFeature::CreatePdmDesignFeature(Assy::ProductContentBuilder&,
                                                                   const Gateway::Template&,
                                                                   const std::array<std::string, 4>&,
                                                                   const OM::Class& implementation,
                                                                   Assy::Core::DesignControlElement& element,
                                                                   Assy::Core::DesignOccurrenceInstance& component) {
    const std::size_t n = next_number();
    // Kept in the part that holds the component, while the design feature itself goes into the
    // part of the control element.
    keep_number(component.ask_part(), n);
    PdmDesignFeature& f = create(element.ask_part(), implementation, id_of(n));
    f.set(f.m_controlElement, &element);
    element.AddDesignFeature(f);
    return {&f, 0};
}

std::vector<tag_t> PdmDesignFeature::GetDisplayableObjects() const {
    PdmDesignFeatureImplementation* i = GetImplementation();
    return i ? i->GetDisplayableObjects() : std::vector<tag_t>{};
}
void PdmDesignFeature::LogForDeletion() {
    // Comes first, while nothing has been logged yet and the tracked objects can still be asked
    // for.
    if (m_implementation) m_implementation->OnInvokeDelete();
    if (!m_controlElement) {
        // Only the components are logged; the design feature, its revision and its objects stay in
        // their own part.
        for (const auto* component : m_revision->GetAllModelElementInstances())
            UPDATE_log_object_to_delete(component->ask_tag());
        return;
    }
    if (m_implementation)
        for (const tag_t t : m_implementation->GetTrackedObjects()) UPDATE_log_object_to_delete(t);
    for (const tag_t t : {ask_tag(), m_revision.tag}) UPDATE_log_object_to_delete(t);
}
PdmDesignFeature* DesignFeaturePart::GetPdmDesignFeature() const {
    return first_of(OM::objects_of<PdmDesignFeature>(ask_tag()));
}

void KYR::Automotive::Utils::NotifyDesignFeatureAlertUpdated(tag_t feature) {
    const auto* part = OM::find_as<PART_part>(PART_ask_part_of_object(feature));
    if (!part || !(part->IsDesignFeature() || part->IsDesignControlElement())) return;
    for (const auto* o : OM::referencing<Part::PdmDesignFeature>(feature)) PN_notify_object_updated(o->ask_tag());
}

// ---- saving -----------------------------------------------------------------------------------------------------

void PdmDesignFeature::store_files(const std::map<std::string, std::string>& paths) {
    // Walks a copy, so that destroying the files cannot disturb the loop; the member is emptied
    // afterwards.
    for (StoredFile* old : std::vector(m_files)) OM::destroy(old);
    set(m_files, std::vector<OM::Owned<StoredFile>>{});
    for (const auto& [key, path] : paths) {
        // The old files are gone by now, so a key with an empty path ends up with no file at all.
        if (path.empty()) continue;
        const std::string content = ReadFile(path);
        auto* file = OM::create<StoredFile>(ask_part());
        file->SetKey(key);
        file->SetContent({content.begin(), content.end()});
        set_at(m_files, m_files.size(), OM::Owned<StoredFile>(file));
    }
}

// Of the bodies of the part itself, with which points may lie that no file shows; empty where there is anything else.
static std::string looks_of(const std::vector<tag_t>& shown) {
    std::string looks;
    for (const tag_t t : shown) {
        const ES_type type = RM_ask_entity_type_and_subtype(t);
        if (type == EntityType::point) continue;
        const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(t);
        // One such object makes the whole answer empty, even after bodies that were counted, and
        // the caller then stores the files anew.
        if (OCC_is_occurrence(t) || type != EntityType::body || !BV_ENTITY_is(body)) return {};
        // Checksums 12 and 3 give "12 3 ", and the space keeps them apart from 1 and 23.
        looks += std::to_string(BV_BODY_ask_checksum(body)) + ' ';
    }
    return looks;
}
static void take_over_files(tag_t part) {
    for (auto* f : OM::objects_of<PdmDesignFeature>(part)) {
        PdmDesignFeatureImplementation* i = f->GetImplementation();
        if (!i) continue;
        const std::string looks = looks_of(i->GetDisplayableObjects());
        // Skipped only if the look is known, unchanged and has files in store. A design feature
        // that shows nothing but points has an empty look and is stored with each save.
        if (!looks.empty() && looks == f->GetPictured() && !f->ask_files().empty()) continue; // the files tell the same
        // Set up before PrepareForSave, so that PostSave runs even if preparing or storing throws.
        // What PostSave throws is caught, since an exception that leaves a destructor ends the
        // program.
        struct Finish {
            PdmDesignFeatureImplementation& i;
            ~Finish() {
                try {
                    i.PostSave();
                } catch (...) { ERROR_acknowledge(); }
            }
        } finish{*i};
        i->PrepareForSave(*f);
        f->store_files(i->GetJTFiles());
        // Comes last: after a throw the old value stays, and a look that was never stored is not
        // recorded.
        f->SetPictured(looks);
    }
}

// The value means nothing; initialising it is what registers both callbacks.
static const bool s_follows_parts = [] {
    // By name, since the numbers may not be there yet while the library is loaded.
    CALLBACK_add_function(CALLBACK_add_reason("PART_SAVE"),
                          [](int, const CALLBACK_data_t& d) { take_over_files(d.tags.front()); });
    CALLBACK_add_function(CALLBACK_add_reason("PART_LOADED"), [](int, const CALLBACK_data_t& d) {
        // Comes before the repair, so that implementations have heard of their objects when their
        // links are fixed up.
        tell_of_resolved_objects(d.tags.front());
        repair_links(d.tags.front());
    });
    return true;
}();
