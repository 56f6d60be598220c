// The errors of this folder, in ascending order.
#pragma once
#include "host/system/faults.h"

// clang-format off
FAULT(211, attribute_locked, "The attribute is locked")
// clang-format on
