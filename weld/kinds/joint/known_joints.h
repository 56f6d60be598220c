// The joints that a part has already: none is made twice.
#pragma once
#include "weld/kinds/joint/builder.h"

namespace KYR::WeldJA {
void DropJoint(JointBuilder&, JointItemBuilder&); // which it has just made
// Of those that it has just found the ones whose plates are joined there already.
void DropKnownJoints(JointBuilder&, Joints::Scene&);
} // namespace KYR::WeldJA
