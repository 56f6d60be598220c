// Memory that exported C functions hand to their callers, and that the callers free.
#pragma once
#include <cstdlib>
#include <cstring>
#include <new>
#include <string>

inline void* SM_alloc(std::size_t bytes) {
    if (void* p = std::malloc(bytes ? bytes : 1)) return p;
    throw std::bad_alloc();
}
inline void SM_free(void* p) { std::free(p); }
inline char* SM_string_copy(const std::string& s) {
    return static_cast<char*>(std::memcpy(SM_alloc(s.size() + 1), s.c_str(), s.size() + 1));
}
