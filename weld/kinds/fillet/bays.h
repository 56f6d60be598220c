// The stretches of a root between which further plates stand. Each is the path of a weld of its own.
#pragma once
#include "weld/kinds/fillet/neighbours.h"

namespace KYR::Weld::Fillet {
// All by lengths from the start of a line. On a closed one they may run on across its closing point.
struct Bay : Stretch {
    std::vector<Stretch> filled{}; // by other welds
    std::vector<Stretch> open{};   // what they leave
    std::array<tag_t, 2> ends{};   // the solids at its start and end, as the assembly shows them
};
struct Bays {
    std::vector<Bay> all{};
    std::vector<tag_t> solids{};             // that stand between them
    Bay* near(double place, bool only_open); // null: there is none
};
std::vector<Stretch> without(const Stretch& whole, std::vector<Stretch> taken); // what is left, in order
struct Wanted {
    double leg; // the shorter one
    bool only_where_open;
    double least = 0; // that a new weld is laid in, if that is more
};
// `line`: its edges, one after the other.
Bays find_bays(const Wanted&, const Neighbours&, std::span<const Along> line, bool closed);
} // namespace KYR::Weld::Fillet
