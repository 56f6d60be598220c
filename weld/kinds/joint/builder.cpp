// The joint builder: how it starts, how it reads existing joints, and its list of items.
#include "weld/kinds/joint/builder.h"
#include "host/part/group.h"
#include "host/part/in_part.h"
#include "host/part/occurrence.h"
#include "weld/kinds/joint/site.h"

// Sets up the builder, turns stored joints back into items, and answers which items a command
// means. SetUp makes the collectors, styles and lists that everything else indexes, so it has to
// run before any of them is used. For an existing feature, LoadForEdit then copies its settings
// and makes one item per segment, tied together by a group. An item has two curves, the preview
// that the builder shows and the curve of the feature it came from, which is 0 for a new joint;
// most lookups and commands here rest on that pair and on the group.
OM_REGISTER_BUILDER(KYR::WeldJA::JointBuilder, 106)

namespace KYR::WeldJA {
using namespace Joints;
using Weld::Joint;
using Weld::JointSplit;

// ---- starting -------------------------------------------------------------------------------------------------------

void JointBuilder::SetUp(tag_t part, FEATURE_RECORD* edited, const Joint* segment) {
    // Refused before the base class starts, so a wrong feature leaves no builder half set up.
    if (edited && !JointSplit::IsWeldJointSplit(edited))
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*edited) + " is no welding joint");
    // When editing, the part comes from the feature and the argument is ignored; that is why
    // InitForSegment can pass 0.
    StructureWeldBuilder::InitCreate(OM::find_as<PART_part>(edited ? edited->ask_part() : part), edited);
    m_shipComponent = NewSelectionList();
    m_joint = NewSelectionList();
    m_jointList = NewList();
    // Collectors are found by the number of their Input, so there must be one for each and in that
    // order.
    for (std::size_t i = 0; i < all_inputs.size(); ++i) m_collectors.emplace_back(NewCollector(true));
    // StyleOf relies on this order, with Groove first.
    for (int type = static_cast<int>(Type::Groove); type <= static_cast<int>(Type::Boss); ++type)
        m_styles.emplace_back(Keep(Part::LineColorFontWidthBuilderFactory::Create(ask_part())));
    m_limits = NewLimits({});
    m_lists.resize(static_cast<std::size_t>(List::count));
    m_namePrefix = "WeldingJoint";
    m_maximumFaceGap = scale_of(ask_part()).tol();
    // A feature of several segments has no characteristics itself.
    if (edited && !segment && parms_of<JointSplit>(edited)->GetNumberJoints())
        segment = parms_of<JointSplit>(edited)->GetJoints().front();
    m_weldingCharacteristics = Keep(CharacteristicsBuilderFactory::Create(
        GetOwningPart(), characteristics_type, OM::find(segment ? segment->AskOutputCurve() : 0), true, IsEditing()));
    LoadTestPlugIn();
}
void JointBuilder::InitCreate(PART_part* part, FEATURE_RECORD* edited) {
    SetUp(OM_ask_object_tag(part), edited);
    // SetUp has already refused features that are no joints, so the search below is reached when a
    // new joint is being made.
    if (const auto* split = parms_of<JointSplit>(edited)) {
        const std::vector<Joint*> segments = split->GetJoints();
        return LoadForEdit(*split, {segments.begin(), segments.end()});
    }
    FindJointsInAssembly();
    FindBodiesInWorkPart();
}
// The split rule and the limits still come from the whole feature; just the list of segments is
// cut down to this one.
void JointBuilder::InitForSegment(const Joint& segment) {
    SetUp(0, segment.AskFrec(), &segment);
    LoadForEdit(*segment.Split(), {&segment});
}

// ---- existing joints ------------------------------------------------------------------------------------------------

