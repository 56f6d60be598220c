// Lines drawn on faces, and faces divided along them.
#pragma once
#include "host/kernel/shape/sheet.h"
#include <optional>

namespace KYR::Shape {
struct Imprinted {
    Faces pieces;
    Edges lines; // of the pieces: all that lie on the lines given
    Handle(BRepTools_History) history;
};
// `to_border`: lines that end inside the sheet are continued until they divide it.
Imprinted imprint(const Faces& sheet, const Edges& lines, bool to_border, double tolerance);

struct ImprintedBoth {
    Faces pieces, others;
    Edges lines;
    Handle(BRepTools_History) history;
};
ImprintedBoth imprint_each_other(const Faces& sheet, const Faces& other, bool to_border, double tolerance);

// The lines that edges throw on the sheet: along a direction, or square to the surface. Only the nearest places count.
Edges projected(const Edges&, const Faces& sheet, const std::optional<gp_Dir>& along, double tolerance);
Edges section(const TopoDS_Shape& a, const TopoDS_Shape& b, double tolerance);
} // namespace KYR::Shape
