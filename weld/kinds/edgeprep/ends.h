// How far a cutter runs on at the ends of an open joint, and where it has to stop short of other metal. In metres.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"

namespace KYR::Weld::Bevels {
struct ProfileSize {
    double depth, width;
};
struct EndCondition {
    bool limited = false;   // the edge goes on, and the bevel doesn't
    bool into_more = false; // the plate's end face goes on, as it does from the web of a profile into its flange
    double extension = 0;
};
using EndConditions = std::array<EndCondition, 2>;
EndConditions AskEndConditions(const PlateEdge&, const Course&, ProfileSize);

// Keeps the cutter of a standing plate or a corner out of the flanges of the body.
void TrimAtJointEnds(CutterPlan&, const Course&, const EndConditions&, BV_ENTITY_t body, ProfileSize);
// Of a cutter that runs on beyond a free end: behind a narrow slot the plate goes on, and is not bevelled by this
// joint.
void StopBeforeMetal(CutterPlan&, const Course&, const EndConditions&, BV_ENTITY_t body);
} // namespace KYR::Weld::Bevels
