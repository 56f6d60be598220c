// Hollows that are closed around a weld, as by a hat on its panel: no gun gets to what lies deep inside.
#pragma once
#include "host/geometry/faces.h"
#include "weld/kinds/autopoint/regions.h"

namespace KYR::Weld {
class Hollows {
  public:
    explicit Hollows(const Regions&);
    // The body whose wall bars the way of an electrode, 0: the gun gets there straight, or from the side.
    tag_t AskWallOver(const EasySpotPoint&, int sheets) const;

  private:
    bool IsOpenBeside(const Point3& inside, const Vector3& up, const Vector3& along) const;

    const PlacementRules& m_rules;
    const tag_list m_faces; // of all sheets
    const FaceFinder m_finder;
};
} // namespace KYR::Weld
