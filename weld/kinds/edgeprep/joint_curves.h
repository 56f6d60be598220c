// From what a user picks to the curves of joints, and from a linked copy of such a curve back to its joint.
#pragma once
#include "host/builder/selection.h"
#include "weld/kinds/joint/joint_split.h"

namespace KYR::Weld::Bevels {
// Of a feature, of a design feature, or the object itself; as the displayed assembly shows them.
tag_list GetJointFeatureCurves(tag_t object);
tag_list GetWeldJointCurves(const SELECT_OBJECT_list&); // each once
bool IsObjectSelected(const SELECT_OBJECT_list&, tag_t object);

struct HeldCurve {
    JointSplit* split = nullptr; // null: the curve is no joint's, or its joint is not loaded
    tag_t curve = 0;             // as the joint holds it
    tag_list links{};            // the features that lead to it, the last copy first; two at most
    Matrix4 place{};             // from the part of the joint to that of the last copy, in metres
    Joint* Segment() const { return split ? split->GetJointParmsFromCurve(curve) : nullptr; }
};
HeldCurve GetJointSplitFeatureOfCurve(tag_t curve);
FEATURE_RECORD& LinkJointCurve(tag_t joint_curve); // as the assembly shows it; into the work part
} // namespace KYR::Weld::Bevels
