// The outline of a plate where it stands on another one. It tells the sides of a plate from its narrow ends, and from
// the walls of its holes. In metres.
#pragma once
#include "weld/kinds/needed/skin.h"

namespace KYR::Weld::Needed {
struct Loop {
    std::vector<Cut> cuts{};
    Box3 box = empty_box;
    double length = 0, area = 0; // area: below 0 for the border of a hole
    Vector3 across{}; // of a plate much longer than thick; its ends lie along that. 0: it has none, as a bar, tube or
                      // profile
    double thickness = 0;
    bool is_upright = false; // much higher than thick

    bool is_hole() const { return area < 0; }
};
class Outline {
  public:
    Outline() = default;
    Outline(const Skin&, const Point3& on_plane, const Vector3& up);
    // The nearest, or that of the nearest stretch of a face; null: the plate, or the face, doesn't reach up to there.
    const Loop* at(const Point3&, std::optional<int> face = {}) const;
    const std::vector<Loop>& loops() const { return m_loops; }

  private:
    std::vector<Loop> m_loops;
};
} // namespace KYR::Weld::Needed
