// How welds are laid out along their path.
#pragma once
#include <vector>

namespace KYR::Weld {
// A row of equal welds with equal gaps. Two of the three values are given.
struct SkipInput {
    double start = 0, end = 0; // kept free
    double spacing = 0, length = 0;
    int number = 0;
    enum Derived { Length, Spacing, Number } derived = Length;
    double tol = 0;
    bool closed = false; // the path
    bool direct = false; // on a closed path the row lies between `end` before the closing point and `start` behind it
};
struct SkipSegment {
    double start, end;   // from the start of the path, and from its end
    bool across = false; // it runs across the closing point: it begins `end` before that and ends `start` behind it
};
struct SkipLayout {
    double spacing, length;
    int number; // of the row; the last weld is left out when there is no room for it
    std::vector<SkipSegment> segments;
};
// Raises 3630011 when there is no room, and 3630091 for a direct row without length.
SkipLayout LayOutSkipWelds(const SkipInput&, double path_length);
[[noreturn]] void RefuseSkipWelds(int code, double path_length, double start, double end); // says what room there is
} // namespace KYR::Weld
