// Sheets joined along edges that lie on each other.
#pragma once
#include "host/kernel/shape/sheet.h"

namespace KYR::Shape {
struct Sewn {
    std::vector<Faces> sheets; // turned as they were; without faces that closed up between their neighbours
    Handle(BRepTools_History) history;
};
// Bridges gaps up to the tolerance. Of three faces at one edge the third stays loose.
Sewn sew(const std::vector<Faces>& sheets, double tolerance);
// The first sheet and those that hang on it: places in the list. A sheet of several lumps brings all of them along.
std::vector<int> hanging_on_first(const std::vector<Faces>& sheets);
} // namespace KYR::Shape
