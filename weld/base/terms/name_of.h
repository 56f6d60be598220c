// The text that stands for a value of an enumeration, which counts from 0.
#pragma once
#include <cstddef>
#include <initializer_list>

namespace KYR::Weld {
const char* NameOf(auto value, std::initializer_list<const char*> names) { // null for a value without a name
    const auto i = static_cast<std::size_t>(value);
    return i < names.size() ? names.begin()[i] : nullptr;
}
} // namespace KYR::Weld
