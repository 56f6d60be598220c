// In a workset the weld data of a joint may lie with the data management, as texts in an attribute group of its design
// element. While that group exists it holds, and the joint's own values don't. Outside a workset nothing is found.
#pragma once
#include "host/pdm/attribute_group.h"
#include "weld/kinds/joint/values.h"

namespace KYR::Weld::Joints {
struct LeaveLoose { // how far from each end the joint stays unwelded for now
    double start = 0, end = 0;
};

tag_t AskDesignFeatureRevisionOfObject(tag_t);
tag_t AskDesignRevisionOfObject(tag_t); // that, else the element that the component of its part stands for
// A new one follows the site's description of its title; without one it has the values that are written here.
Attr::AttributeGroup* AskJointManagedAttributeGroup(tag_t curve, bool create);

// What the group lacks stays as it is; so does a step of which it has only the depth or the angle. False: no group.
bool ReadAttributeGroup(tag_t curve, SegmentValues&, LeaveLoose&);
std::optional<Bevel> ReadEdgePrepValuesFromAttributeGroup(Side, tag_t curve);
bool ReadFilletSizesFromAttributeGroup(tag_t curve, FilletLengths& mold, FilletLengths& opposite);
bool ReadJointValuesFromAttributeGroup(tag_t curve, double& root_gap, LeaveLoose&);

// Into the attributes that the group has; none is added.
void WriteAttributeGroup(Attr::AttributeGroup&, Type, SegmentValues, LeaveLoose, double tol);
} // namespace KYR::Weld::Joints
