// The joints that a part has already: none is made twice.
#pragma once
#include "weld/kinds/joint/builder.h"

namespace KYR::WeldJA {
void DropJoint(JointBuilder&, JointItemBuilder&); // which it has just made
// Of those that it has just found the ones whose plates are joined there already. Gives what these leave free: once a
// tube stands on its plate all round, two of its walls may have joints.
struct LeftFree {
    Joints::Picks picks;
    FEATURE_RECORD* cut_by; // that has cut these plates since
};
std::vector<LeftFree> DropKnownJoints(JointBuilder&, Joints::Scene&);
} // namespace KYR::WeldJA
