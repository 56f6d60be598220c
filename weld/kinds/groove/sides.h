// From what was picked to two sheets, and the edges of them that run beside each other. In metres.
#pragma once
#include "host/geometry/faces.h"
#include "weld/kinds/fillet/record.h"
#include "weld/kinds/groove/construction.h"
#include "weld/kinds/groove/record.h"

namespace KYR::Weld::Groove {
using Fillet::Stretch;

struct Sides : Construction {
    // The second plate stands on the first, as in a T-joint: that has no edge here, and its face is the first wall.
    bool on_floor = false;
    std::array<Point3, 2> ends_on_floor{}; // of the edge that stands, which may go on
};
std::array<Side, 2> PickedSides(const GWELD_appl_data_s&); // whole, and as they are meant to lie
// The normals of both sheets point to the top of the groove. The pieces follow each other with the first plate on their
// left; those of a flared groove have the lines of their toes.
Sides FindSides(const GWELD_appl_data_s&);

constexpr bool FitsTee(GWELD_shape s) {
    return s == GWELD_shape::square_butt || s == GWELD_shape::bevel || s == GWELD_shape::j;
}
// Whether an edge of the web's faces is nearer to the floor's than the groove is deep.
bool StandsOn(const GWELD_data_set_s& web, const GWELD_data_set_s& floor, const GWELD_appl_data_s&);

// Of one sheet that is bent into a groove: the edges on either side of its narrowest gap, the second ones those of a
// reversed copy.
struct BentSheet {
    std::array<BV_list, 2> edges;
    Owned reversed;
};
BentSheet EdgesOfBentSheet(BV_ENTITY_t sheet, const Point3& help, double tol);
} // namespace KYR::Weld::Groove
