// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/design/faults.h"

FAULT(674028, no_tolerance, "The distance tolerance must be above zero")
FAULT(3630020, collector_not_copied, "Could not copy the collector.")
FAULT(3630166, no_unique_name, "Unique name not found")
FAULT(3885010, design_feature_outside_subset, "Design Feature can only be created in subsets")
