// Fills the finder's tree, edits it, and commits it.
#include "weld/finder/builder.h"
#include "host/part/occurrence.h"
#include "weld/features/feature_set.h"
#include "weld/features/groups.h"
#include <algorithm>

OM_REGISTER(KYR::WeldJA::ConnectionFinderBuilder, (1u << 31) + 11, KYR::OM::builder,
            "KYR::WeldJA::ConnectionFinderBuilder", 0)
OM_REGISTER(KYR::WeldJA::ConnectedFaceFinderBuilder, (1u << 31) + 4, KYR::OM::builder,
            "KYR::WeldJA::ConnectedFaceFinderBuilder", 0)

namespace KYR::WeldJA {
using Tree = ConnectionFinderBuilder;
using Node = ConnectionFinderNodeObject;
using Face = ConnectionFinderNodeObjectFace;

// ---- the tree -----------------------------------------------------------------------------------------------------

void Tree::InitCreate(PART_part* part) {
    init_object(part ? &part->as_cm_part() : nullptr);
    m_reassignFace = NewCollector(true);
}

void Tree::Analyse(const std::vector<tag_t>& welds) {
    ClearAllTree();
    Weld::ConnectedFaceFinder finder;
    Nodes sets, single;
    for (const auto& [tag, group] : Weld::Utils::GroupByCommonConnectedParts(welds)) {
        auto* weld = OM::find_as<FEATURE_RECORD>(tag);
        if (!Weld::IsAllowedInFinder(weld)) continue;
        const auto found = finder.Find(*weld);
        single.emplace_back(OM::Factory<ConnectionFinderNodeObjectFeature>::Create(ask_part(), *weld, found));
        FEATURE_RECORD* set = Weld::SetOf(*weld);
        if (!set)
            sets.emplace_back(OM::Factory<ConnectionFinderNodeObjectFeature>::Create(ask_part(), *weld, found));
        else if (!Find(sets, set->ask_tag()))
            sets.emplace_back(OM::Factory<ConnectionFinderNodeObjectFeatureSet>::Create(ask_part(), *set, found));
    }
    set(m_featureListNodes, std::move(sets));
    set(m_pointListNodes, std::move(single));
}
void Tree::ClearAllTree() {
    for (Nodes Tree::*list : {&Tree::m_featureListNodes, &Tree::m_pointListNodes}) {
        const Nodes old = this->*list;
        set(this->*list, Nodes{});
        for (Node* n : old) OM::destroy(n);
    }
}

int Tree::validate_nothrow() {
    for (const Node* n : ActiveList())
        if (const int code = n->IsValid()) return code;
    return 0;
}
int Tree::Commit() {
    if (const int code = validate_nothrow()) return code;
    const Nodes& nodes = ActiveList();
    for (auto n = nodes.rbegin(); n != nodes.rend(); ++n) (*n)->CommitDelete();
    for (Node* n : nodes) n->CommitSave(m_updateCoordinateSystem);
    return 0;
}

// ---- edits --------------------------------------------------------------------------------------------------------

std::optional<Tree::Place> Tree::Find(const Nodes& list, tag_t t) {
    if (!t) return std::nullopt;
    for (Node* weld : list) {
        if (weld->StandsFor(t)) return Place{weld, weld};
        for (Face* f : weld->FaceNodes())
            if (f->StandsFor(t)) return Place{weld, f};
    }
    return std::nullopt;
}
template <class F> void Tree::InBothLists(tag_t node, F&& f) {
    for (const Nodes* list : {&m_featureListNodes, &m_pointListNodes})
        if (const auto place = Find(*list, node)) f(*place);
}

void Tree::SaveNode(tag_t node) {
    InBothLists(node, [](const Place& p) { p.weld->SetMark(NodeMark::save); });
}
void Tree::SaveAllTree() {
    for (const Nodes* list : {&m_featureListNodes, &m_pointListNodes})
        for (Node* n : *list)
            if (n->GetWeldStatusOfNode() != NodeStatus::failed && n->Display(m_filter)) n->SetMark(NodeMark::save);
}
void Tree::DeleteNode(tag_t node) {
    InBothLists(node, [](const Place& p) {
        if (p.node != p.weld) return; // a weld goes as a whole
        p.weld->SetModified(true);
        p.weld->SetMark(NodeMark::remove);
    });
}
void Tree::ClearMarking(tag_t node) {
    InBothLists(node, [](const Place& p) { p.weld->SetMark(NodeMark::none); });
}
void Tree::RequiredFaceNode(tag_t node, bool required) {
    InBothLists(node, [&](const Place& p) {
        if (auto* face = dynamic_cast<Face*>(p.node)) face->SetOptional(!required);
    });
}
void Tree::ReassignFaceNode(tag_t weld, tag_t node) {
    const auto place = Find(ActiveList(), weld);
    if (!place || !node) return;
    for (Face* f : place->weld->FaceNodes())
        if (f->StandsFor(node)) {
            f->ReassignFaces(*m_reassignFace);
            return place->weld->SetModified(true);
        }
}
void Tree::Reorder(tag_t weld, int moved, int reference, bool behind) {
    InBothLists(weld, [&](const Place& p) { p.weld->MoveFaceNode(moved, reference, behind); });
}
void Tree::ReorderAfterFaceNode(tag_t weld, int moved, int reference) { Reorder(weld, moved, reference, true); }
void Tree::ReorderBeforeFaceNode(tag_t weld, int moved, int reference) { Reorder(weld, moved, reference, false); }

// ---- questions ----------------------------------------------------------------------------------------------------

tag_list Tree::GetFaces(tag_t weld) const {
    tag_list out;
    if (const auto place = Find(ActiveList(), weld))
        for (const Face* f : place->weld->FaceNodes()) out.push_back(f->GetFaceSet().tag);
    return out;
}
SC_collector* Tree::GetFaceNodeCollector(tag_t weld, int face) const {
    const tag_list all = GetFaces(weld);
    return face >= 0 && face < static_cast<int>(all.size())
               ? OM::find_as<SC_collector>(all[static_cast<std::size_t>(face)])
               : nullptr;
}
bool Tree::IsFaceNodeEmpty(tag_t weld, int face) const {
    const SC_collector* c = GetFaceNodeCollector(weld, face);
    if (!c) ERROR_raise(3190020, "The weld has no face set " + std::to_string(face) + " in the finder's tree");
    return c->IsEmpty();
}

// ---- the command --------------------------------------------------------------------------------------------------

using B = ConnectedFaceFinderBuilder;

// The welds among the features, and those of the sets and groups among them.
static tag_list welds_of(const tag_list& picked) {
    std::vector<FEATURE_RECORD*> all;
    for (const tag_t t : picked) {
        auto* f = OM::find_as<FEATURE_RECORD>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
        const auto members = FSET_frec_is_a_group(f) ? FSET_GetAllMembersOfFeatureSet(*f) : std::vector{f};
        for (FEATURE_RECORD* m : members)
            if (Weld::IsAllowedInFinder(m) && !std::ranges::count(all, m)) all.push_back(m);
    }
    FREC_sort_frecs(all);
    tag_list out;
    for (const FEATURE_RECORD* f : all) out.push_back(f->ask_tag());
    return out;
}

void B::InitCreate(PART_part* part, const tag_list& welds) {
    init_object(part ? &part->as_cm_part() : nullptr, nullptr);
    m_retainedWelds = NewSelectionList();
    m_connectionFinder = Keep(OM::Factory<Tree>::Create(GetOwningPart()));
    if (!welds.empty()) m_connectionFinder->Analyse(welds_of(welds));
}
void B::SetListFeatureSet(bool v) {
    set(m_listFeatureSet, v);
    m_connectionFinder->SetListFeatureSet(v);
}

// Welds of one set join the same parts: the first one stands for all, and the result is listed by sets.
void B::PerformAnalysis() {
    m_connectionFinder->ClearAllTree();
    const tag_list picked = m_retainedWelds->AskObjects();
    OM::Set seen;
    std::vector<tag_t> welds;
    for (const tag_t t : welds_of(picked)) {
        const FEATURE_RECORD* set = Weld::SetOf(*OM::find_as<FEATURE_RECORD>(t));
        if (set && !m_listFeatureSet) SetListFeatureSet(true);
        if (!set || seen.insert(set->ask_tag())) welds.push_back(t);
    }
    if (welds.size() > picked.size()) SetFeaturesAdded(true);
    m_connectionFinder->Analyse(welds);
}
} // namespace KYR::WeldJA
