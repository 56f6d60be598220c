// A part may hold a plate-preparation design of a ship structure. Then the cut lies on the body of that design, along
// its own curves for the weld, and no manufacturing copy is made.
#pragma once
#include "weld/kinds/edgeprep/course.h"

namespace KYR::Weld::Bevels {
FEATURE_RECORD* FindFeatureByName(tag_t part, const std::string&); // the first that is not suppressed
tag_t AskPlatePreparationBody(tag_t part);
tag_t FindCurveCopyInPart(tag_t curve, tag_t part); // a link to it, or to a link to it; 0: none
// The curves that stand for the weld of a joint curve, or of a copy of it. None: the part has no such design.
tag_list FindPlatePreparationObjects(tag_t part, tag_t curve);
std::optional<Joints::Side> AskJointIndex(tag_t object); // the side of the joint that its plate is on
void WriteWeldParameters(const Joint&, const tag_list& objects);

// The faces and edges that the design marks with the name of the joint curve take the place of the picked ones.
void TakeTopology(PlateEdge&, SidePicks&, tag_t part, tag_t joint_curve);
// The faces of the body that stand for the given ones: by their labels, else as its feature has copied them.
BV_list MapFacesByLabel(tag_t body, const Joints::Pieces& faces);
// Carries the frames from the joint curve to the curves of the design, where both plates have marked cutting sides.
void TransferSamples(Course&, const PlateEdge&, const Joints::Pieces& edges, const Matrix4& edges_to_here, tag_t body,
                     const tag_list& objects);
} // namespace KYR::Weld::Bevels
