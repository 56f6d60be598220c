// How far the plates are apart below a weld.
#pragma once
#include "weld/kinds/fillet/construction.h"

namespace KYR::Weld::Fillet {
class Gap { // between the plates as they were picked, when they were extended to meet; in metres
  public:
    explicit Gap(const Task&);

    bool is_bridged(const Point3& root) const; // by the longer leg
    bool is_bridged(const Rail&) const;        // somewhere
    double widest(const std::vector<Rail>& root) const;
    ThinPlace throat(const Section&) const; // counts from the metal of both plates, and not from the root between them
    double widest_to_close(const std::vector<Rail>& root) const; // by bringing the plates together

  private:
    double at(const Point3& root) const;
    bool is_over_rounding(const Point3& root) const;
    const Task& m_task;
    std::array<OwnedList, 2> m_plates; // empty when none was extended
    double m_reach;
};
} // namespace KYR::Weld::Fillet
