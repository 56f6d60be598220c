// The faces round a weld point: the nearest one, and those that a line through the point meets, plate after plate. In
// the units and the space of the displayed part; nothing farther away than 20 mm is looked at.
#pragma once
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/pile.h"
#include <functional>

namespace KYR::Weld {
struct PlateHit {
    tag_t face, body; // as the assembly shows them
    tag_t component;  // of a single part the part
    Point3 point;
    Vector3 normal;
    double distance; // from the weld to the face
};

class PlateSearch { // what welds made is no plate
  public:
    // `beside`: how far beside the border of a face a point may lie that this is near to, in metres.
    PlateSearch(const Candidates& assembly, double beside) : m_assembly(assembly), m_beside(beside) {}
    using Components = std::function<bool(tag_t)>; // which of them are searched; empty: all

    // With an axis: of the faces at the point one that this leads to, before a cut face that may be as near.
    std::optional<PlateHit> NearestFace(const Point3&, const Components& = {},
                                        const std::optional<Vector3>& axis = {}) const;
    std::vector<PlateHit> NearestOfEachPlate(const Point3&) const;
    std::vector<PlateHit> FacesOf(tag_t component, const Point3&) const; // however far they are
    // Along the normal of `face`, both ways, those of the nearest plate first. Of a solid only the side counts that
    // looks the same way as the nearest face.
    std::vector<PlateHit> FacesInLine(const Point3&, tag_t face, const Components& = {}) const;
    // The face nearest to the point in a part that has a hole round the line, or lies beside it.
    std::optional<PlateHit> SheetRoundLine(const Point3&, const Vector3& axis, const Components&) const;
    double Distance(const Point3&, tag_t face) const; // however far; 1e8: none
    bool IsInReach(const Point3&, tag_t face) const;
    // Nothing when the line passes beside the face, and for a sheet body, whose thickness it doesn't tell.
    std::optional<Passage> ThroughSheet(const Point3&, const Vector3& axis, tag_t face) const;

  private:
    template <class Visit>
    void EachFaceNear(const Point3&, const Components&, double beside, double reach, const Visit&) const;
    const Candidates::Body* BodyNear(const Point3&, tag_t face) const;

    const Candidates& m_assembly;
    const double m_beside;
};
bool IsWithinFindingTolerance(const PlateHit&);
} // namespace KYR::Weld

// Of the nearest face, when that is within the finding-face tolerance.
std::optional<KYR::Weld::PlateHit> WELD_ADV_FindNormalFromAssembly(tag_t weld, const Point3&);
