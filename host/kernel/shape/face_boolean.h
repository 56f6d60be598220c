// Two sheets that cut each other.
#pragma once
#include "host/kernel/shape/sheet.h"

namespace KYR::Shape {
enum class Side { none, front, behind }; // of the other sheet's normals; none: keep nothing
enum class Cut { done, apart, undivided, nothing_left };

struct CutSheets {
    Cut outcome;
    Faces target, tool; // what was kept of each
    Handle(BRepTools_History) history;
};
// `apart`: the sheets do not meet. `undivided`: the cut does not part a face in two, so it has no side.
CutSheets cut_sheets(const Faces& target, Side keep_of_target, const Faces& tool, Side keep_of_tool, double tolerance);
// The nearest place of the sheet decides. None: the point lies level with it.
Side side_of_point(const gp_Pnt&, const Faces& sheet);
Side side_of_lump(const Faces& lump, const Faces& sheet); // which the sheet does not touch
} // namespace KYR::Shape
