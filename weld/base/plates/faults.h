// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

FAULT(3065109, not_in_a_weld_set, "The object belongs to no weld set")
FAULT(3630215, no_place_on_faces, "The weld has no place on its faces")
FAULT(3630218, bad_advisor_input, "Error input parameters.")
FAULT(3630219, no_part_title, "The weld does not say which part it joins here")
FAULT(3630222, other_part_named, "The weld names another connected part than the one that was found")
FAULT(3630226, names_no_parts, "The weld names no connected parts")
FAULT(3630265, own_promotion, "The face belongs to a promoted copy of the weld itself")
FAULT(3630276, on_slope, "A sheet is bent or leans where the weld lies")
FAULT(3630278, plate_in_weld, "A plate stands in the weld")
FAULT(3630281, reaches_beyond, "The weld reaches beyond this part, to a subset that is not in it")
