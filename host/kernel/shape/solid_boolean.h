// Bodies united with solids, cut by them, and cut by open sheets.
#pragma once
#include "host/kernel/shape/face_boolean.h"

namespace KYR::Shape {
enum class Operation { unite, subtract, intersect };
struct Combined {
    Cut outcome;
    Changed result;
};
// The target is a solid, or a sheet that solids cut. Sheets united stay with all their pieces, in one shell.
Combined combine(const TopoDS_Shape& target, const std::vector<TopoDS_Shape>& tools, Operation, double tolerance);
// A solid keeps what lies on this side of an open sheet.
Combined cut_solid(const TopoDS_Shape& solid, const Faces& sheet, Side keep, double tolerance);
} // namespace KYR::Shape
