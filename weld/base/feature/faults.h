// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// clang-format off
FAULT(720220, part_in_several_subsets, "The part lies in several subsets; make one of its uses the work part")
FAULT(875007, unfitting_members, "The members of the feature set do not fit each other")
FAULT(875009, no_list, "There is no list")
FAULT(875010, before_the_list, "The index of a list entry is negative")
FAULT(875011, behind_the_list, "The list has no entry with this index")
FAULT(875023, face_without_feature, "The face belongs to no feature")
FAULT(875287, measurement_failed, "Measurement failed.")
FAULT(3065084, part_numbers_too_long, "The numbers of the connected parts are longer than an attribute can be")
FAULT(3630272, course_deleted, "The curves or points that the weld followed were deleted; it stays as it was until others are picked")
// clang-format on
