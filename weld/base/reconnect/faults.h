// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// clang-format off
FAULT(1750007, promotion_outside_displayed_part, "Bodies can be promoted only into the displayed part")
// clang-format on
