// A flange is seen as a ladder: samples of its outline that lie opposite each other are its rungs, and their middles
// are its centre line. In units of the part.
#pragma once
#include "host/kernel/entity.h"
#include "weld/kinds/autopoint/rules.h"

namespace KYR::Weld {
struct Rung {
    Point3 a, b;
    Point3 centre() const { return Math::middle(a, b); }
    double width() const { return distance(a, b); }
    Vector3 across() const; // of length 1
};
using Run = std::vector<Rung>;
inline bool IsRound(const Run& run) { return distance(run.front().a, run.back().a) == 0; } // it ends where it starts

struct Ladder {
    Run rungs;
    double narrowest; // across its middle
    BV_list inner{};  // the other side of a ring, whose last rung is its first
};
std::optional<Ladder> LadderOf(BV_ENTITY_t sheet, const PlacementRules&); // nothing: too narrow
// Without the rungs over holes, unless welds keep the limits of the site there. Each run reaches the edges at both
// ends.
std::vector<Run> RunsOn(BV_ENTITY_t sheet, const Ladder&, const PlacementRules&);
} // namespace KYR::Weld
