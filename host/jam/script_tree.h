// Inside of host/jam only: what a script finds under "QVOpen".
#pragma once
#include "host/jam/interpreter.h"

namespace KYR::JAM {
// The classes that exist now, with their members' functions and enumerations. False when memory ran out.
bool grow_tree(Interpreter&);
} // namespace KYR::JAM
