// Solids that follow the joint: the weld, and what cuts its groove into the plates. In metres.
#pragma once
#include "weld/base/terms/faults.h"
#include "weld/kinds/groove/joint.h"
#include <functional>

namespace KYR::Weld::Groove {
enum class EndFace { start = 1, end = 2, second_start = 5, second_end = 6 }; // their labels
enum class Flank { first = 3, second = 4 }; // of the walls by which plates are found, whatever edge they lie along
// What is raised for walls that run into each other has the code of a closed groove without a start.
inline constexpr int walls_cross = Fault::no_start_in_closed_groove;

struct End {
    Joint::Place place;
    // What lies beyond all planes of one of these is cut off, as in the inner corner of a frame. None: the end is
    // square to the joint.
    std::vector<std::vector<EndPlane>> cuts{};
    bool CutsOff(const Point3&, double by) const; // what lies as far beyond
};
// How much of their depth the walls can have before they run into each other on the inside of a bend; at most 1.
double DepthWithoutFolds(const Joint&);

// Square to the joint, but where the plates end otherwise.
End EndWithPlates(const Joint&, Joint::Place, bool at_end);
double RoomFor(const Joint&, const End&); // what its planes cut is first made so much longer
struct Mould {
    std::function<Outline(const Section&, bool open_root)> outline;
    tag_t feature = 0; // whose labels the faces get,
    int shift = 0;     // with numbers that are higher by this
    // So far above the edges both walls begin, instead of on the plates: where these bend, they are as high all along.
    std::optional<double> top{};
};

// Of a run between those of the weld; none all round a smooth ring.
std::optional<std::array<End, 2>> EndsOfRun(const Joint&, const Run&, const std::optional<std::array<End, 2>>&);
// One solid for each run between the ends, mitred against each other; without ends all round the joint.
OwnedList SolidsAlong(const Joint&, const std::optional<std::array<End, 2>>&, const Mould&);

// Places from one end of the stretch to the other, so near to each other that a smooth curve through them is true.
std::vector<double> StationsOn(const CurveEvaluator& line, Stretch);
} // namespace KYR::Weld::Groove
