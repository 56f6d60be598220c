// Plates and members that go on from each other: with which of their sides, and on which of these they are welded.
#pragma once
#include "weld/kinds/joint/classify.h"

namespace KYR::Weld::Joints {
// Sides of both bodies that go on from each other, looking the same way.
struct FlushFaces {
    Pieces first, second;
    double step = 0; // by which they are out of line
    explicit operator bool() const { return !first.empty(); }
    void Add(const FlushFaces&);
};
// Of plates their mold faces; one without marks is taken by either of its broad sides. Of tubes, beams and other
// members whose axes run on the outside of each wall, and walls of one thickness together.
std::vector<FlushFaces> FindFlushFaces(Scene&, const Marks&, const BodyPair&, const Feet&);
FlushFaces FindFlushFacesBeyondBevels(Scene&, const Marks&, const BodyPair&, const Feet&); // or beyond broken edges

// Where the groove of a butt joint opens: with bevels that were modelled, else to the outside of members, and of plates
// upwards. Of unequal plates the flush faces count.
std::array<Pieces, 2> GroovedSides(const Picks& butt);
double ThinnerWall(const Picks& butt); // in metres
// How the faces along which a butt joint runs lie on their members: a torch gets to the outside of tubes and profiles,
// and not behind it. Plates have neither.
enum class Facing { neither, out, in };
Facing FacingOf(Scene&, const Picks& butt);
} // namespace KYR::Weld::Joints
