// The toes: lines on the plates, one leg away from the root.
#pragma once
#include "weld/kinds/fillet/construction.h"

namespace KYR::Weld::Fillet {
struct Toe {
    Rail line;           // a point where the toes of a bend swallow this one
    double from, to;     // the stretch of its edge that it serves, by length
    bool aslant = false; // it lies ahead of that stretch or behind it
};
struct Beside { // one edge of the root and its toes, in order; there are none where a plate is too narrow
    Rail root;
    BV_ENTITY_t edge;
    double at; // length of the path up to here
    std::array<std::vector<Toe>, 2> toes;
    bool corner = false; // the root bends before this edge
};

// The faces on which toes may lie: all of the plate but those along the rest of the path, where the weld has turned a
// corner, and what hangs on them alone.
BV_list faces_for_toes(const BV_list& plate, const BV_list& here, const BV_list& elsewhere);

struct Winding { // edges that follow each other, and on which of the plates their toes lie
    std::vector<Beside*> edges;
    bool is_ring;
    int side;
};
bool bends_tightly(const Task&, const Rail& root); // so that a toe may get behind it
// On a wall that leans, a toe reaches a tight rounding before or after the root does. Square sections would cut through
// the rounding. Hands each piece of the toe along these edges to the edge of the face on which it lies.
void keep_toes_to_faces(const Task&, const Joint&, const Winding&);

enum class Bend { // what a corner of the root is for one of the plates
    inwards,      // the toes cut each other short
    outwards,     // they leave a gap, which the weld sweeps over
    crease        // the plate itself is folded there
};
Bend bend_on(const Joint&, const Beside& before, const Beside& after, int side);

// Leads toes together that should meet at the corner between the edges, and answers the strands that turn about it
// where they lie apart: one, or more where a toe passes over a crease.
std::vector<Strand> turn_corner(const Task&, const Joint&, Beside& before, Beside& after);

// Toes on either side of a crease have to end at one place of it. They leave their course a little before it and run
// there smoothly: each is cut back, and gets the piece that does so. Raises 3630013 when the plate has no crease.
Point3 tip_between(const Point3& end, const Point3& start, const BV_list& plate);
enum class At { start, end };
struct Led {
    Rail rest, lead;
};
Led lead_to(const Point3& tip, const Rail& toe, At, const BV_list& plate);
} // namespace KYR::Weld::Fillet
