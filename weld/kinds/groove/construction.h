// What the stages of a groove weld's construction hand to each other, as far as the fill-in of a flared groove shares
// it. In metres.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/geometry/curve.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld::Groove {
struct Side {
    Owned sheet;                   // the flank
    std::vector<SC_entity> tops{}; // the picked faces without the broken edges among them, which belong to the end
    Point3 help;                   // where it was picked
    bool closed = false;           // its edge line
    bool solid = false;            // it has metal behind it
    Owned sunk{}; // where the plates run into each other: the metal in front of the flank, which lies as meant
};

struct CommonSample { // stations that lie across from each other on the lines of both sides
    std::array<std::vector<Point3>, 2> points;
    std::array<std::vector<Vector3>, 2> tangents;
};
struct Cap {                          // closes the groove between a line on either flank
    std::vector<CurveEvaluator> rail; // of both sides, or none yet
};
struct CurvePair {
    CommonSample sample;
    Cap top, bottom;
};

struct G1Piece {                      // a stretch of the groove without a corner
    std::array<BV_list, 2> edges;     // of the flanks, at the bottom, in order
    std::array<OwnedList, 2> ordered; // a curve for each, running along the joint
    std::vector<CurvePair> pairs;
};

struct Construction {
    std::array<Side, 2> side;
    std::vector<G1Piece> pieces;
};
} // namespace KYR::Weld::Groove
