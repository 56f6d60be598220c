// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Ties each number to the name the code uses and the text a user reads. Some rows are raised and
// stop the work, such as fill_outline_not_closed; others, such as fill_in_plate, are logged on the
// feature, which still gets its body. A place that raises a fault may add its own wording, as
// touching cut-outs do with fill_outline_not_swept.
FAULT(670077, no_placement_faces, "There are no faces to lay it on")
FAULT(671611, points_among_curves, "A boundary consists of points or of curves, not of both")
FAULT(674289, several_loops, "Multiple loops in section.")
FAULT(3630103, some_fills_not_made, "Some of the fills could not be made:")
FAULT(3630104, no_fill_made, "No fill was made; it needs two corners, a boundary or strips")
FAULT(3630105, some_fills_not_changed, "Some of the fills could not be changed:")
FAULT(3630106, fill_outline_not_closed, "The outline of the fill encloses no area")
FAULT(3630107, fill_outline_not_swept, "The outline of the fill crosses itself")
FAULT(3630108, fill_not_on_its_faces, "The placement faces give no surface within the outline of the fill")
FAULT(3630109, fill_not_thickened, "The fill cannot be given its height")
FAULT(3630110, strip_without_centre_line, "The middle of the strip misses its faces: it has no length")
FAULT(3630149, inner_boundary_on_one_body, "An inner boundary needs placement faces of at least two bodies")
FAULT(3630269, fill_outline_changed, "The outline of the fill has changed since it was last approved")
FAULT(3630291, fill_in_plate, "The fill lies within its plate; give its height the other sign")
