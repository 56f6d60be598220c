// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

FAULT(1750007, promotion_outside_displayed_part, "Bodies can be promoted only into the displayed part")
FAULT(3630062, promotions_not_allowed, "Bodies may not be promoted here: set the customer default Weld_GrooveDataLinkMethod to 1")
