// How exactly real models are drawn, whose plates are meant to touch, to end together, or to run beside each other.
#pragma once
#include "host/math/math.h"

namespace KYR::Weld {
inline constexpr double misfit = 0.25e-3; // in metres: by which they miss each other, or run into each other
inline constexpr double askew = 0.1 * degrees;
} // namespace KYR::Weld
