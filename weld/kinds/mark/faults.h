// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// clang-format off
FAULT(3630201, connected_parts_unknown, "The connected parts of the weld are not known and have to be found")
FAULT(3630232, copy_into_own_part, "A mark cannot be copied into its own part, or into that of its source")
FAULT(3630235, off_its_faces, "The weld does not lie on its faces any more")
FAULT(3630258, reference_point_moved, "The point that the weld was made at has moved")
FAULT(3630259, reference_point_gone, "The point that the weld was made at is gone")
// clang-format on
