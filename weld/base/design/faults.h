// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

FAULT(3630167, no_subset_for_weld, "No subset holds what the weld is made from")
