// How far a cutter reaches past the end of its plate, and runs on at the ends of an open joint, and where it has to
// stop short of other metal. In metres.
#pragma once
#include "weld/kinds/edgeprep/cutter.h"

namespace KYR::Weld::Bevels {
// The profile, closed on its waste side beyond all of the plate's end.
Outline OutlineThroughEnd(const Course&, Outline profile, BV_ENTITY_t body, const BV_list& end_faces);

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
