// A plate that stands on the other one, as in a T-joint: which of its edges do, and from where to where.
#pragma once
#include "host/geometry/faces.h"
#include "weld/kinds/groove/border.h"
#include "weld/kinds/groove/sides.h"

namespace KYR::Weld::Groove {
struct Seat { // of the weld
    Point3 picked;
    double widest_hole = HUGE_VAL; // in the floor: it runs on across those
};
struct Floor {
    Floor(BV_ENTITY_t sheet, double groove_depth, double rests);

    double depth, rests; // so far down the web has to rest on it, or is the end of a mitred tube that fits badly
    FaceFinder faces;
    std::vector<CurveEvaluator> borders;
    std::vector<std::optional<Vector3>> normals; // of flat faces
};
bool IsNear(const Floor&, const Border& web); // by less than the groove is deep
// The pieces and ends of the joint. False: no edge stands there.
bool StandOnFloor(Sides&, Border& web, const Floor&, const Seat&);

// Where the face of the second plate, carried on from this point of its edge, meets the floor: behind the edge where it
// is sunk into the floor, but no deeper than that.
std::optional<FaceHit> FootOnFloor(const FaceFinder& floor, const Point3& edge, const Vector3& onwards,
                                   double most_sunk);
} // namespace KYR::Weld::Groove
