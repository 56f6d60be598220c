// How messages tell places and sizes: without digits that nobody needs.
#pragma once
#include "host/math/math.h"
#include <fmt/format.h>

namespace KYR::Weld {
inline std::string TextOf(const Point3& p) {
    const auto rounded = [](double x) { return std::round(x * 1e3) / 1e3 + 0.; }; // and no "-0"
    return fmt::format("{} {} {}", rounded(p.x), rounded(p.y), rounded(p.z));
}
// Of the largest size that fits: never above it but for a hair, and with as few digits as `play` below it allows.
inline std::string TextOfMost(double size, double play) {
    constexpr int most = 4;
    constexpr double hair = 1e-5;
    const double reached = size * (1 + hair), first = std::floor(std::log10(reached));
    for (int digits = 1;; ++digits) {
        const double unit = std::pow(10, first + 1 - digits), below = std::floor(reached / unit) * unit;
        if (digits == most || below >= size - play) return fmt::format("{:.6g}", below);
    }
}
} // namespace KYR::Weld
