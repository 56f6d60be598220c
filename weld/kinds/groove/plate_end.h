// The end of a plate along the joint, below its top face. In metres, where the part of the weld sees it.
#pragma once
#include "host/builder/sc_collector.h"
#include "weld/kinds/groove/sides.h"

namespace KYR::Weld::Groove {
// What a Side keeps of the picked faces; `depth` is that of the groove.
std::vector<SC_entity> TopsOf(const GWELD_data_set_s& plate, const GWELD_data_set_s& other, double depth);

struct PlateEnd {
    PlateEnd() = default;
    // The floor is that which the plate stands on, if it does.
    PlateEnd(const std::vector<SC_entity>& tops, const std::vector<G1Piece>&, int side, bool fills_bevels,
             const FaceFinder* floor);
    std::optional<FaceFinder> end;   // a face that was linked alone has none
    std::optional<FaceFinder> brink; // a chamfer or rounding between the top and the end itself
    bool is_side = false;            // broader than the top, as where a plate of a corner ends in the other one's top
};

struct EndPlane { // across the joint, up to which the weld lies on a plate
    Point3 point;
    Vector3 inwards;
    int label = 0;
};
struct PlateStop {
    EndPlane face, own; // the plate's own end lies behind the wall of the groove that another weld has cut there
};
enum class Role { butted, floor, standing };
// The face that crosses the joint at this corner of the plate's top, if one does. `depth` is that of the groove. A
// plate that is butted ends where its rounding begins, and others go on round their corners. On a floor the weld ends
// square to that at its border, unless a wall rises there.
std::optional<PlateStop> EndAt(const std::vector<SC_entity>& tops, const Point3& corner, const Vector3& inwards,
                               double depth, Role);
} // namespace KYR::Weld::Groove
