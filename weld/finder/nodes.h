// What the finder found, as a tree for review: a node for each weld or set of welds, and below it one for each of its
// face sets.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/feature/record.h"
#include "host/jam/types.h"
#include "weld/finder/connected_faces.h"

JA_NEW_ENUM(KYR::WeldJA, FinderFilter, "QVOpen.Weld.ConnectionFinderBuilder.FilterTypes", All, Passed, Warning, Failed,
            Saved, NotSaved, Deleted)

namespace KYR::WeldJA {
class ConnectionFinderNodeObjectFace;
enum class NodeStatus { passed, warning, failed };
enum class NodeMark { none, save, remove }; // what a commit does with the weld

class ConnectionFinderNodeObject : public OM::TaggedObject {
    OM_BEGIN(ConnectionFinderNodeObject, TaggedObject)
    OM_MEMBER(4, std::vector<OM::Owned<ConnectionFinderNodeObjectFace>>, m_faces)
    OM_ATTRIBUTE(5, OM::Ref<FEATURE_RECORD>, WeldObject, m_weldObject) // a set, or a weld; null: a face set
    OM_ATTRIBUTE(7, bool, Modified, m_modified)
    OM_ATTRIBUTE(8, NodeMark, Mark, m_mark)
    OM_END
  public:
    void InitCreate(tag_t part, FEATURE_RECORD& weld_object, std::span<const Weld::ConnectedFaces>);

    virtual NodeStatus GetWeldStatusOfNode() const; // the worst of its face sets
    virtual bool StandsFor(tag_t) const;
    virtual int IsValid() const; // 0, or why it cannot be saved
    bool Display(FinderFilter) const;

    std::vector<ConnectionFinderNodeObjectFace*> FaceNodes() const;
    void MoveFaceNode(int from, int to, bool behind); // indexes beyond the end change nothing

    void CommitDelete();
    void CommitSave(bool update_coordinate_system);

  protected:
    virtual std::vector<FEATURE_RECORD*> Welds() const { return {}; } // the first takes the faces, for all
};

class ConnectionFinderNodeObjectFeatureSet : public ConnectionFinderNodeObject {
    OM_BEGIN(ConnectionFinderNodeObjectFeatureSet, ConnectionFinderNodeObject)
    OM_END
  protected:
    std::vector<FEATURE_RECORD*> Welds() const override;
};

class ConnectionFinderNodeObjectPoint : public ConnectionFinderNodeObject { // a weld by itself
    OM_BEGIN(ConnectionFinderNodeObjectPoint, ConnectionFinderNodeObject)
    OM_END
  protected:
    std::vector<FEATURE_RECORD*> Welds() const override { return {m_weldObject}; }
};
class ConnectionFinderNodeObjectFeature : public ConnectionFinderNodeObjectPoint { // one with a body
    OM_BEGIN(ConnectionFinderNodeObjectFeature, ConnectionFinderNodeObjectPoint)
    OM_END
};

// The faces on one side of a weld. The collector holds what a commit gives to the weld.
class ConnectionFinderNodeObjectFace : public ConnectionFinderNodeObject {
    OM_BEGIN(ConnectionFinderNodeObjectFace, ConnectionFinderNodeObject)
    OM_ATTRIBUTE(0, OM::Owned<SC_collector>, FaceSet, m_faceSet)
    OM_ATTRIBUTE(1, int, ErrorCode, m_errorCode) // what is worth a look; 0: nothing
    OM_ATTRIBUTE(2, bool, Optional, m_optional)  // may stay empty
    OM_END
  public:
    void InitCreate(tag_t part, const Weld::ConnectedFaces&);
    void ReassignFaces(const SC_collector&);

    NodeStatus GetWeldStatusOfNode() const override;
    bool StandsFor(tag_t) const override; // the collector, or a face in it
    int IsValid() const override;

  private:
    void Take(std::span<const tag_t> faces, int code);
};
} // namespace KYR::WeldJA
