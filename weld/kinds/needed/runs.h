// A stretch of the line in which two plates touch, between the same faces. In metres.
#pragma once
#include "host/math/unit.h"
#include "weld/kinds/needed/plate_pairs.h"
#include "weld/kinds/needed/plate_search.h"

namespace KYR::Weld::Needed {
enum class Between { // two plates that touch
    corner,          // for a fillet
    seam             // the sides run on from each other there, or turn away: no fillet has room
};
struct Spot {        // a short stretch
    Point3 root, at; // at: within the fillet that fits there
    Vector3 along;
    double length;
    Between kind = Between::corner;
    Vector3 mouth{};  // from `at` to where a torch begins
    double reach = 0; // of the circle about the root that shows it: a plate ends within the leg where that is small
    bool is_in_slit = false; // that is narrower than the leg, beside a further plate
    double slit = 0;         // above which it lies: a fillet closes it when it is asked to, as they touch elsewhere
    std::array<const Side*, 2> side{}, toe{}; // of either plate: at the root of a weld, and at its toe
    std::array<Vector3, 2> way{}, normal{};   // of it: away from the root, and out of the plate
    bool is_welded = false;
    tag_t weld = 0;              // that lies there, in a corner
    double to_groove = HUGE_VAL; // from the root to a groove weld between the plates
    int standing = -1;           // the plate that ends there, and has the other below it; -1: both end there

    Point3 tip() const { return at + mouth; }
    bool is_between_flats() const { return side[0]->is_flat && side[1]->is_flat; }
    Vector3 out() const { // away from both plates, also where these hardly part
        const Vector3 up = normal[0] + normal[1];
        return unit(dot(up, up) > 0.25 ? up : way[0] + way[1]);
    }
};
using Spots = std::vector<Spot>;
struct Verdict { // what is due in a run, and the rule that said so, with what that compared
    std::optional<Due> due{};
    const char* rule = "";
    double value = 0, limit = 0; // 0: it compared nothing
};
// A corner between the same two faces: what holds in its middle, which it is itself, holds all along. It ends where
// another plate stands, a weld lies, or the open turns into a slit.
struct Run : Spot {
    explicit Run(const Spots&);
    const Spot& place(double share) const { // from its start
        return places[static_cast<std::size_t>(std::lround(share * static_cast<double>(places.size() - 1)))];
    }

    Spots places;                   // from end to end
    std::optional<Verdict> aside{}; // why nobody welds there unasked; none: a weld may be due
    bool is_end = false;            // across the narrow end of a plate
    Verdict verdict{};              // once all of them are known
    std::array<Sides, 2> beside{};  // that belong to its weld
};
std::vector<Run> RunsOf(const Spots&);
using Runs = std::vector<Run*>; // of those that two plates have
double length_of(const Runs&);
double width_of(const Runs&);       // from end to end, though both borders of a broken edge were walked
double true_length(const Runs&);    // up to half a step more or less: it ends where a face does
bool go_on(const Run&, const Run&); // in each other
std::vector<Runs> pieces_of(const Runs&);
// Judges what lies between segments: it stays free, and as much at the ends of their row, unless one of them is
// missing.
void LeaveGaps(const std::vector<Runs>& corners, const std::vector<Run>& all, double leg);
} // namespace KYR::Weld::Needed
