// The directions in which tests build.
#pragma once
#include "host/math/math.h"

namespace test {
inline constexpr Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
}
