// From two bodies that touch to the faces with which they do, and on to the sheets where those overlap. The displayed
// part is the work part meanwhile.
#pragma once
#include "host/geometry/clearance.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/kinds/autopoint/interference.h"
#include <functional>

namespace KYR::Weld {
bool IsSurfaceBody(tag_t);
// Tighter than those of a flange; and by the limits of the site also a wider one between two flats, which are flanges
// of their own: no spot may stand on it.
bool IsBend(tag_t face, const PlacementRules&);

class FlangeFinder { // what it learns of a body serves for all that touch it
  public:
    explicit FlangeFinder(const PlacementRules& rules) : m_rules(rules) {}
    // Gives the region its block and its first two face sets: the outer faces of the flange on top, and those of the
    // other one that it lies on.
    void FindFaces(ClearanceBrowserInterference&);

  private:
    // Of the faces that are no bends those near a place for which `is_touched`, asked with a box in metres, holds.
    FILLWELD_flange FacesNear(tag_t body, const std::function<bool(const Box3&)>& is_touched);
    // The first pair of faces decides which side of a sheet counts. Answers whether one is touched on both.
    bool TakeOneSide(ClearanceBrowserInterference&, std::span<const ContactPair>, const FILLWELD_flange& of_first,
                     const FILLWELD_flange& of_second) const;

    const PlacementRules& m_rules;
    std::map<tag_t, FILLWELD_flange> m_flats; // the faces of a body that are not bends
};

// Where the kernel can make nothing of the lap it stays bare, and the other laps of its sheets keep their rows.
void AttemptRow(OverlapSheet&, const std::function<void()>& lay);
// Nothing for a region that lacks one of its first two face sets.
void CreateOverlapSheetsAndPoints(ClearanceBrowserInterference&, const PlacementRules&);
// What the row of a sheet leaves aside, as sheets with locations of their own.
void FindBranches(ClearanceBrowserInterference&, const PlacementRules&);
} // namespace KYR::Weld
