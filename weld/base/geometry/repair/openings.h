// Holes, slits and notches of sheets, closed in place. What no patch fits into stays open.
//
// The faces around an opening go on over it wherever they can, and take the patch in; a patch that stays a face of its
// own has the attributes of the face that it continues.
#pragma once
#include "host/kernel/entity.h"

namespace KYR::Weld {
// All answer how many openings they closed. In metres.

std::vector<BV_list> HoleRims(BV_ENTITY_t sheet);                     // the edges round each
BV_list HoleEdges(BV_ENTITY_t sheet);                                 // of all
int RemoveHoles(BV_ENTITY_t sheet, double tol);                       // of any size
int RemoveFarHoles(BV_ENTITY_t sheet, BV_ENTITY_t other, double tol); // all, unless the other body comes up to one
int RemoveInnerLoops(BV_ENTITY_t sheet);                              // the holes that lie within one face

struct OpeningRule { // nothing is closed unless `widest` exceeds the tolerance
    double widest, tol;
    double angle = 0.5; // DEGREES up to which a line goes on smoothly
};
// Holes at which exactly two of these edges end, and along whose rim the line of the edges goes on from one to the
// other.
int FillSlits(BV_ENTITY_t sheet, BV_span edges, const OpeningRule&);

struct NotchOptions {
    bool continue_faces = true; // else a new face is spanned over each notch
    bool whole_edges = false;   // a notch that ends within an edge takes all of it
    bool in_holes = false;      // their rims are searched too
};
int FillNotches(BV_ENTITY_t sheet, const OpeningRule&, const NotchOptions& = {});
} // namespace KYR::Weld
