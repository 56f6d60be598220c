// Where groove welds go between two plates: along flush or mitred sides, beside roundings, and below modelled bevels.
#pragma once
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/walk.h"

namespace KYR::Weld::Needed {
// ---- ends that are cut to each other, as in a mitre, and flush lids ------------------------------------------------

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
    const std::vector<Neighbour>& welds; // between them
    Border& border;                      // the corners are judged
};
Seams SeamsBetween(const Touch&, bool is_butted);
// A groove a leg deep round the edges of plates that lie on each other, for those that have nothing else.
std::vector<Corner> RimsBetween(const Touch&);
// The edge of a plate between two others has a seam along either border, and each groove takes half of it.
void ShareNarrowSides(std::vector<PlatePair>&, const std::vector<Plate>&);

// ---- a rounded profile along another plate, or below one as wide as itself -----------------------------------------

std::vector<Corner> FlaresBeside(PlateSearch&, const Plates&, std::vector<Run>&);
// Along which a round bar touches a plate or another bar, as both legs of an angle. There is a flare on either side;
// the wall tells how deep both are where they are a leg wide, or the bar is round. None where more corners are open
// than those at its ends, or beside it at the edge of the plate. Leaves those that no groove closes.
std::vector<Corner> LinesOfBar(const Plates&, std::vector<Corner>& corners, const Fit&);

// ---- a plate that was modelled with a bevel, and stands on another one ---------------------------------------------

// Takes the corners below bevels from those of the pair: a fillet would lie in their root. Over a broken edge it
// reaches up to the side of the plate.
void LeaveBevelsToGrooves(PlatePair&, const Plates&, const Fit&);
} // namespace KYR::Weld::Needed
