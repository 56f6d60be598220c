// The faces between which the weld in a corner goes, and how long that is. In metres.
#pragma once
#include "weld/kinds/needed/stands.h"

namespace KYR::Weld::Needed {
class CornerFaces {
  public:
    CornerFaces(const Plates& plates, const Fit& fit, Stands& stands)
        : m_plates(plates), m_fit(fit), m_stands(stands) {}
    // The toes may lie beside the face below the root. Where that is rounded, the sides of a post that hang over it
    // belong to the weld, too.
    std::array<Sides, 2> round(const Spot&);
    Corner corner_of(const Runs& group) const; // for all of which one weld is due

  private:
    bool goes_on_in(const Spot&, int plate, const Side&);
    bool has_room(int plate, const Side&) const; // for a toe beside the other plate

    Plates m_plates;
    Fit m_fit;
    Stands& m_stands;
};
} // namespace KYR::Weld::Needed
