// An error that waits until somebody else raises it, with its text and the place where it came from.
#pragma once
#include "host/system/error.h"

namespace KYR::Error {
struct Cause {
    int code = 0; // 0: nothing went wrong
    std::string text{};
    std::source_location where{};
    std::string for_log{};
    [[noreturn]] void raise(const std::string& told_before = {}) const {
        throw Exception(code, told_before.empty() ? text : told_before + ": " + text, where, for_log);
    }
};
Cause InFlight(std::source_location where = std::source_location::current()); // only inside a catch block
} // namespace KYR::Error

template <class F> int ERROR_as_code(F&& f) { // 0, or what ERROR_acknowledge answers: for functions that others call
    try {
        f();
    } catch (...) { return ERROR_acknowledge(); }
    return 0;
}
