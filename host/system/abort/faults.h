// The errors of this folder.
#pragma once
#include "host/system/fault_line.h"

FAULT(210, user_abort, "Stopped by the user")
