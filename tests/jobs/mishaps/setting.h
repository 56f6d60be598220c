// Variables of the environment by which a developer tries more than the tests of every day.
#pragma once
#include <cstdlib>

inline int setting(const char* name, int preset) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : preset;
}
