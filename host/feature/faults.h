// The errors of this folder, in ascending order.
#pragma once
#include "host/system/faults.h"

FAULT(212, cannot_be_moved, "The feature cannot be moved")
FAULT(213, cannot_be_copied, "The feature cannot be copied")
FAULT(214, cannot_be_cut, "The feature cannot be cut")
FAULT(670849, not_paintable, "The feature cannot take the settings of the other one")
