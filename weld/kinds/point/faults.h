// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Ties each number to the name under which code raises it, as in Fault::no_face_sets, and to its
// message. Numbers have gaps between them; a new entry needs a number and a name not yet taken,
// placed by its number.
FAULT(671622, unusable_edit_data, "Invalid initialization data during edit of weld point builder.")
FAULT(3065014, wrong_opening, "The opening is not of the form that is to be measured")
FAULT(3630067, no_room_on_guide, "The guide has no room for this weld point any more")
FAULT(3630075, weld_point_moved, "The weld point has moved")
FAULT(3630078, no_face_sets, "No face sets to create weld point.")
FAULT(3630079, bad_sphere, "Given wrong parameters to create sphere")
FAULT(3630080, bad_cylinder, "Given wrong parameters to create cylinder")
FAULT(3630081, bad_cone, "Given wrong parameters to create cone")
FAULT(3630082, no_weld_points, "No weld point will be created.")
FAULT(3630096, measurement_shape_failed, "Can not create measurement default shape")
