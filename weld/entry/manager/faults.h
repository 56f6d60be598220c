// The errors that the manager raises.
#pragma once
#include "host/system/fault_line.h"

FAULT(65, call_failed, "The call failed")
