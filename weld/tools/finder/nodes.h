// The tree in which users review what the finder found: what all of its nodes share. Every change follows the undo.
//
//     set of welds                       weld
//         face set 1, 2, ...                 face set (or edge set) 1, 2, ...
//         weld point
//             its view of face set 1, 2, ...
#pragma once
#include "host/builder/sc_collector.h"
#include "host/jam/types.h"
#include "host/system/text.h"
#include "weld/tools/finder/commit.h"
#include <set>

JA_NEW_ENUM(KYR::WeldJA, FinderFilter, "QVOpen.Weld.ConnectionFinderBuilder.FilterTypes", All, Passed, Warning, Failed,
            Saved, NotSaved, Deleted)

namespace KYR::WeldJA {
enum class NodeStatus { passed, warning, failed };
using Warnings = std::set<std::string, STR_collating_less>;

class ConnectionFinderNodeObject : public OM::TaggedObject {
  public:
    using Node = ConnectionFinderNodeObject;
    OM_BEGIN(ConnectionFinderNodeObject, TaggedObject)
    OM_MEMBER(4, std::vector<OM::Owned<ConnectionFinderNodeObject>>, m_children)
    OM_ATTRIBUTE(5, OM::Ref<FEATURE_RECORD>, WeldObject, m_weldObject) // null: a face set, or the weld was deleted
    OM_MEMBER(6, NodeStatus, m_faceEdgeStatus)
    OM_MEMBER(7, bool, m_modified)
    OM_MEMBER(8, bool, m_saved)
    OM_MEMBER(9, bool, m_deleted)
    OM_MEMBER(10, int, m_errorCode)
    OM_ATTRIBUTE(11, std::string, ErrorMessage, m_errorMessage) // where the text of the code says too little
    OM_ATTRIBUTE(12, int, NodeIndex, m_nodeIndex)               // from 1, among those of its kind, as they were made
    OM_ATTRIBUTE(14, int, CollectionType, m_collectionType)     // the kind of its welds
    OM_ATTRIBUTE(15, bool, StateExpanded, m_stateExpanded)      // these three are for whoever shows the tree
    OM_ATTRIBUTE(16, bool, StateSelected, m_stateSelected)
    OM_ATTRIBUTE(17, bool, InvokingNode, m_invokingNode)
    OM_ATTRIBUTE(18, bool, AllowOptional, m_allowOptional, true)
    OM_ATTRIBUTE(19, bool, Optional, m_optional) // a face set that may stay empty
    OM_ATTRIBUTE(21, int, Group, m_group)        // welds between the same parts share it; 0: nothing to compare with
    OM_ATTRIBUTE(22, bool, AllowMultiPartFaceSelection, m_allowMultiPartFaceSelection)
    OM_PUBLIC
    // ---- the tree
    Node* FindNodeParent() const { return dynamic_cast<Node*>(ask_owner()); }
    std::vector<Node*> GetChildren() const { return {m_children.begin(), m_children.end()}; }
    template <class T> std::vector<T*> ChildrenOf() const {
        std::vector<T*> out;
        for (Node* child : m_children)
            if (auto* t = dynamic_cast<T*>(child)) out.push_back(t);
        return out;
    }
    void MoveChild(std::size_t moved, std::size_t reference, bool behind);
    Node* FindNodeByQvTag(tag_t); // itself or the first one below it; null: none
    virtual bool IsFaceNode() const { return false; }

    // ---- what it shows
    virtual std::string GetName() const = 0;
    virtual tag_t GetWeldObjectOrQvEntity() const { return OM_ask_object_tag(m_weldObject); }
    virtual NodeStatus GetWeldStatusOfNode() const; // the worst of itself and its children
    virtual int GetErrorCode() const { return m_errorCode; }
    void GetWarningMessage(Warnings&) const; // edits that a commit would lose
    bool Display(FinderFilter) const;

    // ---- marks: saved or deleted, for the node and all below it; modified, for the node and all above it
    bool IsSaved() const { return m_saved; }
    bool IsDeleted() const { return m_deleted; }
    bool IsMarked() const { return m_saved || m_deleted; }
    bool IsModified() const { return m_modified; }
    void SetNodeAsSaved() { mark_all(true, false); }
    void SetNodeAsDeleted() { mark_all(false, true); }
    void ClearNodeMarking() { mark_all(false, false); }
    void SetNodeAsModified();
    void FitParentMark(); // after its own has changed: a set is saved for its welds, and deleted only with all of them

    // ---- the commit
    virtual int IsValid() const { return 0; }                       // or why it cannot be saved
    virtual void CollectDeletions(std::vector<FEATURE_RECORD*>&) {} // what its marks ask for
    virtual void CollectSaves(Weld::FinderSaves&) const {}
    void NoteFailedCommit(int code, const std::string& text);

  protected:
    template <class T> T& AddChild(int index) {
        T& child = *OM::create<T>(ask_part());
        set_at(m_children, m_children.size(), OM::Owned<Node>(&child));
        child.SetNodeIndex(index);
        return child;
    }
    virtual bool StandsFor(tag_t t) const { return m_weldObject && m_weldObject.tag == t; }
    void Report(NodeStatus, int code); // keeps the worst that it was told, and of equally bad ones the highest code
    void ForgetReports();

  private:
    void mark(bool saved, bool deleted);
    void mark_all(bool saved, bool deleted);
};
} // namespace KYR::WeldJA
