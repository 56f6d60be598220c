// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

FAULT(670178, section_without_curves, "The section has no curves")
FAULT(670458, cannot_sew, "The sheets cannot be sewn into one")
FAULT(671385, body_along_path_failed, "The body along the path cannot be made")
FAULT(671664, nothing_to_sew, "There are no faces to sew")
FAULT(1005322, spline_without_points, "Unable to create THRU SPLINE")
FAULT(3630024, extension_failed, "The edges cannot be extended to the other plate")
