// The bevel that one plate gets along one segment of a joint, as its values and the gap between the plates ask for it.
// In metres.
#pragma once
#include "weld/kinds/edgeprep/course.h"
#include "weld/kinds/joint/profile.h"

namespace KYR::Weld::Bevels {
struct PlannedBevel {
    PlannedBevel(const Joint&, const Joints::Picks&, Joints::Side, const PlateEdge&, const Matrix4& to_here);
    Course CourseAlong(const PlateEdge&) const;
    Joints::Profile ProfileOn(const Course&) const;
    bool LeavesTheEdgeAsItIs() const;

    Joints::Type type;
    Joints::Bevel own, other; // the own root opening is what the plate has to give way for
    double angle;             // between the plates, in DEGREES
    double apart = 0;         // how far butted plates lie apart already, where they do most
};
} // namespace KYR::Weld::Bevels
