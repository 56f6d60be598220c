// With which of its faces a plate rests on another, and along which of their edges it gets a joint.
#pragma once
#include "weld/kinds/joint/search.h"

namespace KYR::Weld::Joints {
struct Footing {
    Pieces faces, masters;
};
// The edges of one plate that lie on another, and the faces under them.
struct EdgeGroup {
    Search& search;
    const Pieces& edges;
    Pieces targets;
    Pieces inner{}; // edges between these, where two faces of the plate rest on the other
    bool by_marked_edges = false;
    double gap = fine; // within which the edges lie on the targets
};
Footing FootingOf(const EdgeGroup&);
// The first edge of a mold face, else the longest edge with the face that lies flattest.
Footing FootingAtOneEdge(const EdgeGroup&);
Piece PlacementFaceOf(Search&, const Piece& master_edge, const Piece& target);
} // namespace KYR::Weld::Joints
