// Fills the finder's tree, edits it, and commits it.
#include "weld/tools/finder/tree.h"
#include "host/feature/module_root.h"
#include "host/geometry/faces.h"
#include "host/om/refs.h"
#include "host/part/context.h"
#include "host/part/entity_form.h"
#include "host/part/occurrence.h"
#include "host/pdm/contents.h"
#include "host/system/abort/abort.h"
#include "host/ui/display.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/plates/gathering.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/sheet/faults.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/point/queries.h"
#include "weld/tools/finder/faults.h"
#include "weld/tools/queries/groups.h"
#include <ranges>
#include <set>

// Turns a list of welds into two lists of nodes, takes the user's marks and changes on them, and
// hands the marked ones over to be deleted or saved. PerformAnalysis gathers the plates once and
// fills both lists from that one result, then maps weld tags to nodes so that later calls find a
// weld without a walk. Marks go through InBothLists, while reassigned faces or edges change a node
// of the active list. Commit deletes before it saves and records what was written. NoteFailures
// needs the nodes of that commit to be still in place.
OM_REGISTER_BUILDER(KYR::WeldJA::ConnectionFinderBuilder, 11)

namespace KYR::WeldJA {
using Tree = ConnectionFinderBuilder;
using Node = ConnectionFinderNodeObject;
using Face = ConnectionFinderNodeObjectFace;
using Edge = ConnectionFinderNodeObjectEdge;
using SetNode = ConnectionFinderNodeObjectFeatureSet;
using Weld::IsFeatureAllowedInConnectedFaceFinder;

// The switch turned on here is not held by this object, so cascade_destroy has to turn it off
// again. The two collectors are what ReassignFaceNode and ReassignEdgeNode read, so a caller fills
// them before it calls those.
void Tree::InitCreate(PART_part* part) {
    init_object(part);
    m_reassignFace = NewCollector(true);
    m_reassignEdge = NewCollector(true);
    ModuleRoot::ManageLinkedSourcePartInformation(true);
}
void Tree::cascade_destroy() {
    ModuleRoot::ManageLinkedSourcePartInformation(false);
    Super::cascade_destroy();
}

// ---- the analysis -------------------------------------------------------------------------------------------------

// Plates of one part have no numbers that tell them apart. A weld that its own has left takes no other one unasked.
static void doubt_other_plates(WELD_ADV_POINT_s& found) {
    // The record must have a feature here. find_faces checks that before it calls.
    const auto notes = OM::find_as<FEATURE_RECORD>(found.feature)->AskDiagnostics();
    if (!std::ranges::count(notes, Fault::off_its_faces, &FREC_diagnostic::code)) return;
    const tag_list own = Weld::JoinedPlates(found.feature, 0);
    if (own.empty()) return; // a planned one has not found any yet
    // The first object of a set speaks for the whole set. Occurrences are left out, and so is a
    // face that already has a code, which would be overwritten. With own plates 10 and 11, a face
    // on body 12 becomes a warning, and one on body 11 stays as it is.
    for (WELD_ADV_face_set& set : found.face_sets)
        if (WELD_ADV_OBJECT_s& face = set[0].object; face.tag && !face.code && !OCC_is_occurrence(face.tag) &&
                                                     !std::ranges::count(own, ES_solid_ask_body(face.tag)))
            face.status = WELD_ADV_status::warning, face.code = WELD_ADV_code::other_part;
}

// Welds between the same parts follow each other.
static std::vector<FoundWeld> find_faces(tag_list welds) {
    // The sort comes before the grouping, because the nodes later take the order of this result.
    welds = WELDPT_objects_to_final_points(welds);
    WELD_pref_populate_udo_data();
    WELD_ADV__sort_welds_by_feature_order(welds);
    Weld::WeldGathering gathering;
    std::vector<FoundWeld> found;
    for (const auto& [weld, group] : Weld::Utils::GroupByCommonConnectedParts(welds)) {
        // Asked before each weld is gathered, so that a long search can be stopped between two
        // welds.
        ABORT_stop_if_asked();
        // A group number says something only beside other welds, so a single weld gets 0.
        found.push_back({gathering.Gather(weld), welds.size() > 1 ? group : 0});
        // What was gathered without a feature is dropped at once. The code that fills the nodes
        // calls Feature() on each entry and relies on this.
        if (found.back().record.feature)
            doubt_other_plates(found.back().record);
        else
            found.pop_back();
    }
    return found;
}

// The index is taken after the node is appended, so it starts at 1: the first node of an empty
// list gets 1, the next one 2. The list owns the node, and CleanAnalysis destroys it.
template <class T> T& Tree::AddNode(Nodes& list) {
    T& node = *OM::create<T>(ask_part());
    set_at(list, list.size(), OM::Owned<Node>(&node));
    node.SetNodeIndex(static_cast<int>(list.size()));
    return node;
}

// One member with faces of its own is enough to keep the whole set from being listed as one, since
// a set node shows the faces of its first weld for all. Null, for a weld without a set, gives
// false.
static bool is_listed_as_set(const FEATURE_RECORD* set) {
    return set && std::ranges::none_of(Weld::WeldsOf(*set), [](const FEATURE_RECORD* weld) {
               return Weld::Is(parms_of<Weld::WeldParms>(weld)->Kind(), Weld::Trait::own_faces);
           });
}

// A set appears once, at the place of its first weld. With A1, B, A2 found and A1 and A2 in set S,
// the list gets S with both welds, then B if it may stand alone; A2 adds nothing. The map holds
// pointers into `found`, which must not change meanwhile.
void Tree::ListBySets(std::span<const FoundWeld> found) {
    std::map<tag_t, std::vector<const FoundWeld*>> members;
    for (const FoundWeld& weld : found) members[weld.record.weld_object].push_back(&weld);
    // This also drops the key of welds in no set, so they reach the branch for single welds below.
    std::erase_if(members, [](const auto& m) { return !is_listed_as_set(OM::find_as<FEATURE_RECORD>(m.first)); });

    for (const FoundWeld& weld : found) {
        const auto set = members.find(weld.record.weld_object);
        if (set == members.end()) {
            // Other welds outside a listed set get no node here. They appear in the list of points
            // only, and FindIn then returns null for this list.
            if (IsFeatureAllowedInConnectedFaceFinder(&weld.Feature()))
                AddNode<ConnectionFinderNodeObjectFeature>(m_featureListNodes).Fill(weld);
        } else if (set->second[0] == &weld)
            AddNode<SetNode>(m_featureListNodes).Fill(*OM::find_as<FEATURE_RECORD>(set->first), set->second);
    }
}
// Each weld that was found gets exactly one node here, which is why Problems and the notes after a
// commit go through this list.
void Tree::ListOneByOne(std::span<const FoundWeld> found) {
    for (const FoundWeld& weld : found)
        if (IsFeatureAllowedInConnectedFaceFinder(&weld.Feature()))
            AddNode<ConnectionFinderNodeObjectFeature>(m_pointListNodes).Fill(weld);
        else
            AddNode<ConnectionFinderNodeObjectPoint>(m_pointListNodes).Fill(weld);
}

// Where no dialog shows the tree, this is how users learn why a weld has not passed. What is the same for many is told
// once.
namespace {
class Problems {
  public:
    // Starts with the weld as its own node and an empty place. Each level below adds its name, so
    // a child X that failed with code 7 gives ", X: failed 7: ..." behind the name of the weld.
    void add(const Node& weld) { add(weld, weld, ""); }
    void tell() const {
        for (const Problem& p : m_all)
            mtStatusAreaImmediate(p.weld + (p.others ? " and " + std::to_string(p.others) + " more" : "") + p.text);
    }