// When its edges are gone, as they are from plates that were bevelled, the curve of the joint serves as its path.
DieLimitsBuilder* JointBuilder::LoadLimits(const Joint& master) {
    std::optional<Path> path = master.CreatePath();
    if (!path && master.AskOutputCurve()) path = PathOfCurve(master.AskOutputCurve());
    DieLimitsBuilder* limits = NewLimits(path);
    const DIEDES_generic_limits_s stored = master.GetLimits();
    // Copies the right-hand side into the builder's own expression, so a formula stays a formula
    // and the feature's expression isn't touched. Without a stored distance the new limit keeps
    // its own; the point is set in either case.
    const auto take = [](OnPathDimBuilder& limit, const EXP_expression* distance, tag_t point) {
        if (distance) EXP_edit_exp(*limit.GetExpression(), distance->ask_rhs());
        limit.SetPoint(point);
    };
    take(*limits->GetStart(), stored.start_exp, stored.start_point);
    take(*limits->GetEnd(), stored.end_exp, stored.end_point);
    return limits;
}
// The preview is a copy, so commands can change it without touching the feature's curve, which is
// kept beside it to find the item again. The caller gives all segments the same limits.
JointItemBuilder& JointBuilder::LoadSegment(const Joint& segment, DieLimitsBuilder* limits) {
    JointRules rules;
    for (const Input i : all_inputs)
        if (const SC_collector* c = segment.Collector(i)) rules[i] = c->AskRules();
    Item& item = AddItem(segment.GetWeldType(), rules, segment.GetRoutingObject());
    const tag_t own = segment.AskOutputCurve();
    item.SetJointCurve(CopyCurve(own, ask_part()));
    item.SetFrecJointCurve(own);
    item.SetLimits(limits);
    item.SetValues(segment.ReadEdgePrepValues());
    item.SetSplitRule(segment.Split()->GetSplitRule());
    return item;
}

void JointBuilder::LoadForEdit(const JointSplit& split, const std::vector<const Joint*>& segments) {
    const InPartOf working(*this);
    const Joint& master = *split.GetMasterJoint();
    // Comes first, since the picks and the path that are read below may lie in parts that aren't
    // loaded yet.
    master.LoadPartsOfJoint();
    const SplitRule rule = split.GetSplitRule();
    // Units of the part in one millimetre. With 25.4 millimetres to the unit, the default length
    // of 1000 becomes 39.37 and the spacing of 100 becomes 3.937.
    const double mm = 1 / PART_millimetres_per_unit(ask_part());
    m_mode = split.GetApplication();
    m_weldType = split.GetWeldType();
    m_splitOption = rule.type;
    // Settings that the stored rule doesn't use get usable defaults, so switching the split option
    // starts from something: 2 segments, 5 degrees. A stored angle below 0.5 is replaced too.
    m_numberSegments = rule.type == SplitType::EqualSegments ? std::max(rule.segments, 2) : 2;
    m_splitAngle = rule.type == SplitType::Angle && rule.angle >= 0.5 ? rule.angle : 5;
    m_splitLength = rule.type == SplitType::Skip ? rule.length : 1000 * mm;
    m_spacingLength = rule.type == SplitType::Skip ? rule.spacing : 100 * mm;
    Scene scene;
    m_cornerOpen = m_weldType == Type::Corner && !DoesCornerOverlap(scene, master.AskPicks());

    DieLimitsBuilder* limits = LoadLimits(master);
    tag_list previews;
    for (const Joint* segment : segments)
        if (segment->AskOutputCurve()) previews.push_back(LoadSegment(*segment, limits).GetJointCurve());
    // Segments without an output curve give no item. If none has one, the settings above are
    // loaded but nothing is selected, and previews.front() below is never reached.
    if (previews.empty()) return;
    const tag_t group = CreateGroup(previews);
    for (Item* item : GetItems()) item->SetSplitGroup(group);
    m_joint->Set(previews);
    UpdateScFromJoint(previews.front());
    CalculateAngleBetweenValue(segments.front()->AskOutputCurve());
    ReplaceLimits(limits);

    // The builder takes its style from the last preview and not the other way round;
    // SetJointColorFontWidth does nothing while editing.
    const Style style = Style::Of(previews.back());
    StyleOf(m_weldType)->SetColor(style.colour);
    StyleOf(m_weldType)->SetFont(ObjectFont(style.font));
    StyleOf(m_weldType)->SetWidth(ObjectWidth(style.width));
    AddCurvesToExclude();
    CheckSelection();
}

