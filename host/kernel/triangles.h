// Inside of host/kernel and host/geometry: shapes as triangles.
#pragma once
#include "host/math/box_tree.h"
#include "host/math/triangle.h"
#include <TopoDS_Shape.hxx>

namespace KYR::Kernel {
// No farther off the faces than `error`; corners run anticlockwise, seen from outside. `face` counts the faces from 0.
std::vector<Triangle> triangles_of(const TopoDS_Shape&, double error);
BoxTree tree_of(const std::vector<Triangle>&);
} // namespace KYR::Kernel
