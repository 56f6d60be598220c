// The errors of edge preparation, in ascending order.
#pragma once
#include "weld/kinds/joint/faults.h"

// Gives each failure of edge preparation a number, a short name and a message text. The methods in
// feature.cpp return such a name as an int, as FindJoint does with no_joint_to_prepare, and there
// 0 means success, so no entry may take that number. Not each entry stops a command:
// filled_bevel_gone is only logged on welds that outlive the joint whose bevels they fill. The
// numbers have gaps, so a new entry goes where its number falls.
FAULT(3630039, bevel_start_not_limited, "Cannot limit edge preparation to the starting location.")
FAULT(3630040, bevel_end_not_limited, "Cannot limit edge preparation to the ending location.")
FAULT(3630135, no_joint_to_prepare, "The curve belongs to no loaded welding joint whose edges can be prepared")
FAULT(3630136, no_curve_to_prepare, "The edge preparation has no curve to run along")
FAULT(3630137, several_bodies_to_prepare, "Only one body to prepare edges on is supported at this time.")
FAULT(3630138, joint_corners_unknown, "Could not determine if the joint curve has corners.")
FAULT(3630139, no_bevel_profile, "Cannot create profile shape from edge preparation parameters.")
FAULT(3630140, no_bevel_path, "Could not create sweep path from sample locations.")
FAULT(3630141, bevel_corner_not_limited, "Cannot limit edge preparation to the starting location.")
FAULT(3630142, bevel_not_cut, "The bevel cannot be cut into the plate")
FAULT(3630143, placement_not_offset, "Could not offset placement faces.")
FAULT(3630163, first_depths_wrong, "The depths of the first side do not add up to the thickness of its plate")
FAULT(3630164, second_depths_wrong, "The depths of the second side do not add up to the thickness of its plate")
FAULT(3630175, manufacturing_body_elsewhere, "Manufacturing Body found, but not in proper part.")
FAULT(3630270, side_without_steps, "A side of the joint has no bevel steps and was not prepared")
FAULT(3630294, filled_bevel_gone, "The joint whose bevels the weld fills was deleted")
