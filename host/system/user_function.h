// User functions: a site's own code in a library, started through an entry `extern "C" int qdsta()`.
#pragma once
#include <string>

// What the entry answers; Fault::file_unusable when library or entry is not there. The library stays loaded, since
// the entry may have left handlers behind.
int RunUserFunction(const std::string& library, const char* entry = "qdsta");
