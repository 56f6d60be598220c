// How messages tell a place: as the listing does, without digits that nobody needs.
#pragma once
#include "host/math/math.h"
#include <fmt/format.h>

namespace KYR::Weld {
inline std::string TextOf(const Point3& p) {
    const auto rounded = [](double x) { return std::round(x * 1e3) / 1e3 + 0.; }; // and no "-0"
    return fmt::format("{} {} {}", rounded(p.x), rounded(p.y), rounded(p.z));
}
} // namespace KYR::Weld
