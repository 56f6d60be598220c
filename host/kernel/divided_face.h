// Inside of host/kernel: a face as triangles, many times quicker than the library makes them.
#pragma once
#include "host/math/triangle.h"
#include <TopoDS_Face.hxx>
#include <vector>

namespace KYR::Kernel {
inline constexpr double bend = 0.35; // at most, between two triangles
// No farther off than `error`, with the same corners as the face beside it has. None: its border has gaps, or crosses
// itself.
std::vector<Triangle> divided(const TopoDS_Face&, double error);
} // namespace KYR::Kernel
