// The solid of a plug or slot weld: what the hole marks on the bottom plate, raised by the depth, with its crown or
// dish. Lengths are metres.
#pragma once
#include "weld/base/geometry/contour.h"
#include "weld/kinds/plugslot/hole.h"

namespace KYR::Weld::Plug {
struct Floor {
    Owned sheet;     // of the bottom plate, within the outline
    Vector3 up;      // the axis of the hole, towards the top plate
    double top;      // how far above it that plate ends, where it is lowest round the hole; 0: it is not known
    bool hangs_over; // the hole reaches beyond the faces of the bottom plate
};
// Raises 3630151 when the hole does not lie over the bottom plate, or not far beside it.
Floor FloorOf(const Outline&, const Vector3& axis, const SC_collector* top, const SC_collector* bottom);

struct Filling {
    double depth;
    Contour contour;
    double height; // of the crown or the dish
    double radius; // of the hole's arcs, which limits the rounding of the rim; 0: it has none
};
Owned Fill(const Floor&, const Filling&); // raises 3630151 without depth, 3630150 when the contour does not fit
// A hole may be narrower below its outline, as a countersunk one is, and a pin of the bottom plate may stand in it:
// these parts of the plates are no room for the weld.
void KeepOutOfPlates(const Owned& weld, const Outline&, const Floor&, double depth, const SC_collector* top,
                     const SC_collector* bottom);
} // namespace KYR::Weld::Plug