// Such items are there to be looked at and compared with: they are in no group, and so are not committed again.
void JointBuilder::CreateSingleJointFromFeature(FEATURE_RECORD& f, bool update_builder) {
    const auto* split = parms_of<JointSplit>(&f);
    if (!split || f.ask_part() != ask_part())
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(f) + " is no welding joint of the builder's part");
    const tag_list curves = split->GetSplitCurves();
    // The first curve stands for the feature: if an item already has it, the feature was loaded
    // before and isn't added twice.
    if (curves.empty() || GetJointFromFrecCurve(curves[0])) return;
    split->GetMasterJoint()->LoadPartsOfJoint();
    DieLimitsBuilder* limits = LoadLimits(*split->GetMasterJoint());
    // AddItem marks what it makes as changed, which is taken back here because these items merely
    // mirror the feature.
    for (const tag_t curve : curves) LoadSegment(*split->GetJointParmsFromCurve(curve), limits).SetChanged(false);
    if (!update_builder) return;
    UpdateScFromJoint(GetJointFromFrecCurve(curves[0])->GetJointCurve());
    SetWeldType(split->GetWeldType());
    ReplaceLimits(limits);
}
void JointBuilder::CreateJointsForFeaturesInPart() {
    FindJointsInAssembly();
    // Loads with update_builder off, or the builder's picks, type and limits would end up as those
    // of the last feature.
    for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(ask_part()))
        if (JointSplit::IsWeldJointSplit(f)) CreateSingleJointFromFeature(*f, false);
}

// ---- settings -------------------------------------------------------------------------------------------------------

Picks JointBuilder::AskPicks() const {
    PerInput<SC_collector*> collectors{};
    // The array has room for one collector per Input, which is the number that SetUp made.
    std::ranges::copy(m_collectors, collectors.begin());
    return Picks::Of(m_weldType, collectors);
}
Part::LineColorFontWidthBuilder* JointBuilder::StyleOf(Type type) const {
    // The number of the type less one is its place in the list that SetUp filled. Types that don't
    // stand on a target share the first style.
    return m_styles[StandsOnTarget(type) ? static_cast<std::size_t>(type) - 1 : 0];
}
void JointBuilder::SetJointColorFontWidth(const Item& item) const {
    if (!IsEditing()) StyleOf(item.GetWeldType())->ApplyTo(item.GetJointCurve());
}
SplitRule JointBuilder::AskSplitRule() const {
    return {m_splitOption, m_numberSegments, m_splitAngle, m_splitLength, m_spacingLength};
}

tag_list JointBuilder::AskList(List list) const {
    const auto& tags = at(m_lists, static_cast<std::size_t>(list));
    return {tags.begin(), tags.end()};
}
void JointBuilder::AddToList(List list, tag_t t) {
    // log() comes before the list is touched, as in ClearList and RemoveLastJoint, which also
    // change a member directly and not through set or set_at.
    log();
    m_lists.at(static_cast<std::size_t>(list)).push_back(t);
}
void JointBuilder::ClearList(List list) {
    log();
    m_lists.at(static_cast<std::size_t>(list)).clear();
}

// ---- items ----------------------------------------------------------------------------------------------------------

JointItemBuilder* JointBuilder::NewItem() { return Keep(JointItemBuilderFactory::Create(*this)); }
JointItemBuilder& JointBuilder::AddItem(Type type, const JointRules& rules, tag_t port) {
    Item* item = Keep(JointItemBuilderFactory::Create(*this, type, rules, port));
    item->SetChanged(true);
    set_at(m_jointCurves, m_jointCurves.size(), OM::Ref<Item>(item));
    return *item;
}
// The list must not be empty. The item is destroyed first, while the list still refers to it.
void JointBuilder::RemoveLastJoint() {
    log();
    m_jointCurves.back()->Destroy();
    m_jointCurves.pop_back();
}
tag_t JointBuilder::CreateGroup(tag_span curves) {
    const tag_t group = Keep(OM::find(GROUP_create(ask_part(), curves)))->ask_tag();
    // The number keeps names apart within one builder: the first group ends in _0, the next in _1.
    OM::UserObjectName::Set(group, "Feature Curves_" + std::to_string(m_groupsMade));
    set(m_groupsMade, m_groupsMade + 1);
    return group;
}

