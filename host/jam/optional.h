// A result or a field that may have no value: the place of a C caller then stays as it was, and a script reads null.
#pragma once
#include "host/jam/types.h"
#include <optional>

namespace KYR::JAM {
template <class T> struct As<std::optional<T>> : As<T> {
    static Value to(const std::optional<T>& v) { return v ? As<T>::to(*v) : Value{}; }
    static std::optional<T> from(const Value& v) { return v.index() ? std::optional<T>(As<T>::from(v)) : std::nullopt; }
};
} // namespace KYR::JAM
