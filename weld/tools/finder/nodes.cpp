// Statuses, marks and filters of the nodes of the finder's tree.
#include "weld/tools/finder/nodes.h"
#include "weld/base/plates/utilities.h"
#include "weld/tools/finder/weld_nodes.h"
#include <algorithm>

// Keeps what all nodes of the tree share: a status with its code, the marks for saving and
// deleting, and the filters that read them. Reports only ever worsen a node until ForgetReports
// clears them, and a parent's status is worked out from its children when asked for. Changes
// travel upwards, through SetNodeAsModified and FitParentMark, while mark_all goes down.
OM_REGISTER(KYR::WeldJA::ConnectionFinderNodeObject, (1u << 31) + 24, KYR::OM::builder | KYR::OM::abstract_class,
            "KYR::WeldJA::ConnectionFinderNodeObject", 0)

namespace KYR::WeldJA {
using Node = ConnectionFinderNodeObject;

void Node::MoveChild(std::size_t moved, std::size_t reference, bool behind) {
    auto children = m_children;
    const auto child = children[moved], neighbour = children[reference];
    // Erasing shifts the indexes, so the neighbour is looked up again by itself. Moving 0 behind 2
    // in A B C D leaves B C D, then gives B C A D.
    std::erase(children, child);
    children.insert(std::ranges::find(children, neighbour) + behind, child);
    set(m_children, std::move(children));
    SetNodeAsModified();
}

Node* Node::FindNodeByQvTag(tag_t t) {
    if (StandsFor(t)) return this;
    for (Node* child : m_children)
        if (Node* found = child->FindNodeByQvTag(t)) return found;
    return nullptr;
}

// ---- what it shows ------------------------------------------------------------------------------------------------

void Node::Report(NodeStatus status, int code) {
    // Status is compared first, then the code: a warning never replaces a failure, and of two
    // failures the higher code stays.
    if (std::pair(status, code) <= std::pair(m_faceEdgeStatus, m_errorCode)) return;
    set(m_faceEdgeStatus, status);
    set(m_errorCode, code);
}
void Node::ForgetReports() {
    set(m_faceEdgeStatus, NodeStatus::passed);
    set(m_errorCode, 0);
    SetErrorMessage({});
}
void Node::NoteFailedCommit(int code, const std::string& text) {
    // Without this an earlier failure with a higher code would hide the one from the commit.
    ForgetReports();
    Report(NodeStatus::failed, code);
    SetErrorMessage(text);
}

NodeStatus Node::GetWeldStatusOfNode() const {
    NodeStatus worst = m_faceEdgeStatus;
    for (const Node* child : m_children)
        if (worst != NodeStatus::failed) worst = std::max(worst, child->GetWeldStatusOfNode());
    return worst;
}

void Node::GetWarningMessage(Warnings& warnings) const {
    // Leaves out everything below a deleted node as well.
    if (m_deleted) return;
    if (m_modified && !m_saved) warnings.insert(nat110("Node is modified, but not marked to saved."));
    for (const Node* child : m_children) child->GetWarningMessage(warnings);
}

bool Node::Display(FinderFilter filter) const {
    const auto any_member = [this](auto&& is) {
        return std::ranges::any_of(ChildrenOf<ConnectionFinderNodeObjectLimitedPoint>(), is);
    };
    switch (filter) {
    case FinderFilter::Passed:
        return GetWeldStatusOfNode() == NodeStatus::passed;
    case FinderFilter::Warning:
        return GetWeldStatusOfNode() == NodeStatus::warning;
    case FinderFilter::Failed:
        return GetWeldStatusOfNode() == NodeStatus::failed;
    case FinderFilter::Saved:
        return IsMarked() || any_member(&Node::IsMarked);
    case FinderFilter::NotSaved:
        // For such a set its members decide, not its own mark. With one of three members unmarked,
        // it shows under both Saved and NotSaved.
        if (dynamic_cast<const ConnectionFinderNodeObjectFeatureSet*>(this) &&
            !Weld::Utils::ConnectionFinderIsSolidBodyWeld(m_weldObject.tag))
            return any_member([](const Node* n) { return !n->IsMarked(); });
        return !IsMarked();
    case FinderFilter::Deleted:
        return m_deleted || any_member(&Node::IsDeleted);
    default:
        return true;
    }
}

// ---- marks --------------------------------------------------------------------------------------------------------

void Node::mark(bool saved, bool deleted) {
    set(m_saved, saved);
    set(m_deleted, deleted);
}
void Node::mark_all(bool saved, bool deleted) {
    mark(saved, deleted);
    for (Node* child : m_children) child->mark_all(saved, deleted);
}

void Node::SetNodeAsModified() {
    set(m_modified, true);
    // Clears only the node's own failure; warnings stay, and so do failures of its children.
    if (m_weldObject && m_faceEdgeStatus == NodeStatus::failed) ForgetReports(); // another commit may succeed now
    if (Node* parent = FindNodeParent()) parent->SetNodeAsModified();
}

void Node::FitParentMark() {
    Node* const parent = FindNodeParent();
    const bool is_member = dynamic_cast<const ConnectionFinderNodeObjectLimitedPoint*>(this);
    // Marking a node that is no member leaves the parent alone; unmarking it goes on.
    if (!parent || (m_saved && !is_member)) return;
    // Face nodes do not count, as their marks follow the parent's and would keep it marked
    // forever.
    const bool saved = m_saved || std::ranges::any_of(parent->m_children,
                                                      [](const Node* n) { return !n->IsFaceNode() && n->m_saved; });
    const bool spared = is_member && !m_deleted;
    // A marked member marks the parent and its face nodes. An unmarked one never adds a mark: with
    // two members marked, unmarking one changes nothing, and unmarking the second clears them. A
    // member that is not deleted also lifts their deletion.
    const auto fit = [&](Node& n) { n.mark(saved && (m_saved || n.m_saved), n.m_deleted && !spared); };
    fit(*parent);
    for (Node* sibling : parent->m_children)
        if (sibling->IsFaceNode()) fit(*sibling);
}
} // namespace KYR::WeldJA
