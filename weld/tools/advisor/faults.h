// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/plates/faults.h"

// clang-format off
FAULT(3630225, no_advisor_table, "CSV file not found according to customer defaults setting.")
// clang-format on
