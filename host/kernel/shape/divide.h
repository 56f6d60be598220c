// Sheets divided by each other, or along lines.
#pragma once
#include "host/kernel/shape/sheet.h"
#include <array>

namespace KYR::Shape {
struct Divided {
    std::array<Faces, 2> pieces;
    TopTools_MapOfShape cut;     // edges that both sheets have
    TopTools_MapOfShape borders; // these, and their continuations
    Handle(BRepTools_History) history;
};
// Where a cut ends inside a sheet, it is continued there when `to_border` says so.
Divided divided(const Faces& a, const Faces& b, std::array<bool, 2> to_border, double tolerance);

Edges edges_in(const TopTools_MapOfShape&, const Faces&); // those that the faces have, as they use them

struct DividedByLines {
    Faces pieces;
    Edges lines; // of the pieces: all that lie on the lines given
    Handle(BRepTools_History) history;
};
// `to_border`: lines that end inside the sheet are continued until they divide it.
DividedByLines divided_by_lines(const Faces&, const Edges& lines, bool to_border, double tolerance);
} // namespace KYR::Shape
