// The outline of a plate where it stands on another one: it tells the sides of a plate from its narrow ends and from
// the walls of its holes, and how much of it rests there. In metres.
#pragma once
#include "weld/kinds/needed/runs.h"
#include <list>
#include <map>

namespace KYR::Weld::Needed {
struct Foot : Skin::Loop { // of a plate on the other: one border of what stands there; without length: it is too thin
    bool is_of_plate = false; // much longer than thick; a bar, tube or profile has no narrow ends
    double thickness = 0;
    Vector3 diagonal{};
    bool is_upright = false;           // the plate is much higher than thick
    double longest = 0;                // of all of its borders
    std::optional<double> covered = 0; // as much of it rests there, once somebody asked

    bool lies() const { return covered > 0; }
    bool rests() const { return covered > least(); }
    double least() const { // a long upright plate rests on one that is wider than its own edge
        return is_upright && !is_hole() ? std::min(0.05 * length, 2.5 * thickness) : 0.6 * length;
    }
    // A hole counts for the whole of the plate only where it is most of the foot, as in tubes and rings.
    bool is_at_small_hole() const { return is_hole() && length < 0.45 * longest; }
};
inline constexpr double for_a_screw = 0.03;  // a hole in which its head is sunk
inline constexpr double for_a_welder = 0.15; // a hollow into which an arm fits
// Of which the side is a wall: square to that axis the plate closes round it somewhere. Endless: it looks out.
Rectangle HoleBehind(const Plate&, const Side&, const Vector3& axis);
// Somewhere along that wall the plate goes all round, even if it is slotted for a gusset or ends in a mitre.
Rectangle HoleIn(const Plate&, const Spot&, int plate);

class Stands { // each looked up once
  public:
    Stands(const Plates& plates, const Fit& fit) : m_plates(plates), m_fit(fit) {}
    const Foot& of(const Spot& s) { return at(s, *s.side[s.standing]); } // of the plate that stands there
    std::array<Sides, 2> faces_round(const Spot&);                       // that belong to a weld there

  private:
    bool goes_on_in(const Spot&, int plate, const Side&);
    bool has_room(int plate, const Side&) const; // for a toe beside the other plate
    struct Outline {                             // of a plate, cut a little above the other
        Point3 on;
        Vector3 up;
        std::vector<Foot> feet;
    };
    const Foot& at(const Spot&, const Side&); // the one that this side ends in
    double covered(const Foot&, const Spot&, const Vector3& up) const;
    const Side* round_foot(const Spot&, const Vector3& up) const;

    Plates m_plates;
    Fit m_fit;
    std::map<std::pair<int, const Side*>, std::list<Outline>> m_known; // of which plate, above which side of the other
    Foot m_none{};
};
Corner CornerOf(const Runs& group, const Fit&); // for all of which one weld is due
} // namespace KYR::Weld::Needed
