// Ends that are cut to each other, as in a mitre, take groove welds round their outside, and so does a flush lid.
#pragma once
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/plate_search.h"

namespace KYR::Weld::Needed {
bool is_end(const Plate&, const Joints::Foot&);
bool AreCutToEachOther(const Plate&, const Plate& other, const Joints::Feet&); // they touch with flat ends
// Where their sides run on from each other, or turn away, and a torch gets to them: one for all that hang together. A
// wall that has a fillet in its corner takes none.
struct Seams {
    std::vector<Corner> grooves{};
    bool are_flush = true;
    bool run_past_end = false; // of a plate beside which the other one goes on
    bool leaves_corners = false;
};
struct Touch { // of two plates
    PlateSearch& search;
    Plates plates;
    const Joints::Feet& feet;
    const std::vector<Neighbour>& welds; // between them
};
Seams SeamsBetween(const Touch&, const std::vector<Corner>& corners, bool is_butted);
// A groove a leg deep round the edges of plates that lie on each other, for those that have nothing else.
std::vector<Corner> RimsBetween(const Touch&);
// The edge of a plate between two others has a seam along either border, and each groove takes half of it.
void ShareNarrowSides(std::vector<PlatePair>&, const std::vector<Plate>&);
} // namespace KYR::Weld::Needed
