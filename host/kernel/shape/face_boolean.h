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
// Of a lump that the sheet does not touch: its nearest place decides. None: it lies level with the sheet.
Side side_of_lump(const Faces& lump, const Faces& sheet);
} // namespace KYR::Shape
