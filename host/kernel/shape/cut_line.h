// Lines along which a sheet is cut.
#pragma once
#include "host/kernel/shape/sheet.h"

namespace KYR::Shape {
// A web is often shorter than the plate on which it stands; then the line where they meet ends inside the plate and
// divides nothing. These edges carry such lines on, straight along the sheet and across its inner edges, to the border
// or to another line.
struct Continuation {
    Edges added;                  // new edges that lie on the faces
    TopTools_MapOfShape existing; // inner edges of the sheet along which the line goes on
};
Continuation continued(const Faces& pieces, const TopTools_MapOfShape& line, double tolerance);
} // namespace KYR::Shape