  private:
    struct Problem {
        std::string weld; // the first that has it
        std::string text;
        int others = 0;
    };

    static bool is_told_by_note(int code, const Node& weld) { // that a plate is gone
        const auto* feature = OM::find_as<FEATURE_RECORD>(weld.GetWeldObject().tag);
        return code == Fault::no_connected_faces && feature && !feature->AskDiagnostics().empty();
    }
    void add(const Node& node, const Node& weld, const std::string& place) {
        const NodeStatus status = node.GetWeldStatusOfNode();
        // A node that has passed ends the walk, so a child is told only if each node above it has
        // not passed.
        if (status == NodeStatus::passed) return;
        if (const int code = node.GetErrorCode(); code && !is_told_by_note(code, weld)) {
            const std::string& message = node.GetErrorMessage();
            const std::string text = place + (status == NodeStatus::failed ? ": failed " : ": warning ") +
                                     std::to_string(code) + ": " + (message.empty() ? ERROR_decode(code) : message);
            // The text holds the place but not the weld, so equal problems of different welds meet
            // here. Three welds with the same text give one message, with the first name and "and
            // 2 more".
            if (const auto known = std::ranges::find(m_all, text, &Problem::text); known != m_all.end())
                ++known->others;
            else
                m_all.push_back({weld.GetName(), text});
        }
        for (const Node* child : node.GetChildren()) add(*child, weld, place + ", " + child->GetName());
    }

