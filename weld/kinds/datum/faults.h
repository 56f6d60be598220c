// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Ties the numbers and texts of errors to names that the code returns as Fault:: values, with 0
// meaning success. AdjustAxisLocation returns snapping_leaning_axis without moving the datum, and
// InitializeCenterPoint does the same with boundary_without_normal. By contrast,
// neither_hole_nor_slot comes back after the pin has been moved, so a caller must not take each
// code as a sign that nothing changed.
FAULT(630018, no_root_part, "No part is displayed")
FAULT(671793, pattern_does_not_match, "The edit must leave one section with as many points as the pattern has; delete it and make a new one")
FAULT(875005, list_is_empty, "The list is empty")
FAULT(875030, projection_without_parents, "The curve or the face of a projection is gone")
FAULT(875164, not_in_the_list, "The object is not in the list")
FAULT(1915001, source_not_loaded, "The part that holds the source of the link cannot be loaded")
FAULT(3630112, section_not_joined, "The section through the flange is not one curve")
FAULT(3630113, section_without_hem, "The section has no hem that is folded back at the path")
FAULT(3630115, no_patterns, "No Patterns exist for the path curves.")
FAULT(3630155, neither_hole_nor_slot, "The boundary is neither a hole nor a slot: the pin was put into the middle of its box")
FAULT(3630156, boundary_without_normal, "The boundary of the pin does not lie in a plane")
FAULT(3630157, plane_along_axis, "The normal of the section plane must lean at least 5 degrees from the direction of the datum")
FAULT(3630158, snapping_leaning_axis, "A datum snaps to the grid only when its direction is X, Y or Z")
FAULT(3630159, datum_on_several_parts, "The faces or edges of a datum must lie in one component")
