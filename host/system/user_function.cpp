// Loads a site's library and runs its entry.
#include "host/system/user_function.h"
#include "host/system/error.h"
#include <dlfcn.h>

int RunUserFunction(const std::string& library, const char* entry) {
    void* const loaded = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
    const auto run = reinterpret_cast<int (*)()>(loaded ? dlsym(loaded, entry) : nullptr);
    return run ? run() : Fault::file_unusable;
}