    std::vector<Problem> m_all;
};
} // namespace

// A node is noted before its children, and try_emplace keeps the first entry, so a weld that
// occurs twice leads to the upper or earlier node. The map holds tags, which FindIn turns back
// into nodes.
static void note_nodes(std::unordered_map<tag_t, tag_t>& of_weld, Node& node) {
    if (const tag_t weld = node.GetWeldObject().tag) of_weld.try_emplace(weld, node.ask_tag());
    for (Node* child : node.GetChildren()) note_nodes(of_weld, *child);
}

void Tree::PerformAnalysis(tag_list welds) {
    // The old tree goes first, so a call without welds leaves an empty one.
    CleanAnalysis();
    if (welds.empty()) return;
    try {
        const std::vector<FoundWeld> found = find_faces(std::move(welds));
        ListBySets(found);
        ListOneByOne(found);
        NodesOfWelds nodes;
        // Index 0 belongs to the list by sets and 1 to the list of points. FindIn picks the map by
        // the same rule.
        for (Node* n : m_featureListNodes) note_nodes(nodes[0], *n);
        for (Node* n : m_pointListNodes) note_nodes(nodes[1], *n);
        set(m_nodesOfWelds, std::move(nodes));
        Problems problems;
        for (const Node* weld : m_pointListNodes) problems.add(*weld);
        problems.tell();
    } catch (...) {
        // A search that ends halfway must not leave lists without their maps.
        CleanAnalysis();
        throw;
    }
}
// The maps and the record of saved welds belong to the nodes that are destroyed here, so they go
// too. m_written stays, and AskWrittenWelds still answers for the last commit.
void Tree::CleanAnalysis() {
    for (Nodes* list : {&m_featureListNodes, &m_pointListNodes}) {
        for (Node* n : *list) OM::destroy(n);
        set(*list, Nodes{});
    }
    set(m_nodesOfWelds, NodesOfWelds{});
    set(m_settled, std::vector<OM::Ref<FEATURE_RECORD>>{});
}

// ---- questions ----------------------------------------------------------------------------------------------------

static Node* find_below(const Tree::Nodes& list, tag_t t, tag_t weld) {
    for (Node* top : list)
        if (!weld || top->GetWeldObject().tag == weld)
            if (Node* found = top->FindNodeByQvTag(t)) return found;
    return nullptr;
}
// A feature is looked up in the map; a collector, face or edge needs the walk. The list is told by
// its address, so a caller must pass the member itself and not a copy.
Node* Tree::FindIn(const Nodes& list, tag_t t) const {
    if (!t) return nullptr;
    if (!OM::find_as<FEATURE_RECORD>(t)) return find_below(list, t, 0);
    const auto& nodes = m_nodesOfWelds[&list == &m_pointListNodes];
    const auto known = nodes.find(t);
    return known == nodes.end() ? nullptr : OM::find_as<Node>(known->second);
}
Node* Tree::FindNodeByQvTag(tag_t t, tag_t weld) const {
    return t && weld ? find_below(ActiveList(), t, weld) : FindIn(ActiveList(), t);
}

tag_list Tree::GetFaces(tag_t weld) const {
    tag_list out;
    if (const Node* node = FindNodeByQvTag(weld))
        for (const Face* f : node->ChildrenOf<Face>()) out.push_back(f->GetCollector()->ask_tag());
    return out;
}
template <class T> SC_collector* Tree::CollectorOf(tag_t weld, int index) const {
    // The index starts at 0 and counts children of type T only. With a face, an edge and a face
    // set, face index 1 is the third child. Reorder counts differently: its indices run over all
    // children.
    const Node* node = FindNodeByQvTag(weld);
    const auto children = node ? node->ChildrenOf<T>() : std::vector<T*>{};
    return index >= 0 && index < std::ssize(children) ? children[static_cast<std::size_t>(index)]->GetCollector()
                                                      : nullptr;
}
SC_collector* Tree::GetFaceNodeCollector(tag_t weld, int index) const { return CollectorOf<Face>(weld, index); }
SC_collector* Tree::GetEdgeNodeCollector(tag_t weld, int index) const { return CollectorOf<Edge>(weld, index); }

// A missing set raises an error instead of counting as empty, so that callers can tell the two
// apart.
static bool is_empty(const SC_collector* c, const std::string& what, int index) {
    if (!c)
        ERROR_raise(Fault::no_such_face_set,
                    "The finder's tree has no " + what + " set " + std::to_string(index) + " of this weld");
    return c->IsEmpty();
}
bool Tree::IsFaceNodeEmpty(tag_t weld, int index) const {
    return is_empty(CollectorOf<Face>(weld, index), "face", index);
}
bool Tree::IsEdgeNodeEmpty(tag_t weld, int index) const {
    return is_empty(CollectorOf<Edge>(weld, index), "edge", index);
}

Warnings Tree::GetWarningMessage() const {
    Warnings warnings;
    for (const Node* n : ActiveList()) n->GetWarningMessage(warnings);
    return warnings;
}
bool Tree::IsAllPointDataDeleted() const {
    // Without this test an empty tree would count as deleted, because all_of is true for no nodes.
    return !m_pointListNodes.empty() &&
           std::ranges::all_of(m_pointListNodes, [](const Node* n) { return n->IsDeleted(); });
}
bool Tree::IsAnyNodeMarkedForProcessing() const {
    return std::ranges::any_of(ActiveList(), [](const Node* n) { return n->Display(FinderFilter::Saved); });
}

// ---- edits --------------------------------------------------------------------------------------------------------

template <class F> void Tree::InBothLists(tag_t node, F&& f) {
    for (const Nodes* list : {&m_featureListNodes, &m_pointListNodes})
        if (Node* found = FindIn(*list, node)) f(*found);
}

// The parent is fitted last, once the node has its new mark. The other edits of marks keep this
// order.
void Tree::SaveNode(tag_t node) {
    InBothLists(node, [](Node& n) {
        n.SetNodeAsSaved();
        n.FitParentMark();
    });
}
// The marks of a row share its plates, so with one of them in doubt the row takes no others. A mark that has lost its
// plate takes none from the rest.
static FEATURE_RECORD* row_of(const Node& mark) {
    // Null for what has no weld parameters, such as a node without a weld, and for mirrored welds.
    // Those are judged alone.
    const auto* weld = parms_of<Weld::WeldParms>(OM::find_as<FEATURE_RECORD>(mark.GetWeldObject().tag));
    return weld && !weld->IsMirrored() ? weld->AskMaster() : nullptr;
}
static bool needs_no_other_plate(const Node& mark, FEATURE_RECORD& row) {
    const auto* weld = dynamic_cast<const WeldNode*>(&mark);
    // Asks whether the sets of this mark, taken as found, lie on what the row itself has picked.
    // If so, saving the mark brings no new plate into the row.
    return weld && Weld::LiesOnItsOwnPicks({{}, &row, weld->CollectSets(), true});
}
// The doubts are collected over the whole list before the first mark is set, because a later mark
// can hold back an earlier one. With A, B and C in one row, A passing the filter, B not, and C
// failed, B puts the row in doubt and C does not count. A is then saved only if it needs no other
// plate.
void Tree::SaveAllTree() {
    const auto has_failed = [](const Node* n) { return n->Display(FinderFilter::Failed); };
    std::set<FEATURE_RECORD*> rows_in_doubt;
    for (const Node* n : m_pointListNodes)
        if (!has_failed(n) && !n->Display(m_filter)) rows_in_doubt.insert(row_of(*n));
    // Without this, one weld without a row that the filter leaves out would hold back all others
    // without a row.
    rows_in_doubt.erase(nullptr);
    const auto may_be_saved = [&](const Node& n) {
        FEATURE_RECORD* const row = row_of(n);
        return !rows_in_doubt.contains(row) || needs_no_other_plate(n, *row);
    };
    for (const Nodes* list : {&m_featureListNodes, &m_pointListNodes})
        for (Node* n : *list)
            if (!has_failed(n) && n->Display(m_filter) && may_be_saved(*n)) n->SetNodeAsSaved();
}
// Only marks the node. The weld itself goes when Commit collects the deletions.
void Tree::DeleteNode(tag_t node) {
    InBothLists(node, [](Node& n) {
        n.SetNodeAsModified();
        n.SetNodeAsDeleted();
        n.FitParentMark();
    });
}
void Tree::ClearMarking(tag_t node) {
    InBothLists(node, [](Node& n) {
        n.ClearNodeMarking();
        n.FitParentMark();
    });
}
void Tree::RequiredFaceNode(tag_t node, bool required) {
    InBothLists(node, [&](Node& n) {
        // Nodes that do not allow an optional set are left alone, so a set that the weld needs
        // cannot be made optional here.
        if (n.IsFaceNode() && n.GetAllowOptional()) n.SetOptional(!required);
    });
}

template <class T> void Tree::Reassign(tag_t weld, tag_t node, const SC_collector& picked) {
    Node* const found = FindNodeByQvTag(node, weld);
    if (auto* fitting = dynamic_cast<T*>(found)) fitting->Reassign(picked);
    if (found) found->SetNodeAsModified();
}
void Tree::ReassignFaceNode(tag_t weld, tag_t node) { Reassign<Face>(weld, node, *m_reassignFace); }
void Tree::ReassignEdgeNode(tag_t weld, tag_t node) { Reassign<Edge>(weld, node, *m_reassignEdge); }

// The nodes of the same weld, or of the welds of the set, follow in the other list.
template <class T> void Tree::Reorder(tag_t weld, int moved, int reference, bool behind) {
    const Node* const parent = FindNodeByQvTag(weld);
    // A set as `weld` reaches its own node and those of its welds; a weld reaches its own nodes.
    if (!parent || !parent->GetWeldObject() || moved == reference) return;
    OM::Set welds;
    welds.insert(weld);
    for (const FEATURE_RECORD* f : Weld::WeldsOf(*parent->GetWeldObject())) welds.insert(f->ask_tag());

    // A negative index becomes a very large number here, so the range check in `fits` turns it
    // down as well.
    const auto from = static_cast<std::size_t>(moved), to = static_cast<std::size_t>(reference);
    for (const Nodes* list : {&m_featureListNodes, &m_pointListNodes})
        for (Node* n : *list) {
            if (!welds.contains(n->GetWeldObject().tag)) continue;
            const std::vector<Node*> children = n->GetChildren();
            const auto fits = [&](std::size_t i) { return i < children.size() && dynamic_cast<T*>(children[i]); };
            // Both places must hold a child of type T, so a face set never moves among edges or
            // member welds. A node with fewer children is skipped, and the others still move.
            if (fits(from) && fits(to)) n->MoveChild(from, to, behind);
        }
}
void Tree::ReorderAfterFaceNode(tag_t weld, int moved, int other) { Reorder<Face>(weld, moved, other, true); }
void Tree::ReorderBeforeFaceNode(tag_t weld, int moved, int other) { Reorder<Face>(weld, moved, other, false); }
void Tree::ReorderAfterEdgeNode(tag_t weld, int moved, int other) { Reorder<Edge>(weld, moved, other, true); }
void Tree::ReorderBeforeEdgeNode(tag_t weld, int moved, int other) { Reorder<Edge>(weld, moved, other, false); }

// What is not a weld comes back unchecked, which is why CenterNode asks again whether it can be
// displayed. For a weld the first displayable one counts, in the order solid, body, point; 0 means
// that there is none.
static tag_t shown_for(tag_t t) {
    const auto* f = OM::find_as<FEATURE_RECORD>(t);
    const auto* weld = parms_of<Weld::WeldParms>(f);
    if (!weld) return t;
    for (const tag_t shown :
         {Weld::Utils::ConnectionFinderGetBodyOfWeldSolid(f), FREC_ask_body_eid(*f), weld->AskPoint()})
        if (shown && RM_is_entity_displayable(shown)) return shown;
    return 0;
}
static std::optional<Point3> display_point(tag_t t) {
    if (es0017(t) == EntityForm::point) return ES_ask_coordinates_of_point(t);
    const auto corners = BBOX_ask_corners(t);
    if (!corners) return std::nullopt;
    // The sum of two opposite corners is twice the middle. The box is in kernel units and the view
    // is not, hence the scale: with corners at 0.002 and 0.006 and a factor of 0.001, the result
    // is 0.008 * 500 = 4.
    const Vector3 twice = (corners->front() - Point3{}) + (corners->back() - Point3{});
    return Point3{} + twice * (0.5 / PART_ask_bv_scale_factors(CONTEXT_ask_root_part()).to_kernel);
}
void Tree::CenterNode(tag_t weld) const {
    const tag_t shown = shown_for(weld);
    if (!shown || !RM_is_entity_displayable(shown)) return;
    const auto point = display_point(DIEDES_UTILS_OCC_ask_occ_of_tag(shown));
    if (!point)
        mtStatusAreaImmediate(nat110("Unable to find a display point"));
    else if (!VIEW_pan_to(*point))
        mtStatusAreaImmediate(nat110("Unable to reposition this view"));
}

// ---- the commit ---------------------------------------------------------------------------------------------------

int Tree::validate_nothrow() {
    for (const Node* n : ActiveList())
        if (const int code = n->IsValid()) return code;
    return 0;
}
// Repeats the checks of validate_nothrow in the same order, so the first node with this code is
// the one at which that stopped.
std::string Tree::WhatIsWrong(int code) const {
    for (const Node* n : ActiveList())
        if (n->IsValid() == code) return n->GetName() + ": " + ERROR_decode(code);
    return {};
}

namespace {
class Abortable { // it lifts one lock, so that the user can stop a long commit between two welds
  public:
    // A lock of 2 becomes 1 and still holds. A lock of 1 becomes 0, and a stop asked for earlier
    // is cleared so that it does not end this commit. The destructor puts the old count back,
    // after an exception too.
    Abortable() {
        if (m_lock > 0) ABORT_set_lock(m_lock - 1);
        if (ABORT_ask_lock() == 0) ABORT_clear();
    }
    ~Abortable() { ABORT_set_lock(m_lock); }
    Abortable(const Abortable&) = delete;

