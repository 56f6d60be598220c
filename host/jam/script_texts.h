// Inside of host/jam: JavaScript that runs before each script.
#pragma once

namespace KYR::JAM {
extern const char* const list_functions; // sort and join of lists, in place of the interpreter's
extern const char* const helpers;        // functions of QVOpen, such as QVOpen.command
} // namespace KYR::JAM
