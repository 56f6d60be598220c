// The second stage of the joint builder: each group of items becomes a feature, with the characteristics of its edges.
#include "host/ui/messages.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/joint/builder.h"
#include "weld/kinds/joint/characteristics.h"
#include "weld/kinds/joint/faults.h"

namespace KYR::WeldJA {
using namespace Joints;
using Weld::JointSplit;

// ---- characteristics ------------------------------------------------------------------------------------------------

static std::string category_of(FEATURE_RECORD* edited) { return edited ? edited->GetParms()->ask_name_prefix() : ""; }

void JointBuilder::AddCharacteristicsInheritaceInformation() {
    DeleteCharacteristicsInheritaceInformation();
    auto* record =
        m_weldingCharacteristics->CreateInheritanceObject(0, category_of(IsEditing() ? get_frec() : nullptr));
    set(m_characteristicsInheritanceObject, OM::Owned<Weld::CharacteristicsInherit>(record));
    m_weldingCharacteristics->SetOwningFeatureInheritance(record->Clone(*m_weldingCharacteristics));
}
void JointBuilder::DeleteCharacteristicsInheritaceInformation() {
    OM::destroy(m_characteristicsInheritanceObject);
    m_weldingCharacteristics->DeleteCharacteristicsInheritSubobject();
}

// What the item has and its edges don't is the joint's own, and is filed under the category.
void JointBuilder::SetWeldingCharacteristicsCategory(const Item& item, tag_t curve, const std::string& category) const {
    Characteristics own, of_edges;
    own->CopyAttributesFromObject(item.GetJointCurve());
    of_edges->CopyChangedSettings(*own);
    own.Inherit(m_characteristicsInheritanceObject);
    of_edges.Inherit(m_characteristicsInheritanceObject);
    of_edges->RemoveAllAttributes({curve});
    of_edges.ReadOnly(EdgesOfJoint(item.AskPicks()));
    own->SetCategoryAndInherit(*of_edges, category);
    own->ApplyAttributes({curve});
}

// Something that the user has changed is on the edges too, with another value.
static bool overrides(const CharacteristicsBuilder& changed, const CharacteristicsBuilder& of_edges) {
    int inherited = 0;
    return of_edges.IsAttrChanged(changed, inherited);
}
void JointBuilder::CheckForCharacteristicsOnEdges() {
    if (!m_weldingCharChanged) return;
    ClearList(List::other_characteristics);
    for (const Item* item : SelectedItems()) {
        Characteristics of_edges, of_curve(item->GetJointCurve());
        of_edges.ReadOnly(EdgesOfJoint(item->AskPicks()));
        of_curve->CopyValueChangedSetting(*m_weldingCharacteristics);
        if (overrides(*of_curve, *of_edges)) AddToList(List::other_characteristics, item->GetJointCurve());
    }
}
void JointBuilder::CheckForCharacteristicsOnEdgesNewCreated() {
    if (!m_weldingCharChanged) return;
    ClearList(List::other_characteristics);
    const bool had_record = bool(m_characteristicsInheritanceObject);
    if (!had_record) AddCharacteristicsInheritaceInformation();
    for (const Item* item : ActiveItems()) {
        if (!item->GetNewlyCreated()) continue;
        Characteristics of_edges(0, m_characteristicsInheritanceObject);
        of_edges->CopyChangedSettings(*m_weldingCharacteristics);
        of_edges.ReadOnly(EdgesOfJoint(item->AskPicks()));
        if (overrides(*m_weldingCharacteristics, *of_edges))
            AddToList(List::other_characteristics, item->GetJointCurve());
    }
    if (!had_record) DeleteCharacteristicsInheritaceInformation();
}

// ---- from items to a record -----------------------------------------------------------------------------------------

Weld::JointData JointBuilder::ToData(const Items& segments) const {
    const Item& first = *at(segments, 0);
    Weld::JointData data;
    data.type = first.GetWeldType();
    data.application = m_mode;
    data.style = Style::Of(first.GetJointCurve());
    data.collectors = first.Collectors();
    data.port = first.AskPort();
    data.limits = first.GetLimits()->ToRecord();
    // Round a closed path a reversed stretch is the other one between its limits.
    if (const tag_t path = first.GetLimits()->AskPath(); first.GetLimits()->GetReverse() && IsClosed(PathOfCurve(path)))
        data.limits = {data.limits->end_exp, data.limits->start_exp, data.limits->end_point, data.limits->start_point};
    data.values = first.GetValues();
    if (data.type == Type::Fillet) data.values[Side::Second].clear();
    data.split = first.GetSplitRule();
    data.inheritance = m_characteristicsInheritanceObject;
    for (const Item* item : segments) data.segments.push_back({item->GetJointCurve(), item->GetValues()});
    return data;
}

// Segments that are not associative become joints of their own, each limited to its piece of the path.
std::vector<JointBuilder::Items> JointBuilder::GroupsToCommit() {
    const bool each_alone = Weld::IsCollaborativeDesign() && !m_associativeSplit;
    std::vector<Items> groups;
    std::map<tag_t, std::size_t> places;
    for (Item* item : ActiveItems()) {
        if (!item->GetSplitGroup().tag || item->GetFrecTag().tag) continue;
        const auto [place, fresh] =
            places.try_emplace(each_alone ? item->ask_tag() : item->GetSplitGroup().tag, groups.size());
        if (fresh) groups.emplace_back();
        groups[place->second].push_back(item);
        if (!each_alone || item->GetSplitRule().type == SplitType::None) continue;
        item->SetSplitRule({});
        item->SetLimits(NewLimits(PathOfCurve(item->GetLimits()->AskPath())));
        item->GetLimits()->ResetFromCurve(item->GetJointCurve());
    }
    return groups;
}

// ---- the commit -----------------------------------------------------------------------------------------------------

int JointBuilder::validate_nothrow() {
    for (Item* item : GetItems())
        if (const int code = item->validate_nothrow()) return code;
    return 0;
}
tag_list JointBuilder::GetCommittedObjects() {
    OM::Set features;
    for (const Item* item : GetItems()) features.insert(item->GetFrecTag());
    return {features.begin(), features.end()};
}

int JointBuilder::commit_feature(FEATURE_RECORD*& feature) {
    if (IsEditing()) return CommitJointSplitEdit();
    const std::vector<Items> groups = GroupsToCommit();
    ProgressBar progress;
    for (std::size_t i = 0; i < groups.size(); ++i) {
        progress.Update("Creating features", int(i), int(groups.size()));
        if (const int code = CommitJointSplit(groups[i], feature)) return code;
    }
    if (!groups.empty()) return 0;
    const auto said = std::ranges::find_if(m_pipeTypeMessageStrings, std::not_fn(&std::string::empty)); // by the site
    ERROR_raise(Fault::no_joint_made, said == m_pipeTypeMessageStrings.end() ? "" : *said);
}

void JointBuilder::FinishFeature(FEATURE_RECORD& f, const Items& segments) {
    auto& split = *parms_of<JointSplit>(&f);
    const tag_list curves = split.GetSplitCurves();
    for (std::size_t i = 0; i < segments.size(); ++i) {
        segments[i]->SetFrecTag(f.ask_tag());
        if (i < curves.size())
            SetWeldingCharacteristicsCategory(*segments[i], curves[i], split.GetMasterJoint()->ask_name_prefix());
    }
    Weld::SetLocked(f.ask_tag(), Title::weld_type, std::string("Joint"));
    Weld::SetLocked(f.ask_tag(), joint_type_title, std::string(JointSplit::TypeText(split.GetWeldType())));
    split.SetCharacteristicsAndCallPlugin();
}

int JointBuilder::CommitJointSplit(const Items& segments, FEATURE_RECORD*& feature) {
    constexpr Target container{"Weld_JointContainerItemType", joint_part_title};
    const bool collaborative = Weld::IsCollaborativeDesign();
    // A workset itself holds no welds.
    const bool new_component = m_destination == Destination::NewComponent || PART_ask(ask_part()).IsWorkset();
    AddCharacteristicsInheritaceInformation();
    Weld::JointData data = ToData(segments);

    // A container is named by the prefix, and its joints after it.
    const bool prefix_names_part = new_component && !collaborative && !m_jointPrefix.empty();
    const std::string name = prefix_names_part ? m_jointPrefix : m_namePrefix;
    if (!collaborative && !prefix_names_part) data.id_prefix = m_jointPrefix;

    const Part::Context::CoreContextStateSaver context;
    std::optional<Weld::CpdCreation> creation;
    if (new_component) {
        tag_list inputs{m_subsetPart.tag, data.port};
        for (const Input i : RequiredInputs(data.type)) inputs.push_back(data.collectors[i]->ask_tag());
        std::erase(inputs, tag_t{0});
        creation.emplace(inputs, Fault::no_subset_for_weld, Weld::CpdCreation::InEveryDesign{});
        const DesignMetaData design = JointSplit::DesignOf(data.type, name);
        const bool alone = Weld::CpdIsEnableStandaloneDfInWeld() && data.split->type == SplitType::None;
        EnterNewComponent(*creation, container, name, alone ? &design : nullptr);
    }
    WELD_pref_populate_udo_data();
    FEATURE_RECORD* const newest = CM_part_get_current_feature(Weld::PartAtWork());
    if (const auto* weld = OM::find_as<FEATURE_RECORD>(segments[0]->GetCutBy())) { // then the joint goes before that
        const auto all = FREC_ask_all_frecs_of_part(weld->ask_part());
        CM_part_set_current_feature(**std::prev(std::ranges::find(all, weld)));
    }
    FEATURE_RECORD* const made = feature = &FREC_create(JointSplit::ThisClass(), data);
    if (segments[0]->GetCutBy()) CM_part_set_current_feature(*newest);

    // What was set after the joints were shown holds for them too.
    for (const Item* item : segments) m_weldingCharacteristics->ApplyAttributes({item->GetJointCurve()});
    FinishFeature(*made, segments);
    if (new_component)
        FinishNewComponent(*made, container);
    else
        MarkWorkPart(container);
    if (!collaborative) return 0;

    const tag_span subsets = creation ? creation->SubsetParts() : tag_span{};
    const tag_span further = subsets.empty() ? subsets : subsets.subspan(1);
    if (!further.empty()) Weld::CpdCopyDesignElementToSubsets(Weld::UseAtWork(), subsets[0], further);
    auto& split = *parms_of<JointSplit>(made);
    for (const tag_t curve : split.GetSplitCurves())
        Weld::CpdAddDesignFeatureToSubsets(split.CreateUpdateWeldingJointDesignFeature(curve, name), further);
    return 0;
}

// Plates that are cut along the segments that there were are cut along the new ones too.
static void repeat_cuts(FEATURE_RECORD& joint, const tag_list& old_segments) {
    const Weld::AlongSegment* cut = nullptr;
    for (const FEATURE_RECORD* f : MODL_ask_feature_dependents(joint, true))
        if (!cut) cut = parms_of<Weld::AlongSegment>(f);
    if (!cut) return;
    for (const tag_t curve : parms_of<JointSplit>(&joint)->GetSplitCurves())
        if (!std::ranges::count(old_segments, curve)) cut->RepeatAlong(curve);
}
int JointBuilder::CommitJointSplitEdit() {
    FEATURE_RECORD* f = get_frec();
    if (!f) return Fault::weld_gone;
    if (!parms_of<JointSplit>(f)->CanFeatureBeEdited())
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*f) + " is a clone, and follows its original");
    if (const int code = parms_of<JointSplit>(f)->ValidateForChangeManagement()) return code;
    Items segments = ActiveItems();
    if (segments.empty()) return Fault::index_out_of_range;
    segments = ItemsOfGroup(segments[0]->GetSplitGroup());
    AddCharacteristicsInheritaceInformation();
    Weld::JointData data = ToData(segments);
    WELD_pref_populate_udo_data();
    const tag_list before = parms_of<JointSplit>(f)->GetSplitCurves();
    FREC_edit(*f, data);
    for (const Item* item : segments) m_weldingCharacteristics->ApplyAttributes({item->GetJointCurve()});
    FinishFeature(*f, segments);
    repeat_cuts(*f, before);
    return 0;
}
} // namespace KYR::WeldJA