  private:
    const int m_lock = ABORT_ask_lock();
};
} // namespace

// The search looks closer than an update does. Whatever it notes goes with the next build.
static bool has_lost_plates(const Tree::Node& weld) {
    return std::ranges::any_of(weld.GetChildren(), [](const Tree::Node* plate) {
        return plate->GetErrorCode() == Fault::face_too_far || plate->GetErrorCode() == Fault::no_connected_faces;
    });
}

std::vector<Weld::FinderFailure> Tree::Commit() {
    const Abortable abortable;
    std::vector<FEATURE_RECORD*> deleted;
    // CollectDeletions can also mark a set whose children are all deleted, so it has to run before
    // the saves are collected.
    for (Node* n : ActiveList() | std::views::reverse) n->CollectDeletions(deleted);
    Weld::DeleteWelds(deleted);

    Weld::FinderSaves saves{{}, {}, m_updateCoordinateSystem};
    for (const Node* n : ActiveList()) n->CollectSaves(saves);
    const Weld::FinderOutcome outcome = Weld::SaveWelds(saves);
    set(m_written, std::vector<OM::Ref<FEATURE_RECORD>>(outcome.written.begin(), outcome.written.end()));
    // After two good commits that wrote A and then B, m_written holds B and m_settled holds A and
    // B. A failed commit leaves m_settled as it was.
    if (outcome.failures.empty()) { // else all is taken back
        auto settled = m_settled;
        settled.insert(settled.end(), m_written.begin(), m_written.end());
        set(m_settled, std::move(settled));
    }
    // Runs after m_settled is updated, because HasSaved reads it: a weld that has just been saved
    // gets no note from the older search.
    for (const Node* n : m_pointListNodes)
        if (auto* weld = OM::find_as<FEATURE_RECORD>(n->GetWeldObject().tag);
            weld && !HasSaved(weld->ask_tag()) && PDM_is_shown_whole(weld->ask_tag()))
            Weld::Utils::NoteOffPlates(*weld, has_lost_plates(*n));
    PN_refresh_part_navigator();
    return outcome.failures;
}
// The nodes are found by their tags, so this must come before a new analysis destroys them. The
// marks go in both lists, but the failure is noted at the node that asked for the save.
void Tree::NoteFailures(std::span<const Weld::FinderFailure> failures) {
    for (const auto& [nodes, code, weld, text] : failures)
        for (const tag_t t : nodes) {
            Node& node = *OM::find_as<Node>(t);
            ClearMarking(node.GetWeldObject().tag);
            node.NoteFailedCommit(code, weld + ": " + text);
        }
}
bool Tree::HasSaved(tag_t weld) const { return std::ranges::count(m_settled, weld, &OM::Ref<FEATURE_RECORD>::tag); }
tag_list Tree::AskWrittenWelds() const { return OM::living_tags(m_written); }
} // namespace KYR::WeldJA
