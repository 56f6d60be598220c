// The leaves of the finder's tree: what a weld lies on, one node for each plate.
#pragma once
#include "weld/base/plates/records.h"
#include "weld/tools/finder/nodes.h"

namespace KYR::WeldJA {
// Faces or edges in a collector of the node's own, which users may look into; a commit gives them to the weld.
class CollectorNode : public ConnectionFinderNodeObject {
  public:
    virtual SC_collector* GetCollector() const = 0;
    tag_list AskObjects() const; // as the displayed assembly shows them

    void AddAndUpdateStatus(tag_t face_or_edge, NodeStatus, int code); // 0: none was found, so the node has failed
    void Reassign(const SC_collector& picked);                         // nothing picked: the node has failed
    bool IsAsFound();                                                  // nobody has reassigned it, in either list
    // A set's node and those of its welds in the other list. When one is reassigned the others follow: the welds take
    // what the set has, the set takes all that its welds have.
    void Associate(CollectorNode&);
    void AddView(Node& limited); // it takes the status of this node once that was reassigned

    tag_t GetWeldObjectOrQvEntity() const override; // its first object, else the collector
    NodeStatus GetWeldStatusOfNode() const override;
    int IsValid() const override;

  protected:
    using Links = std::vector<OM::Ref<Node>>;
    virtual Links& Views() = 0;
    virtual Links& Associated() = 0;
    bool StandsFor(tag_t) const override; // the collector, or an object in it
    void Add(tag_t);
    virtual bool Accepts(tag_t /*object*/, tag_t /*first*/) const { return true; }

  private:
    void Take(const tag_list&);
};

class ConnectionFinderNodeObjectFace : public CollectorNode {
    OM_BEGIN(ConnectionFinderNodeObjectFace, CollectorNode)
    OM_MEMBER(0, OM::Owned<SC_collector>, m_faceSet)
    OM_MEMBER(1, Links, m_limitedFace)
    OM_MEMBER(2, Links, m_associatedFaces)
    OM_PUBLIC
    void Fill(const WELD_ADV_face_set&);
    void AppendFaces(const WELD_ADV_face_set&); // those of one more weld of its set

    SC_collector* GetCollector() const override { return m_faceSet; }
    bool IsFaceNode() const override { return true; }
    std::string GetName() const override;

  protected:
    Links& Views() override { return m_limitedFace; }
    Links& Associated() override { return m_associatedFaces; }
    bool Accepts(tag_t face, tag_t first) const override;
};

class ConnectionFinderNodeObjectEdge : public CollectorNode {
    OM_BEGIN(ConnectionFinderNodeObjectEdge, CollectorNode)
    OM_MEMBER(0, OM::Owned<SC_collector>, m_edgeSet)
    OM_MEMBER(1, Links, m_limitedEdge)
    OM_MEMBER(2, Links, m_associatedEdges)
    OM_PUBLIC
    void Fill(const WELD_ADV_face_set&); // the weld says which edges of these faces it takes

    SC_collector* GetCollector() const override { return m_edgeSet; }
    std::string GetName() const override;

  protected:
    Links& Views() override { return m_limitedEdge; }
    Links& Associated() override { return m_associatedEdges; }
};

// How one weld of a set sees a node of the set: the faces are those of the set, the status may be the weld's own.
class ViewNode : public ConnectionFinderNodeObject {
  public:
    virtual CollectorNode* GetTrueNode() const = 0;
    virtual void FollowTrueNode() = 0; // in status and code, from now on

    std::string GetName() const override { return GetTrueNode()->GetName(); }
    tag_t GetWeldObjectOrQvEntity() const override { return GetTrueNode()->GetWeldObjectOrQvEntity(); }
    NodeStatus GetWeldStatusOfNode() const override;
    int GetErrorCode() const override;

  protected:
    virtual bool Follows() const = 0;
};

class ConnectionFinderNodeObjectLimitedFace : public ViewNode {
    OM_BEGIN(ConnectionFinderNodeObjectLimitedFace, ViewNode)
    OM_MEMBER(0, OM::Ref<ConnectionFinderNodeObjectFace>, m_trueFace)
    OM_MEMBER(1, bool, m_errorCodeFromTrueFace, true)
    OM_PUBLIC
    void Fill(ConnectionFinderNodeObjectFace& of_set, const WELD_ADV_face_set* own); // null: the weld has none to match
    CollectorNode* GetTrueNode() const override { return m_trueFace; }
    void FollowTrueNode() override { set(m_errorCodeFromTrueFace, true); }

  protected:
    bool Follows() const override { return m_errorCodeFromTrueFace || m_trueFace->GetOptional(); }
};

class ConnectionFinderNodeObjectLimitedEdge : public ViewNode {
    OM_BEGIN(ConnectionFinderNodeObjectLimitedEdge, ViewNode)
    OM_MEMBER(0, OM::Ref<ConnectionFinderNodeObjectEdge>, m_trueEdge)
    OM_MEMBER(1, bool, m_errorCodeFromTrueEdge, true)
    OM_PUBLIC
    void Fill(ConnectionFinderNodeObjectEdge& of_set);
    CollectorNode* GetTrueNode() const override { return m_trueEdge; }
    void FollowTrueNode() override { set(m_errorCodeFromTrueEdge, true); }

  protected:
    bool Follows() const override { return m_errorCodeFromTrueEdge; }
};
} // namespace KYR::WeldJA
