// With which faces a plate rests on another, and along which of their edges it gets a joint.
#pragma once
#include "weld/kinds/joint/contacts.h"
#include <functional>

namespace KYR::Weld::Joints {
struct Search;
struct Foot {
    Pieces faces, targets; // each may be in pieces that go on smoothly
    Pieces edges;          // of its border that lie on the targets
    Pieces inner{};        // between it and another foot of the plate: no weld gets there
};
// Wherever faces of two bodies lie on each other: the first body's foot on the second, and the other way round.
using Feet = std::vector<std::array<Foot, 2>>;
Feet FindFeet(Scene&, const BodyPair&);
int StandingThere(const std::array<Foot, 2>&); // which of the two rests on the other
// The same, told by how large the faces are that lie on each other, and by which of them is the end of its plate.
int StandingOf(const std::array<bool, 2>& are_ends, const std::array<double, 2>& areas,
               const std::function<double(int)>& volume_of_plate);
Foot FootAlong(Search&, const Pieces& edges, const Pieces& targets);
Pieces MasterEdgesOf(Search&, const Foot&);
// Walls of a post as wide as the tube below it hang over the roundings of that, and touch it nowhere.
bool HangsOverRounding(Scene&, const Picks& joint);
Piece PlacementFaceOf(Search&, const Piece& master_edge, const Piece& target);
} // namespace KYR::Weld::Joints