JointBuilder::Items JointBuilder::ActiveItems() const {
    return those(GetItems(), [](const Item* item) { return item->GetJointCurve() != 0; });
}
JointBuilder::Items JointBuilder::ItemsOfGroup(tag_t group) const {
    // Group 0 has no items; without that test it would gather all those that are in no group.
    return those(GetItems(), [group](const Item* item) { return group && item->GetSplitGroup().tag == group; });
}
// Picked by the curve that the builder shows, or by that of the joint that it edits.
JointBuilder::Items JointBuilder::SelectedItems() const {
    // Maps both curves of an item to it. An item picked by both still appears once, in the order
    // of picking.
    std::map<tag_t, Item*> by_curve;
    for (Item* item : ActiveItems())
        for (const tag_t curve : {item->GetJointCurve(), item->GetFrecJointCurve().tag}) by_curve.emplace(curve, item);
    Items selected;
    for (const tag_t curve : m_joint->AskObjects())
        if (const auto found = by_curve.find(curve);
            found != by_curve.end() && !std::ranges::count(selected, found->second))
            selected.push_back(found->second);
    return selected;
}
JointItemBuilder* JointBuilder::GetJointFromCurve(tag_t curve) const {
    return first_of(those(ActiveItems(), [curve](const Item* item) { return item->GetJointCurve() == curve; }));
}
// Takes an occurrence as well as the curve itself. Unlike GetJointFromCurve it also finds items
// that have no preview, and 0 finds nothing, though new joints store 0 here.
JointItemBuilder* JointBuilder::GetJointFromFrecCurve(tag_t shown) const {
    const tag_t curve = DIEDES_UTILS_OCC_ask_prototype_of_tag(shown);
    return first_of(
        those(GetItems(), [curve](const Item* item) { return curve && item->GetFrecJointCurve().tag == curve; }));
}
JointItemBuilder* JointBuilder::GetSingleJoint(tag_t curve) const {
    if (!curve) return first_of(GetItems());
    Item* by_preview = GetJointFromCurve(curve);
    return by_preview ? by_preview : GetJointFromFrecCurve(curve);
}
// Asking clears the mark, so a second call in a row gives an empty list.
JointBuilder::Items JointBuilder::GetNewlyCreatedJoints() {
    const Items fresh = those(GetItems(), [](const Item* item) { return item->GetNewlyCreated(); });
    for (Item* item : fresh) item->SetNewlyCreated(false);
    return fresh;
}
static bool is_loaded(const JointItemBuilder* item) { return item->GetFrecJointCurve().tag != 0; }
// False without active items, since all_of holds for an empty list.
bool JointBuilder::HasActiveJoints() const { return !std::ranges::all_of(ActiveItems(), is_loaded); }
bool JointBuilder::IsJointFeatureSelected() const { return std::ranges::any_of(SelectedItems(), is_loaded); }

void JointBuilder::Delete() {
    for (Item* item : SelectedItems()) {
        // Retires the whole group, then the item itself, because an item in no group isn't found
        // by ItemsOfGroup. A grouped item is thus retired twice, which Retire has to bear.
        for (Item* segment : ItemsOfGroup(item->GetSplitGroup())) segment->Retire();
        item->Retire();
    }
}
void JointBuilder::DeleteOnBack() {
    // Items without a curve are passed over, and so are those that MarkJointsToKeep has marked.
    for (Item* item : ActiveItems())
        if (!item->GetKeepJoint()) item->Retire();
}
void JointBuilder::MarkJointsToKeep() {
    for (Item* item : ActiveItems()) item->SetKeepJoint(true);
}

void JointBuilder::UpdateScFromJoint(tag_t curve) {
    if (const Item* item = GetJointFromCurve(curve))
        for (const Input i : all_inputs)
            if (i != backing_face) Collector(i)->ReplaceRules(item->Collector(i)->AskRules());
}
void JointBuilder::UpdateWeldType(Type type) {
    Items retyped;
    OM::Set groups;
    for (const Item* selected : SelectedItems())
        for (Item* item :
             groups.insert(selected->GetSplitGroup()) ? ItemsOfGroup(selected->GetSplitGroup()) : Items{}) {
            item->SetWeldType(type);
            // Asked before the flag is set on the next line, so the list names just the joints
            // that this call switched over.
            if (!item->GetUseCallbackValues()) AddToList(List::switched_to_exit, item->GetJointCurve());
            item->SetUseCallbackValues(true); // values that were entered for another type would not fit
            SetJointColorFontWidth(*item);
            retyped.push_back(item);
        }
    // Done once at the end, when all items have their new type.
    CategorizeFilletJoints(retyped);
}
} // namespace KYR::WeldJA
