// Whether a torch gets to a corner between two plates, and whether that lies in a hole or tube. In metres.
#pragma once
#include "weld/kinds/needed/stands.h"

namespace KYR::Weld::Needed {
constexpr double for_a_screw = 0.03;  // a hole in which its head is sunk
constexpr double for_a_welder = 0.15; // a hollow into which an arm fits
enum class When { before_others, now };
class Hollows {
  public:
    Hollows(PlateSearch& search, const Plates& plates) : m_search(search), m_plates(plates) {}
    bool is_in_reach(const Run&, When) const;        // of a torch, as most of its corner between further plates is
    Rectangle hole_in(const Spot&, int plate) const; // of which its side is a wall, or a tube; endless: there is none
    bool is_deep(const Spot&, int plate, const Rectangle& hole) const;
    bool has_bottom(const Spot&) const; // the hole in the plate that stands there: the other one closes it

  private:
    PlateSearch& m_search;
    Plates m_plates;
};
} // namespace KYR::Weld::Needed
