// The errors of this folder, in ascending order.
#pragma once
#include "host/system/faults.h"

FAULT(211, attribute_locked, "The attribute is locked")
FAULT(3630194, several_occurrences, "Multiple occurrences found.")
FAULT(3630207, no_port_data, "The routing port gives no place and diameter for a joint")
