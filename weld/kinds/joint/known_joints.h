// The joints that a part has already, and those that the builder has just found: none is made twice.
#pragma once
#include "weld/kinds/joint/builder.h"
#include "weld/kinds/joint/search.h"
#include <map>
#include <set>

namespace KYR::WeldJA {
void DropJoint(JointBuilder&, JointItemBuilder&); // which it has just made

class KnownJoints {
  public:
    KnownJoints(JointBuilder&, Joints::Scene&);
    // Of two joints of the same plates along one line the longer stays, of equal ones the older. One that has lost a
    // plate is known by the other.
    void Check(JointItemBuilder&, const Joints::Path&);
    // Once its plate has other marks, a joint may be found again along the other side of the same contact.
    void DropOtherSides();
    // Where three plates meet in a line, two of them may touch along this line only. They need no joint of their own
    // when those with the others hold them together.
    void DropMereTouches();

  private:
    using Item = JointItemBuilder;
    struct Known {
        tag_t curve;
        Joints::Path path;
        Box3 box;
    };
    void Add(tag_t curve, const Joints::Path&);
    std::vector<const Known*> Along(const Joints::Path&) const; // those that lie on it, and those that it lies on
    tag_list Passing(const Point3&) const;

    bool IsOlder(tag_t curve) const; // than those that are being made
    Joints::Picks PicksAlong(tag_t curve) const;
    const OM::Set& PlatesAlong(tag_t curve);
    bool AreHeldTogether(const OM::Set& plates, const OM::Set& neighbours, const Item& except);
    tag_list JointsBeside(const Item&) const;

    JointBuilder& m_builder;
    Joints::Scene& m_scene;
    std::vector<Known> m_known;
    std::map<tag_t, OM::Set> m_plates;             // that the joint along a curve holds together
    std::set<const FEATURE_RECORD*> m_found_again; // joints of the part
};
} // namespace KYR::WeldJA
