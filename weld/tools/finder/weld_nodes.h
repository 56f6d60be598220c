// The nodes of the finder's tree that stand for welds and for sets of them.
#pragma once
#include "weld/tools/finder/face_nodes.h"

namespace KYR::WeldJA {
struct FoundWeld {
    WELD_ADV_POINT_s record;
    int group = 0;
    FEATURE_RECORD& Feature() const { return *OM::find_as<FEATURE_RECORD>(record.feature); }
};

class WeldNode : public ConnectionFinderNodeObject {
  public:
    int IsValid() const override;
    void CollectDeletions(std::vector<FEATURE_RECORD*>&) override;
    FaceSets CollectSets() const; // of its face and edge nodes, without those that may be empty and are

  protected:
    void StandFor(FEATURE_RECORD&, const FoundWeld&);
    bool HasSomethingToSave() const;
    Weld::WeldToSave ToSave() const; // on the faces of its nodes
};

// A weld point by itself; the commit rewrites it.
class ConnectionFinderNodeObjectPoint : public WeldNode {
    OM_BEGIN(ConnectionFinderNodeObjectPoint, WeldNode)
    OM_PUBLIC
    void Fill(const FoundWeld&);
    std::string GetName() const override;
    void CollectSaves(Weld::FinderSaves&) const override;
};
// Any other weld by itself; it knows how to take new faces.
class ConnectionFinderNodeObjectFeature : public ConnectionFinderNodeObjectPoint {
    OM_BEGIN(ConnectionFinderNodeObjectFeature, ConnectionFinderNodeObjectPoint)
    OM_PUBLIC
    std::string GetName() const override;
    void CollectSaves(Weld::FinderSaves&) const override;
};

// Points and features as members of a set, whose faces they get.
class ConnectionFinderNodeObjectLimitedPoint : public WeldNode {
    OM_BEGIN(ConnectionFinderNodeObjectLimitedPoint, WeldNode)
    OM_PUBLIC
    void Fill(const FoundWeld&, std::span<ConnectionFinderNodeObjectFace* const> of_set);
    std::string GetName() const override;
    virtual void CollectSave(const Weld::WeldToSave& of_set, Weld::FinderSaves&) const;
};
class ConnectionFinderNodeObjectLimitedFeature : public ConnectionFinderNodeObjectLimitedPoint {
    OM_BEGIN(ConnectionFinderNodeObjectLimitedFeature, ConnectionFinderNodeObjectLimitedPoint)
    OM_PUBLIC
    std::string GetName() const override;
    void CollectSave(const Weld::WeldToSave& of_set, Weld::FinderSaves&) const override;
};

// A weld feature set, or the master of marks. Welds with a body are not listed below it: they all have the same faces.
class ConnectionFinderNodeObjectFeatureSet : public WeldNode {
    OM_BEGIN(ConnectionFinderNodeObjectFeatureSet, WeldNode)
    OM_PUBLIC
    void Fill(FEATURE_RECORD& set, std::span<const FoundWeld* const> welds); // at least one
    std::string GetName() const override;
    void CollectDeletions(std::vector<FEATURE_RECORD*>&) override;
    void CollectSaves(Weld::FinderSaves&) const override;
};
} // namespace KYR::WeldJA
