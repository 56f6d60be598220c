// The functions that a site has registered for the customer exits, from scripts or from C.
#pragma once
#include "host/jam/callback.h"
#include "weld/base/exits/exits.h"

namespace KYR::Weld {
// Keeps a copy, which is called behind those added before. Ids count from 0 for each exit and never return. Null, as a
// journal has it, registers nothing and gives -1.
int AddExitHandler(WeldExit, const QVOpen::BaseCallback*);
void RemoveExitHandler(WeldExit, int id); // an unknown id is no error; with the last one the exit is unregistered
} // namespace KYR::Weld
