// Narrow openings of sheets, closed in place.
#pragma once
#include "host/kernel/entity.h"

namespace KYR::Weld {
struct OpeningRule { // in metres; nothing is closed unless `widest` exceeds the tolerance
    double widest, tol;
    double angle = 0.5; // DEGREES up to which a line goes on smoothly
};
// Both answer how many they closed. What no patch fits into stays open.

// Slits in which one of these edges ends at either end, and along whose border the line of the edges goes on.
int FillSlits(BV_ENTITY_t sheet, BV_span edges, const OpeningRule&);
// Where the outer border runs in and comes back, from corner to corner.
int FillNotches(BV_ENTITY_t sheet, const OpeningRule&);
} // namespace KYR::Weld
