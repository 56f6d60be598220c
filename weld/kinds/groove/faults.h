// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// clang-format off
FAULT(3630034, groove_tops_opposed, "The two faces do not look to the same side; pick the top face of each plate, or reverse that of a sheet")
FAULT(3630035, no_groove_edges, "No edges of the two faces run beside each other; pick the top faces next to the joint, not the walls that face each other")
FAULT(3630036, groove_edges_unlike, "The edges of the two plates cannot be paired along the joint; pick those that are to be welded")
FAULT(3630037, groove_walls, "The walls of the groove cannot be laid along the joint; make the groove shallower or narrower")
FAULT(3630042, groove_end, "The weld cannot be cut off at its limits; move them, or taper its ends less")
FAULT(3630044, groove_corner, "The weld cannot be led round a corner of the joint; weld each side by itself")
FAULT(3630046, groove_not_flared, "The two faces form no flared groove; pick the rounded flanks, or choose a shape that is cut into the plates")
FAULT(3630047, curve_not_extended, "Cannot extend side wall curves")
FAULT(3630048, groove_contour, "The contour height does not fit the groove; keep it above zero and within its limit")
FAULT(3630051, groove_off_plate, "A wall of the groove does not reach the top face of its plate; make the groove narrower, or its root opening as wide as the gap")
FAULT(3630057, groove_not_read, "Could not read the groove weld feature parms")
FAULT(3630058, groove_without_width, "The groove has no width; give it a root opening above zero")
FAULT(3630059, groove_radius, "The groove radius does not fit; keep it above zero and below the penetration depth")
FAULT(3630060, root_penetration, "The root penetration cannot be less than zero")
FAULT(3630061, groove_angle, "The groove angle does not fit; keep it above zero and below its limit")
FAULT(3630063, sheet_to_prepare, "Cannot prepare edges of sheets.")
FAULT(3630071, groove_depth, "The penetration depth has to be above zero")
FAULT(3630072, negative_limit, "A weld cannot begin before its path or end behind it: a limit is negative")
FAULT(3630074, groove_segments, "An intermittent weld needs a whole number of segments, and no length or spacing below zero")
FAULT(3630089, no_groove_preview, "The weld cannot be shown with these faces and values")
FAULT(3630090, plate_not_prepared, "The groove cannot be cut into a plate; change its depth a little, or leave the edges unprepared")
FAULT(3630092, penetration_without_opening, "A root penetration needs a root opening; give one, or switch the penetration off")
FAULT(3630273, groove_below_plates, "The groove is deeper than its plates are thick; make it shallower")
FAULT(3630275, plate_below_groove, "The groove no longer goes right through its plates; make it deeper, or weld them again")
FAULT(3630279, groove_on_bevel, "The edges have a bevel already; set Edgetype to Prepared to fill that")
FAULT(3630282, groove_cuts_corner, "The groove cuts off the corner of its plates and hardly fills it; take a bevel groove")
FAULT(3630283, flare_opened, "The flared groove is filled less than before; make it deeper")
FAULT(3630292, root_in_gap, "The root opening of the groove is narrower than the gap between its plates; widen it")
// clang-format on
