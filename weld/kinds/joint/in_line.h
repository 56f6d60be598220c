// Plates and members that go on from each other, and with which of their sides.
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
std::vector<FlushFaces> FindWallsInLine(Scene&, const Foot& first, const Foot& second, double gap); // of members

struct Beside { // what lies across an edge of an end
    Piece edge, face;
};
std::vector<Beside> SidesBeside(const Pieces& ends, const Pieces& edges);
} // namespace KYR::Weld::Joints
