// A plain record as one member of a builder. Undo brings it back like any other member; no file and no copy of
// the builder holds it, and the tags in it do not count as references.
#pragma once
#include <string>
#include <string_view>

namespace KYR::OM {
template <class T> struct Unstored : T {
    void pack(std::string&) const {}
    void unpack(std::string_view&) {}
};
} // namespace KYR::OM
