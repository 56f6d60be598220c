// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/commit/faults.h"

// Gives each error and alert of surface welds a number, a name for the code and a text for the
// user. The same entries are answered by validation, raised while drawing or committing, or added
// to a drawing as warnings. A warning without words of its own shows the text from here, and a
// caller may pass a closer one, as is done for a face that is too steep. Numbers must stay unique,
// because validation hands on nothing else.
FAULT(670227, no_boundary, "No boundary is picked")
FAULT(670494, nothing_imprinted, "A loop of the boundary leaves no line within the area of the weld")
FAULT(670710, thickness_too_small, "The thickness must be greater than the distance tolerance")
FAULT(671164, width_too_small, "The width must be greater than the distance tolerance")
FAULT(672184, no_region, "The loops of the boundary enclose nothing of the panel")
FAULT(672262, no_panel, "No face of the panel is picked")
FAULT(674252, panel_not_loaded, "The part of the panel is not loaded")
FAULT(674991, band_over_bodies, "The faces beneath a band must belong to one body")
FAULT(3630160, several_subsets, "Input data from multiple subsets")
FAULT(3630169, boundary_in_pieces, "The boundary must be one open chain of curves, or have a closed loop")
FAULT(3630170, boundary_off_panel, "The boundary cannot be projected on the panel")
FAULT(3630171, no_outline_left, "No loop of the boundary lies over the panel")
FAULT(3630173, area_unknown, "The area of the weld cannot be measured")
FAULT(3630176, band_too_wide, "The panel has no room for the width of the weld; it is shown by its centre line")
FAULT(3630244, thickness_changed, "The thickness of the weld is another than when it was last approved")
FAULT(3630245, width_changed, "The width of the weld is another than when it was last approved")
FAULT(3630285, cut_off, "A part of the weld has no room on its panel any more, and is cut off")
