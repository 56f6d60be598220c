// The result of one search for connected faces, for users to review, correct and commit.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/om/unstored.h"
#include "weld/tools/finder/weld_nodes.h"
#include <unordered_map>

namespace KYR::WeldJA {
// The tree of the finder lists the welds twice: by their sets, and one by one. Only the active list counts for
// questions and the commit; marks are set in both.
class ConnectionFinderBuilder : public JAX_BASE_BUILDER {
  public:
    using Node = ConnectionFinderNodeObject;
    using Nodes = std::vector<OM::Owned<Node>>;
    using NodesOfWelds = OM::Unstored<std::array<std::unordered_map<tag_t, tag_t>, 2>>; // of either list
    OM_BEGIN(ConnectionFinderBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.ConnectionFinderBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SC_collector>, ReassignFace, m_reassignFace)
    OM_ATTRIBUTE(1, OM::Owned<SC_collector>, ReassignEdge, m_reassignEdge)
    OM_MEMBER(2, Nodes, m_featureListNodes)
    OM_MEMBER(3, Nodes, m_pointListNodes)
    OM_MEMBER(4, std::vector<OM::Ref<FEATURE_RECORD>>, m_written)
    OM_MEMBER(10, std::vector<OM::Ref<FEATURE_RECORD>>, m_settled) // written by any commit since the search
    OM_MEMBER(8, NodesOfWelds, m_nodesOfWelds)
    OM_ATTRIBUTE(5, FinderFilter, Filter, m_filter)
    OM_ATTRIBUTE(6, bool, ListFeatureSet, m_listFeatureSet, true)
    OM_ATTRIBUTE(7, bool, UpdateCoordinateSystem, m_updateCoordinateSystem, true)
    OM_ATTRIBUTE(9, bool, AllowLocalJaSetting, m_allowLocalJaSetting) // scripts may choose the list here
    OM_PUBLIC
    void InitCreate(PART_part*);
    void cascade_destroy() override;

    // A new tree of the weld features. After an error, which is raised, it is empty.
    void PerformAnalysis(tag_list welds);
    void CleanAnalysis();
    const Nodes& GetFeatureListNodes() const { return m_featureListNodes; }
    const Nodes& GetPointListNodes() const { return m_pointListNodes; }
    const Nodes& ActiveList() const { return m_listFeatureSet ? m_featureListNodes : m_pointListNodes; }

    // ---- edits. A node goes by its weld or set, its collector, or a face or edge in that; the first one that fits is
    // meant. An unknown node or index changes nothing.
    void SaveNode(tag_t node);
    void SaveAllTree(); // what passes the filter and has not failed
    void DeleteNode(tag_t node);
    void ClearMarking(tag_t node);
    void RequiredFaceNode(tag_t node, bool required);
    void ReassignFaceNode(tag_t weld, tag_t node); // takes what ReassignFace holds; weld 0: of whichever weld
    void ReassignEdgeNode(tag_t weld, tag_t node);
    void ReorderAfterFaceNode(tag_t weld, int moved, int reference);
    void ReorderBeforeFaceNode(tag_t weld, int moved, int reference);
    void ReorderAfterEdgeNode(tag_t weld, int moved, int reference);
    void ReorderBeforeEdgeNode(tag_t weld, int moved, int reference);
    void CenterNode(tag_t weld) const; // in the view

    // ---- questions
    Node* FindNodeByQvTag(tag_t, tag_t weld = 0) const;              // `weld`: only in the top node of this one
    tag_list GetFaces(tag_t weld) const;                             // the collectors of its face sets
    SC_collector* GetFaceNodeCollector(tag_t weld, int index) const; // null: there is none
    SC_collector* GetEdgeNodeCollector(tag_t weld, int index) const;
    bool IsFaceNodeEmpty(tag_t weld, int index) const; // 3190020: there is none
    bool IsEdgeNodeEmpty(tag_t weld, int index) const;
    Warnings GetWarningMessage() const;
    bool IsAllPointDataDeleted() const;
    bool IsAnyNodeMarkedForProcessing() const;

    // ---- the commit, under the undo mark of the command
    int validate_nothrow() override;
    std::string WhatIsWrong(int code) const override;
    std::vector<Weld::FinderFailure> Commit();               // with any of them the command must be rolled back,
    void NoteFailures(std::span<const Weld::FinderFailure>); // and then their nodes are failed and not marked
    tag_list AskWrittenWelds() const;                        // by the last commit
    bool HasSaved(tag_t weld) const;                         // in any since the search

  private:
    template <class T> T& AddNode(Nodes&);
    void ListBySets(std::span<const FoundWeld>);
    void ListOneByOne(std::span<const FoundWeld>);
    Node* FindIn(const Nodes&, tag_t) const;
    template <class F> void InBothLists(tag_t node, F&&);
    template <class T> void Reassign(tag_t weld, tag_t node, const SC_collector&);
    template <class T> void Reorder(tag_t weld, int moved, int reference, bool behind);
    template <class T> SC_collector* CollectorOf(tag_t weld, int index) const;
};
} // namespace KYR::WeldJA
