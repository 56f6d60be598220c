// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/plates/faults.h"

// Pairs each number with an identifier for use in code and a sentence for the user. The numbers
// 3630005 and 3630026 carry the same words, so only the number or the identifier tells which of
// the two was raised. A new entry goes where its number falls: 3630085 would stand between
// contour_too_small and spacing_too_small. Code that compares or stores a fault relies on its
// number, so that stays when the words change.
FAULT(671055, place_off_its_face, "The picked place is not on its face any more")
FAULT(3630005, faces_do_not_meet,
      "The two sets of faces do not meet each other; pick those beside the joint, or extend their edges")
FAULT(3630013, corner_failed, "The weld cannot be led round a corner")
FAULT(3630015, wrapping_plate, "The weld cannot be led round a plate that wraps round the joint")
FAULT(3630026, extended_faces_do_not_meet,
      "The two sets of faces do not meet each other; pick those beside the joint, or extend their edges")
FAULT(3630083, leg_too_small, "The leg or the throat of the weld is too small")
FAULT(3630084, contour_too_small, "The contour height is too small")
FAULT(3630086, spacing_too_small, "The spacing between the segments is too small")
FAULT(3630087, segments_too_short, "The segments of the weld are too short")
FAULT(3630208, ends_very_close, "The start and the end of the weld lie very close to each other")
FAULT(3630277, plates_gape, "The plates are too far apart below the weld")
FAULT(3630284, joint_has_changed, "The joint has another length than when the ends of the weld were set")
FAULT(3630287, is_welded_already, "The joint is welded already")
FAULT(3630289, thin_throat, "The throat is thinner than asked for in places")
FAULT(3630303, plates_sunk, "The plates run into each other below the weld; cut or move one of them")
