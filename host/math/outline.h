// A flat outline with holes as triangles between its corners.
#pragma once
#include "host/math/math.h"
#include <array>
#include <span>
#include <vector>

namespace KYR::Math {
// In the plane z = 0, with the area on the left of each loop. Corners are counted through all of them, and those that
// lie close to each other are joined first. Empty: there is no outer loop, or they cross each other.
std::vector<std::array<int, 3>> divided(std::span<const std::vector<Point3>> loops);
} // namespace KYR::Math
