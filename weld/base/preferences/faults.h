// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

FAULT(3630101, prefix_ends_in_number, "Prefix name cannot end in a number")
FAULT(3630161, range_reversed, "The lower limit of a range of identifiers must be below its upper limit")
FAULT(3630162, range_negative, "The limits of a range of identifiers cannot be negative")
FAULT(3630225, no_advisor_table, "CSV file not found according to customer defaults setting.")
