// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/commit/faults.h"

// Gives each error or alert its number, the name by which code reaches it through Fault, and the
// text a user reads. The update logs some of them as diagnostics on the feature, such as
// connected_parts_unknown, while the checksums carry reference_point_moved and
// reference_point_gone as codes. AddNotes decodes the text of row_of_other_length and sets it
// before a colon and the two counts, so that text must read well without a full stop. A new entry
// goes where its number falls, as the list ascends, and its number and name must not be in use
// already.
FAULT(670060, source_is_no_point_mark, "Point marks can only be mirrored or translated from point marks")
FAULT(670333, zero_direction, "The direction has no length")
FAULT(670991, guide_section_without_curves, "What was picked for the guide gives no curve")
FAULT(671681, guide_section_empty, "The guide needs edges or curves")
FAULT(690007, no_spacing_of_marks, "The spacing has to be above zero")
FAULT(690009, no_y_direction,
      "Marks at points need points, a reference sheet, and a direction that does not run along its normal")
FAULT(3630195, no_location, "There is no location for a mark, or one of them has lost its guide or its point")
FAULT(3630201, connected_parts_unknown, "The connected parts of the weld are not known and have to be found")
FAULT(3630206, mirror_of_an_image, "A mark that is mirrored or translated cannot be mirrored")
FAULT(3630209, panel_not_found, "No face was found for one of the connected parts")
FAULT(3630210, sources_of_several_types, "The marks to mirror or translate must all be of one type")
FAULT(3630211, justification_without_kpc, "Only a key product characteristic can have a justification")
FAULT(3630212, several_controls,
      "A weld can have only one of process control, dimensional control and key product characteristic")
FAULT(3630229, guide_edge_guessed, "The edge of the guide has moved; the nearest one that runs the same way was taken")
FAULT(3630232, copy_into_own_part, "A mark cannot be copied into its own part, or into that of its source")
FAULT(3630253, closed_guide_has_no_ends, "A closed guide has no ends to be found")
FAULT(3630254, cannot_be_mapped,
      "A mark cannot be reused: it is of another type, joins other parts, is used twice, or other welds rest on it")
FAULT(3630258, reference_point_moved, "The point that the weld was made at has moved")
FAULT(3630259, reference_point_gone, "The point that the weld was made at is gone")
FAULT(3630264, mark_not_reused, "The mark was offered for reuse, but no location has taken it")
FAULT(3630297, no_strip, "The faces overlap in no strip between two sides that face each other")
FAULT(3630306, row_of_other_length, "The row of marks has become longer or shorter than it was laid out for")
FAULT(3802722, no_number_of_marks, "The number of points has to be above zero")
