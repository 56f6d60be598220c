// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// Gives each failure of a bead its number, its name in code and its default text. Those raised
// with ERROR_raise stop the step that meets them, whereas bead_size_off_path and bead_interrupted
// are logged as diagnostics and the bead still gets its body. BeadPathBuilder::UpdatePath does not
// report no_bead_path, but leaves the path empty.
FAULT(720261, no_bead_design_feature, "Work part must be bead design feature type")
FAULT(3630004, several_sheets, "The faces give several separate sheets where one is needed")
FAULT(3630114, no_bead_path, "The bead has no path")
FAULT(3630116, bead_path_without_samples, "No place on the path of the bead can carry a profile")
FAULT(3630117, bead_sizes_out_of_order, "The sizes of a bead must follow each other along its path, each at a place of its own")
FAULT(3630119, bead_path_of_one_point, "The path of a bead needs curves, or at least two points")
FAULT(3630168, bead_path_along_normal, "The path of the bead runs along the normal of its faces")
FAULT(3630197, bead_path_used_up, "The start and the end leave nothing of a path of the bead")
FAULT(3630267, sketch_off_the_path, "The sketch does not stand across the path of the bead")
FAULT(3630290, bead_size_off_path, "A size of the bead lies beyond an end of its path, where the bead takes it")
FAULT(3630301, bead_interrupted, "The bead runs over a hole, or through a plate between its sheets")
