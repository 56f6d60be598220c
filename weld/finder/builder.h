// The command that finds for many welds what they join now, lets users correct the result, and gives it to the welds.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/finder/nodes.h"

namespace KYR::WeldJA {
// The result of one search, listed twice: by sets of welds and weld by weld. One of the lists is the one that counts
// for a commit; marks are set in both.
class ConnectionFinderBuilder : public JAX_BASE_BUILDER {
    using Nodes = std::vector<OM::Owned<ConnectionFinderNodeObject>>;
    OM_BEGIN(ConnectionFinderBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.ConnectionFinderBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SC_collector>, ReassignFace, m_reassignFace)
    OM_MEMBER(2, Nodes, m_featureListNodes)
    OM_MEMBER(3, Nodes, m_pointListNodes)
    OM_ATTRIBUTE(5, FinderFilter, Filter, m_filter)
    OM_ATTRIBUTE(6, bool, ListFeatureSet, m_listFeatureSet, true)
    OM_ATTRIBUTE(7, bool, UpdateCoordinateSystem, m_updateCoordinateSystem, true)
    OM_END
  public:
    void InitCreate(PART_part*);
    void Analyse(const std::vector<tag_t>& welds); // a new tree
    int validate_nothrow() override;
    int Commit();

    // Nodes go by the tag of their weld, set, collector or of one of their faces. An unknown one changes nothing.
    void SaveNode(tag_t node);
    void SaveAllTree(); // what passes the filter and has not failed
    void DeleteNode(tag_t node);
    void ClearMarking(tag_t node);
    void ClearAllTree();
    void RequiredFaceNode(tag_t node, bool required);
    void ReassignFaceNode(tag_t weld, tag_t node);
    void ReorderAfterFaceNode(tag_t weld, int moved, int reference);
    void ReorderBeforeFaceNode(tag_t weld, int moved, int reference);

    tag_list GetFaces(tag_t weld) const;                            // the collectors of its face sets
    SC_collector* GetFaceNodeCollector(tag_t weld, int face) const; // null: there is none
    bool IsFaceNodeEmpty(tag_t weld, int face) const;               // 3190020: there is none

  private:
    struct Place {
        ConnectionFinderNodeObject *weld, *node; // the same for the node of a weld
    };
    static std::optional<Place> Find(const Nodes&, tag_t node);
    template <class F> void InBothLists(tag_t node, F&&);
    const Nodes& ActiveList() const { return m_listFeatureSet ? m_featureListNodes : m_pointListNodes; }
    void Reorder(tag_t weld, int moved, int reference, bool behind);
};

class ConnectedFaceFinderBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(ConnectedFaceFinderBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.ConnectedFaceFinderBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, RetainedWelds, m_retainedWelds)
    OM_ATTRIBUTE(1, OM::Owned<ConnectionFinderBuilder>, ConnectionFinder, m_connectionFinder)
    OM_MEMBER(2, bool, m_listFeatureSet, true)
    OM_ATTRIBUTE(3, bool, FeaturesAdded, m_featuresAdded) // more welds were looked at than were picked
    OM_END
  public:
    void InitCreate(PART_part*, const tag_list& welds = {}); // with welds: the tree is there at once
    void PerformAnalysis();                                  // of the retained welds

    bool GetListFeatureSet() const { return m_listFeatureSet; }
    void SetListFeatureSet(bool);

    int validate_nothrow() override { return m_connectionFinder->validate_nothrow(); }
    int commit_feature(FEATURE_RECORD*&) override { return m_connectionFinder->Commit(); }
};
} // namespace KYR::WeldJA
