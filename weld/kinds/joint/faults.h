// The errors and alerts of welding joints, in ascending order.
#pragma once
#include "host/part/faults.h"
#include "weld/base/terms/faults.h"

// Ties the number of each error or alert to a name for the code and to a text. The code uses the
// names: validate_nothrow returns bad_bevel_step as its result, where 0 stands for valid, so no
// entry may have the number 0. AddNotes passes bevel_gone, plate_cut_farther and
// bevel_does_not_fit along with wording of its own, which can name the thicknesses or cuts
// concerned. The limits in the text of bad_bevel_step are words only; the test is made by
// AreStepsValid, so whoever changes one must look at the other.
FAULT(3630131, no_joint_curve,
      "No curve can be made for the welding joint from what was picked, between its limits or by its kind of split")
FAULT(3630132, too_few_segments, "A joint is split into two segments at least")
FAULT(3630133, fillet_joint_incomplete, "The joint needs master edges, placement faces and target faces")
FAULT(3630134, butt_joint_incomplete, "The joint needs primary and secondary edges and faces")
FAULT(3630144, bad_bevel_step,
      "A bevel step needs an angle from -89 to 89 degrees and a thickness that is not negative")
FAULT(3630146, no_bodies_within_gap, "No two of the bodies lie within the maximum face gap of each other")
FAULT(3630148, no_joint_made, "There is no new joint to create")
FAULT(3630152, split_gives_one_piece, "The split does not divide the joint")
FAULT(3630153, no_bevel_handler, "A split at computed angles needs a handler that gives the bevel angles")
FAULT(3630165, plates_do_not_touch, "The plates of the joint do not touch each other")
FAULT(3630179, primary_edge_off_face, "A primary edge does not bound a primary face")
FAULT(3630180, secondary_edge_off_face, "A secondary edge does not bound a secondary face")
FAULT(3630200, joint_plates_missing, "A plate of the joint is gone, or its part cannot be loaded")
FAULT(3630203, split_piece_too_small, "A piece of the joint beside its limits is too small and was left out")
FAULT(3630242, bevel_depths_changed, "The bevel depths of the joint are others than when it was last approved")
FAULT(3630243, bevel_angles_changed, "The bevel angles of the joint are others than when it was last approved")
FAULT(3630246, fillet_sizes_changed, "The fillet sizes of the joint are others than when it was last approved")
FAULT(3630247, root_opening_changed, "The root opening of the joint is another than when it was last approved")
FAULT(3630261, design_feature_in_shown_element, "Cannot create DF when display part is DCE")
FAULT(3630263, joint_edges_not_one_chain, "The edges of the joint do not form one chain")
FAULT(3630271, joint_within_one_body, "Both sides of the joint lie on one body")
FAULT(3630280, bevel_does_not_fit, "The bevel of the joint is made for a plate of another thickness")
FAULT(3630288, bevel_gone, "A plate of the joint has lost the bevel that was cut for it")
FAULT(3630293, plate_cut_farther, "A plate of the joint is cut farther than that tells")
FAULT(3630307, site_gives_no_values, "The site's rules have no values for the plates of this joint")
FAULT(3630309, flush_elsewhere, "The plates of the joint are flush on their other side now")
FAULT(940110, change_not_allowed, "The change management does not allow this design element to be changed")
