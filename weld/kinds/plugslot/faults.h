// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Ties each number to a name for the code and a text for users. Some are raised and stop the
// build; the last three are logged on the feature as diagnostics, and the weld is still made.
FAULT(670108, direction_without_length, "The direction has no length")
FAULT(3630150, plug_contour_failed, "The crown or dish of the weld cannot be made; its height may be too large for the hole")
FAULT(3630151, no_hole_over_plate, "A plug or slot weld needs the faces of both plates, and the outline of a hole that lies over the bottom plate")
FAULT(3630274, plug_above_plate, "The weld rises out of the hole that it fills; make it shallower")
FAULT(3630286, plug_below_plate, "The weld no longer fills its hole; make it deeper")
FAULT(3630300, plug_beside_plate, "The hole reaches beyond the faces that were picked of the bottom plate")
