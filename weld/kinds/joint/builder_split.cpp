// The joint builder limits and splits its items. The segments of a joint share one group and one limits builder.
#include "host/part/group.h"
#include "host/ui/messages.h"
#include "weld/base/exits/exits.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/joint/builder.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/split.h"

namespace KYR::WeldJA {
using namespace Joints;

// The part of the limits' path that lies between its two limit points, or nothing without a path.
// Callers that dereference the result have checked the path or just set it. With the start at 2
// and the end at 5, reversed limits are trimmed from 5 to 2.
static std::optional<Path> limited_path(const DieLimitsBuilder& limits) {
    if (!limits.AskPath()) return std::nullopt;
    const Path whole = PathOfCurve(limits.AskPath());
    const auto [start, end] = LimitPoints(whole, limits.ToRecord(), limits.ask_part());
    return limits.GetReverse() ? TrimBetweenPoints(whole, end, start) : TrimBetweenPoints(whole, start, end);
}

// ---- splits ---------------------------------------------------------------------------------------------------------

void JointBuilder::Split() {
    SetErrorCode(0);
    // Takes a count of -1 as 0 and keeps any other, so the segments made here add to the joints
    // already counted.
    SetNumJointCreated(std::max(m_numJointCreated, 0));
    // A set, so that a joint with several selected segments is split once.
    OM::Set groups;
    for (const Item* item : SelectedItems()) groups.insert(item->GetSplitGroup());
    if (groups.empty()) mtStatusAreaImmediate("No joint is split: none is picked in the list of joints");
    for (const tag_t group : groups) {
        // It is enough to set the rule on the first segment: UpdateSplit reads it there, and
        // EditSplitJoints hands it on to the others.
        ItemsOfGroup(group).front()->SetSplitRule(AskSplitRule());
        UpdateSplit(group);
    }
    // Comes last, as the splits may have added and retired curves.
    AddCurvesToExclude();
}

// Splits a joint again by the rule, the limits and the picks of its first segment. It also serves
// when limits or picks change, not just for a new split.
void JointBuilder::UpdateSplit(tag_t group) {
    Item& first = *ItemsOfGroup(group).front();
    const auto limited = limited_path(*first.GetLimits());
    Scene scene;
    const Picks picks = first.AskPicks();
    // Without a path there are no pieces, just the fault. EditSplitJoints then leaves the segments
    // as they are.
    const Segments segments =
        !limited
            ? Segments{{}, Fault::split_gives_one_piece}
            : Joints::Split(scene, {picks, PathOfCurve(first.GetLimits()->AskPath()), *limited, first.GetSplitRule(),
                                    scale_of(ask_part()).to_kernel, [&] { return AskBevelAngles(first); }});
    first.SetSplitError(segments.code);
    // The item's error is overwritten in any case, the builder's only by a fault, so that a later
    // group that splits well does not hide an earlier failure.
    if (segments.code) SetErrorCode(segments.code);
    if (!segments.message.empty()) AddErrorMessage(segments.message);
    // Lists the edges along which the joint runs, which are the master edges or the primary edges
    // depending on its type.
    if (segments.code == Fault::split_piece_too_small)
        for (const tag_t edge : Shown(picks[StandsOnTarget(picks.type) ? master_edge : primary_edge]))
            AddToList(List::small_segments, edge);
    EditSplitJoints(segments.paths, group);
}

// The items that there are keep their curves; further ones are made like the last of them.
void JointBuilder::EditSplitJoints(const Paths& pieces, tag_t group) {
    Items items = ItemsOfGroup(group);
    if (pieces.empty() || items.empty()) return;
    // With 4 items and 2 pieces the last two retire. With 2 items and 5 pieces the loop further
    // down makes three more.
    for (; items.size() > pieces.size(); items.pop_back()) items.back()->Retire();
    // These refer to the items themselves and not to places in the vector, so they hold while it
    // grows below.
    const Item &first = *items.front(), &last = *items.back();
    for (std::size_t i = 0; i < items.size(); ++i) {
        Reshape(items[i]->GetJointCurve(), pieces[i]);
        SetWeldingCharacteristicsCategory(*items[i], items[i]->GetJointCurve(), {});
    }
    const JointRules rules = last.AskRules();
    while (items.size() < pieces.size()) {
        const tag_t curve = NewCurve(pieces[items.size()], ask_part());
        Style::Of(last.GetJointCurve()).ApplyTo(curve);
        Attr::CopyUserAttributes(last.GetJointCurve(), curve, true);
        // The other user attributes are copied along with the look; the id is taken off so that
        // two curves do not carry the same one.
        Attr::RemoveUserAttribute(curve, Title::id, Attr::Type::string);
        Item& item = *items.emplace_back(&AddItem(last.GetWeldType(), rules, last.AskPort()));
        item.SetJointCurve(curve);
        item.SetSplitGroup(group);
        // The segments share this one builder, so a change of limits reaches the whole joint.
        // LimitsChange counts on it.
        item.SetLimits(last.GetLimits());
        item.SetKeepJoint(first.GetKeepJoint());
        item.SetNewlyCreated(true);
        last.CopyJointParameters(item);
        SetNumJointCreated(m_numJointCreated + 1);
    }
    std::vector<OM::Ref<ENTITY>> curves;
    for (Item* item : items) {
        // The number of curves gathered so far is the index: 0, 1, 2 and so on along the joint.
        item->SetSplitIndex(static_cast<int>(curves.size()));
        item->SetSplitRule(first.GetSplitRule());
        item->SetChanged(true);
        curves.push_back(OM::Ref<ENTITY>::of(item->GetJointCurve()));
    }
    // The full list is handed over, without the curves of retired items.
    OM::find_as<GROUP>(group)->SetMembers(curves);
}

void JointBuilder::CreateNewJoints(Item& item, tag_span pieces) {
    if (pieces.empty() || !item.GetJointCurve()) return;
    // The shapes are copied before any curve is changed, since the item's own curve may be among
    // the pieces and is reshaped to the first of them.
    Paths paths = each(pieces, PathOfCurve);
    // Must be set before EditSplitJoints, which looks for the items of this group and fills in the
    // members.
    item.SetSplitGroup(CreateGroup({}));
    item.SetSplitRule(AskSplitRule());
    EditSplitJoints(paths, item.GetSplitGroup());
    // The items have their own curves by now, so the given ones go, except the one that the item
    // itself uses.
    for (const tag_t piece : pieces)
        if (piece != item.GetJointCurve()) OM::destroy(OM::find(piece));
}

// The handlers see the picks of this joint in the builder's collectors.
std::vector<double> JointBuilder::AskBevelAngles(Item& item) {
    // Puts the builder's own collectors back when the function is left, also by an exception from
    // a handler. They are copied here before the next lines replace them.
    struct Lent {
        JointBuilder& builder;
        const std::vector<OM::Ref<SC_collector>> own = builder.m_collectors;
        ~Lent() { builder.set(builder.m_collectors, own); }
    } const lent{*this};
    const PerInput<SC_collector*> collectors = item.Collectors();
    set(m_collectors, std::vector<OM::Ref<SC_collector>>(collectors.begin(), collectors.end()));
    SetWeldType(item.GetWeldType());
    Weld::RaiseExit(Weld::WeldExit::VariableBevel, std::array{item.GetJointCurve(), ask_tag()});
    // A handler answers through the builder, by setting the variable angles; what stands there
    // after the call is the result.
    return m_variableAngles;
}

void JointBuilder::FollowPicks(Item& item) {
    Scene scene;
    const auto path = item.CreatePath(scene);
    // Picks that give no path leave the curve and the limits as they were.
    if (!path) return;
    // The limits need the new path before the next step, as both branches trim that path.
    item.GetLimits()->TakePath(NewCurve(*path, ask_part()));
    if (item.GetSplitGroup().tag)
        UpdateSplit(item.GetSplitGroup());
    else
        Reshape(item.GetJointCurve(), *limited_path(*item.GetLimits()));
}

// ---- limits ---------------------------------------------------------------------------------------------------------

DieLimitsBuilder* JointBuilder::NewLimits(const std::optional<Path>& path) {
    DieLimitsBuilder* limits = Keep(DieDes::DieLimitsBuilderFactory::Create(ask_part()));
    // Marks the path as the limits' own. LimitsChange treats such limits differently from those
    // without.
    limits->SetOwnPath(true);
    if (path) limits->TakePath(NewCurve(*path, ask_part()));
    return limits;
}
void JointBuilder::ShowLimitCurve(const Path& path) {
    // An existing curve is reshaped and not replaced, so it stays the same object.
    if (m_limitCurve) return Reshape(GetLimitCurve(), path);
    set(m_limitCurve, OM::Owned<CURVE>::of(NewCurve(path, ask_part())));
    RM_set_sleep_state(GetLimitCurve(), true);
}
void JointBuilder::AddCurvesToExclude() {
    std::vector<OM::Ref<OM::Object>> curves;
    for (const Item* item : ActiveItems()) curves.push_back(OM::Ref<OM::Object>::of(item->GetJointCurve()));
    // The list is handed over whole, so this has to be called again when items come or go.
    m_limits->SetExcludedObjects(curves);
}
DieLimitsBuilder* JointBuilder::GetJointLimits(tag_t curve) const {
    const Item* item = curve ? GetSingleJoint(curve) : nullptr;
    return item ? item->GetLimits().get() : nullptr;
}
// Makes the path anew from the item's picks and gives it to the limits. What comes back is the
// curve of the limits and not the joint's, or 0 without an item or a path; the joint's curve is
// not reshaped here.
tag_t JointBuilder::CreatePath(tag_t curve) {
    const Item* item = GetJointFromCurve(curve);
    Scene scene;
    const auto path = item ? item->CreatePath(scene) : std::nullopt;
    if (!path) return 0;
    item->GetLimits()->TakePath(NewCurve(*path, ask_part()));
    return item->GetLimits()->AskPath();
}
// The list of joints may hold groups as well as single curves. Groups are replaced by their
// members, and the set keeps a curve from coming twice.
tag_list JointBuilder::GetCurvesFromGroups() const {
    OM::Set curves;
    for (const tag_t t : m_joint->AskObjects())
        for (const tag_t curve : OM::find_as<GROUP>(t) ? GROUP_ask_members(t) : tag_list{t}) curves.insert(curve);
    return {curves.begin(), curves.end()};
}

static void copy_limit(const OnPathDimBuilder& from, OnPathDimBuilder& to) {
    to.SetPoint(from.AskPoint());
    // The formula counts only where no point is set. It is copied as text, so it stays a formula
    // and does not turn into a number.
    if (!from.AskPoint()) EXP_edit_exp(*to.GetExpression(), from.GetExpression()->ask_rhs());
}
void JointBuilder::ReplaceLimits(DieLimitsBuilder* source) {
    // Without a source the first selected joint gives its limits.
    if (const Items selected = source ? Items{} : SelectedItems(); !selected.empty()) source = selected[0]->GetLimits();
    if (!source || !source->AskPath()) return;
    // When the builder's own limits are passed, there is nothing to copy and only the limit curve
    // is drawn again.
    if (source != m_limits) {
        m_limits->TakePath(NewCurve(PathOfCurve(source->AskPath()), ask_part()));
        copy_limit(*source->GetStart(), *m_limits->GetStart());
        copy_limit(*source->GetEnd(), *m_limits->GetEnd());
    }
    ShowLimitCurve(*limited_path(*m_limits));
}

void JointBuilder::LimitsChange(DieLimitsBuilder* edited) {
    if (!edited) ERROR_raise(Fault::null_object);
    if (!m_limitCurve || !edited->AskPath()) return;
    Items items;
    for (const tag_t curve : GetCurvesFromGroups())
        if (Item* item = GetSingleJoint(curve)) items.push_back(item);

    // Which ends have moved since the limits were last handed on.
    const bool forced =
        edited->GetReverse() != m_limitsReverseValue || edited->GetForceChange() || !edited->GetOwnPath();
    set(m_limitsReverseValue, edited->GetReverse());
    // The limit curve still shows the ends as last handed on, so it must be compared before
    // ShowLimitCurve changes it below.
    const auto [start, end] = LimitPoints(PathOfCurve(edited->AskPath()), edited->ToRecord(), ask_part());
    const CurveEnds before = PathOfCurve(GetLimitCurve()).ends();
    // Besides a move, another point object at the same place counts as new. The first joint's
    // limits tell which point was used before.
    const DieLimitsBuilder& first = items.empty() ? *edited : *items[0]->GetLimits();
    const bool new_start = forced || distance(start, before.start) > fine ||
                           first.GetStart()->AskPoint() != edited->GetStart()->AskPoint();
    const bool new_end =
        forced || distance(end, before.end) > fine || first.GetEnd()->AskPoint() != edited->GetEnd()->AskPoint();
    const Path now = *limited_path(*edited);
    ShowLimitCurve(now);
    if (!new_start && !new_end) return;

    // From joint to joint, outwards: one that runs against its neighbour has its start at the other end.
    std::map<const Item*, double> away;
    for (const Item* item : items)
        away[item] = distance(Middle(PathOfCurve(item->GetJointCurve())).point, Middle(now).point);
    std::ranges::stable_sort(items, {}, [&](const Item* item) { return away[item]; });
    // Directions are compared from one joint to the next, starting with the edited path. If B runs
    // against A and C against B, crossed is false for A, true for B and false again for C.
    tag_t neighbour = edited->AskPath();
    bool crossed = false;
    OM::Set done;
    for (Item* item : items) {
        DieLimitsBuilder& limits = *item->GetLimits();
        // Segments share their limits, so the first one met does the work for the whole joint.
        if (!limits.AskPath() || !done.insert(limits.ask_tag())) continue;
        if (&limits != edited) {
            if (!limits.GetOwnPath())
                limits.SetReverse(edited->GetReverse());
            else if (DIE_ADD_ask_parameterized_same(neighbour, limits.AskPath()) == 0)
                crossed = !crossed;
            // For a joint that runs the other way the edited start belongs at its end, and the
            // edited end at its start.
            if (new_start) copy_limit(*edited->GetStart(), crossed ? *limits.GetEnd() : *limits.GetStart());
            if (new_end) copy_limit(*edited->GetEnd(), crossed ? *limits.GetStart() : *limits.GetEnd());
            neighbour = limits.AskPath();
        }
        if (item->GetSplitGroup().tag)
            UpdateSplit(item->GetSplitGroup());
        else
            Reshape(item->GetJointCurve(), *limited_path(limits));
    }
}
} // namespace KYR::WeldJA
