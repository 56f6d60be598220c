// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Pairs each error number with a name and the text shown for it. Code elsewhere in the folder uses
// the names as Fault::name and passes the numbers on as plain ints, with 0 for success: as a
// return value of read_parms, as the code in a body result, or through ERROR_raise. Some callers
// give a text of their own with the number, as the checks of the transform builder do. Comments in
// conversion.h and transform.h quote 3630255, 3630256 and 3630268 by value, so they must change
// along with the entries here.
FAULT(671673, transform_without_weld, "The transform does not say which weld it copies")
FAULT(674037, parent_weld_missing, "The weld that this one copies, or what mirrors or moves it, is gone; it keeps the body that it had")
FAULT(3630181, side1_not_eligible, "Side 1 of a compound weld takes only fillet welds, and square, bevel and J groove welds with a flat top")
FAULT(3630182, side2_not_eligible, "Side 2 of a compound weld takes only fillet welds, and square, bevel and J groove welds with a flat top")
FAULT(3630183, no_compound_configuration, "These welds make no compound weld: it needs a fillet weld and another weld, and no side has two of a kind")
FAULT(3630184, no_shared_part, "The welds of a compound weld must join a common part")
FAULT(3630185, weld_on_both_sides, "A weld cannot be on both sides of a compound weld")
FAULT(3630186, same_compound, "Another compound weld has the same welds")
FAULT(3630187, same_compound_swapped, "Another compound weld has the same welds, with the sides exchanged")
FAULT(3630188, compound_shares_side, "Another compound weld has one of these sides")
FAULT(3630189, compound_shares_welds, "Another compound weld has some of these welds")
FAULT(3630199, user_defined_without_set, "The user-defined weld is in no feature set, and cannot be edited")
FAULT(3630255, copy_without_faces, "No connected faces were found for a side of the transformed weld")
FAULT(3630256, copy_joins_other_number, "The transformed weld joins another number of parts than the weld that it copies")
FAULT(3630260, work_part_no_subset, "Work part must be subset")
FAULT(3630262, parent_without_body, "The weld that this one copies has no body")
FAULT(3630268, nothing_to_convert_from, "Unable to convert the Weld Transform feature due to missing parent weld")
FAULT(3655004, standard_not_valid, "The weld standard in use has no compound welds")
