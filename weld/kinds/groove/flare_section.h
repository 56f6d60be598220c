// A plane across a flared groove: how wide the face of the weld is there, and how deep the flanks let it be. In metres.
#pragma once
#include "host/part/part.h"
#include "weld/kinds/fillet/legs.h"

namespace KYR::Weld::Groove {
class FlareSection {
  public:
    using Flanks = std::array<Fillet::PlateSection, 2>;
    // Between a plate and a bar the weld is square to the plate, whichever was picked first. The depth is only a guess,
    // to tell them apart.
    FlareSection(Flanks, bool one_sided, double depth);

    const Flanks& flanks() const { return m_flank; }
    std::optional<std::array<double, 2>> legs(double depth) const; // along the flanks; none: they end before
    double width(double depth) const;                              // endless where they end before
    double reach(double depth) const;                              // of the farther toe from its root; 0 likewise
    bool holds(double depth) const { return legs(depth - fine).has_value(); } // up to the very top of a rounding
    double deepest(double at_most) const;

  private:
    std::optional<std::array<Point3, 2>> toes(double depth) const;
    Flanks m_flank;
    int m_first; // along which the throat of a one-sided groove is measured
    Point3 m_root;
    bool m_one_sided;
};

// Raised for a groove that is deeper than its flanks let it be; tells how deep it may be there. In metres.
struct TooDeep : Error::Exception {
    TooDeep(const std::string& reason, double deepest, double asked, const PART_scale&,
            std::source_location = std::source_location::current());
    double deepest; // 0: the flanks leave no room for a groove
};
} // namespace KYR::Weld::Groove
