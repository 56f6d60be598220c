// Two plates that touch, and the stages in which the search finds out what is due between them. In metres.
#pragma once
#include "weld/kinds/needed/contacts.h"
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/runs.h"

namespace KYR::Weld::Needed {
struct Touch {
    PlateSearch& search;
    Plates plates;
    std::vector<Neighbour> welds;                  // between them
    std::vector<Run> corners{}, seams{}, flares{}; // where their edges lead along each other
    Contacts contacts{};
    bool is_butted = false;      // end to end, as for a groove weld
    bool leaves_corners = false; // beside flares
    int standing = -1;           // the plate that stands or lies on the other; -1: neither
    bool has_outside = false;    // that has corners, open or welded, not only within the holes of its foot
};
void WalkEdges(Touch&); // for all places where they touch

// ---- corners, for fillets ------------------------------------------------------------------------------------------

// Which are open, and what is due in each. This is told from the solids alone. Or the groove between the sides of
// plates in line that touch with a nose between their bevels only.
void TellCorners(PlatePair&, Touch&);
// That decided in each run, where that is asked for.
std::vector<std::string> RulesOf(const Touch&);
// Takes the corners below modelled bevels of a plate that stands on the other from those of the pair: a fillet would
// lie in their root. Over a broken edge it reaches up to the side of the plate.
void LeaveBevelsToGrooves(PlatePair&, Touch&);

// ---- ends that are cut to each other, as in a mitre, and flush lids ------------------------------------------------

// Where their sides run on from each other, or turn away, and a torch gets to them: one for all that hang together. A
// wall that has a fillet in its corner takes none.
struct Seams {
    std::vector<Corner> grooves{};
    bool are_flush = true;
    bool run_past_end = false; // of a plate beside which the other one goes on
    bool leaves_corners = false;
};
Seams SeamsBetween(Touch&, bool is_butted);
// The deeper one where plates are bevelled from both sides, or else the upper one: it finds the other by itself.
Corner GrooveBeyondBevels(Touch&);
// A groove a leg deep round the edges of plates that lie on each other, for those that have nothing else.
std::vector<Corner> RimsBetween(Touch&);

// ---- a rounded profile along another plate, or below one as wide as itself -----------------------------------------

// The border of a side hangs so far over a rounding that a fillet there is no longer due, but a flared groove. A usual
// gap is closed; beyond that the face of the fillet has to meet the rounding from outside.
bool IsOverFlare(const Plate& ground, const Point3& border, const Vector3& up, const Vector3& out, const Fit&);
// Where it does, or a round bar lies along a plate or another bar, as both legs of an angle. Those of a bar are told
// once for either side. The wall tells how deep they are where they are a leg wide, or the side is round.
std::vector<Corner> FlaresBeside(Touch&);

// ---- all of it ------------------------------------------------------------------------------------------------------

std::vector<PlatePair> met_by(PlateSearch&, const Plate&, const Plate& other); // none: they don't meet
PlatePair parted(PlateSearch&, const Plate&, const Plate& other, double gap);
bool ends_short(PlateSearch&, const Plate&, const Plate& other, const BV_range_r& gap);
// The edge of a plate between two others has a seam along either border, and each groove takes half of it.
void ShareNarrowSides(std::vector<PlatePair>&, const std::vector<Plate>&);
} // namespace KYR::Weld::Needed
