// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

// clang-format off
FAULT(671664, nothing_to_sew, "There are no faces to sew")
FAULT(3630024, extension_failed, "The edges cannot be extended to the other plate")
// clang-format on
