// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Each row ties an error number to the identifier that code uses through Fault and to a message
// for the user. The rows ascend by number, so a new one belongs in its numeric place and not
// simply at the end. The number 630041 is also written out in a message in entities.cpp, and the
// comments of entities.h quote several others; a changed number has to be changed there too.
FAULT(630041, part_not_loaded, "The part of the object is not loaded")
FAULT(641097, body_without_feature, "The body belongs to no feature")
FAULT(720220, part_in_several_subsets, "The part lies in several subsets; make one of its uses the work part")
FAULT(875007, unfitting_members, "The members of the feature set do not fit each other")
FAULT(875009, no_list, "There is no list")
FAULT(875010, before_the_list, "The index of a list entry is negative")
FAULT(875011, behind_the_list, "The list has no entry with this index")
FAULT(875023, face_without_feature, "The face belongs to no feature")
FAULT(875028, not_a_face, "The object is no face")
FAULT(875031, not_an_edge, "The object is no edge")
FAULT(875032, not_a_body, "The object is no body")
FAULT(875233, no_source_feature, "The object is no feature, or has been cut off from what it was made from")
FAULT(875253, body_has_no_features, "The body has no features")
FAULT(875287, measurement_failed, "Measurement failed.")
FAULT(875288, face_asleep, "The face does not exist at present")
FAULT(3065084, part_numbers_too_long, "The numbers of the connected parts are longer than an attribute can be")
FAULT(3630272, course_deleted, "The curves or points that the weld followed were deleted; it stays as it was until others are picked")
