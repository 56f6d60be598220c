// Whether a corner between two plates lies in the open, in a hole, or within a tube, where no torch gets to it.
#pragma once
#include "weld/kinds/needed/stands.h"

namespace KYR::Weld::Needed {
constexpr double for_a_screw = 0.03;  // a hole in which its head is sunk
constexpr double for_a_welder = 0.15; // a hollow into which an arm fits
// Hole: for a bolt or a plug, in a plate. Ring: within low walls, over which a torch gets to it. Hollow: of a tube or
// frame into which an arm fits, or between its walls.
enum class Inside { none, hole, ring, tube, hollow };
struct Hollow {
    Inside inside = Inside::none;
    double width = HUGE_VAL;
};
class Hollows {
  public:
    Hollows(PlateSearch& search, const Plates& plates, Stands& stands)
        : m_search(search), m_plates(plates), m_fit(search.fit), m_stands(stands) {}
    Hollow of(const Run&);
    enum class When { before_others, now };
    bool is_in_reach(const Run&, When) const;      // of a torch, as most of its corner between further plates is
    bool is_in_tube(const Spot&, int plate) const; // that may be cut open where it meets a further member

  private:
    Hollow at(const Spot&);
    bool has_bottom(const Spot&, int plate) const; // the hole of that plate
    double widest_round(const Point3&, const Vector3& axis, const Vector3& x, std::initializer_list<int> plates,
                        double skew) const;
    bool is_closed_alone(const Spot&, int plate) const;
    Vector3 axis_of(const Spot&, int plate) const; // of a hole or tube
    double width_at(const Spot&, int plate, double above) const;
    double width_of_tube(const Spot&, int plate, const std::array<double, 3>& heights) const; // infinite: it is none

    PlateSearch& m_search;
    Plates m_plates;
    Fit m_fit;
    std::array<double, 3> m_upTube{4 * m_fit.leg, 16 * m_fit.leg, 64 * m_fit.leg};
    Stands& m_stands;
};
} // namespace KYR::Weld::Needed
