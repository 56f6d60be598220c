// A weld point takes the faces that the finder found: links to them, their part numbers, and axes that fit them.
#pragma once
#include "weld/tools/finder/regroup.h"
#include "weld/tools/queries/weld_points.h"
#include <map>

namespace KYR::Weld {
bool LiesAsItDid(const Reconnected&); // on its own faces, and square to them: there is nothing to write

class PointWriter { // one for a commit, in which each face is linked once for each set
  public:
    explicit PointWriter(bool update_coordinate_system) : m_updateCoordinateSystem(update_coordinate_system) {}
    void Write(const Reconnected&); // after the point has moved to its set

  private:
    void CreateNewSpotWeld(FEATURE_RECORD&, const FaceSets&);

    bool m_updateCoordinateSystem;
    std::map<std::pair<tag_t, tag_t>, WELD_ADV_linked_face> m_links; // by set and face
};

} // namespace KYR::Weld
