// Lines that edges throw on faces, and those in which faces meet.
#pragma once
#include "host/kernel/shape/sheet.h"
#include <optional>

namespace KYR::Shape {
// The lines that edges throw on the sheet: along a direction, or square to the surface. Only the nearest places count.
Edges projected(const Edges&, const Faces& sheet, const std::optional<gp_Dir>& along, double tolerance);
Edges section(const TopoDS_Shape& a, const TopoDS_Shape& b, double tolerance);
} // namespace KYR::Shape
