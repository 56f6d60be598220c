// The errors and alerts that several kinds of weld share, in ascending order.
#pragma once
#include "host/system/faults.h"

// clang-format off
FAULT(3630001, several_root_lines, "The faces meet along several lines; pick them near the weld")
FAULT(3630006, plate_too_narrow, "A plate is too narrow for the leg of the weld; make the leg smaller, or pick more faces of the plate")
FAULT(3630007, weld_face_failed, "The face of the weld cannot be made")
FAULT(3630009, weld_not_closed, "The weld cannot be closed to a body")
FAULT(3630011, path_too_short, "The path of the weld is too short for its limits or segments")
FAULT(3630012, end_cut_failed, "The weld cannot be cut off at its end")
FAULT(3630014, toe_cut_failed, "The plates cannot be cut off at the toes of the weld")
FAULT(3630016, contour_does_not_fit, "The contour height does not fit the size of the weld")
FAULT(3630018, no_segments, "The number, the length and the spacing of the segments have to be above zero")
FAULT(3630022, weld_not_made, "The weld could not be made")
FAULT(3630025, no_room_for_segment, "The path has no room for this segment any more; edit the weld to lay its segments out anew")
FAULT(3630027, identifiers_used_up, "weld id great than the upper range")
FAULT(3630029, throat_gives_no_legs, "No legs follow from this throat thickness; it may be too large for the plates")
FAULT(3630033, faces_not_connected, "The faces of one set do not hang together")
FAULT(3630038, edges_not_one_line, "The edges of the weld do not form one line on the flanks of the groove")
FAULT(3630043, no_start_in_closed_groove, "The closed groove has no place at which its weld can start")
FAULT(3630056, plate_without_faces, "Both plates need faces; pick them, and pick anew where a plate is gone")
FAULT(3630068, no_overlap, "The face sets do not overlap")
FAULT(3630091, ends_coincide, "The weld starts and ends at the same place")
FAULT(3630100, spot_identifiers_used_up, "Spot weld id great than the upper range")
FAULT(3630147, bad_profile, "The profile is empty, or its curves do not hang together")
FAULT(3630196, source_missing, "The weld refers to geometry whose source is gone")
FAULT(3630213, interpart_not_allowed, "Welds need features that may refer to other parts: set the customer default Assemblies_AllowInterPart to 2")
FAULT(3630220, no_part_number, "A connected part has no part number")
FAULT(3630223, face_too_far, "The nearest face is too far from the weld to be joined by it")
FAULT(3630224, no_connected_faces, "No connected faces were found")
FAULT(3630233, pasted_id_exists, "Cannot paste into part with same ID.")
FAULT(3630241, not_as_approved, "The weld is defined by other values than when it was last approved")
// clang-format on
