// Inside of host/jam only: the statements of a script that stand in no other, for one that is too long to be compiled
// at once.
#pragma once
#include <set>
#include <string>
#include <vector>

namespace KYR::JAM {
struct Statements {
    explicit Statements(const std::string& source);

    // Either is as long as the source, with blanks in the place of the other: a function may be called above the line
    // that declares it.
    std::string functions, others;
    std::vector<std::size_t> starts; // where one may begin, and the end of the source
    std::set<std::string> variables; // declared outside of functions: they are there from the beginning
};
} // namespace KYR::JAM
