// Sheets that grow at their boundary.
#pragma once
#include "host/kernel/shape/sheet.h"
#include <array>
#include <optional>

namespace KYR::Shape {
// Each face goes on over the boundary edges given, along its own surface and by this distance. Neighbouring edges go on
// straight; two edges of the selection meet in a mitre. The grown face and edges take the place of the old ones.
Changed extended(const Faces& sheet, const Edges& at, double distance);

// How far two sheets must be extended at these edges to meet in a corner, and how far one to reach another that stays
// as it is. Empty: they never do.
struct Growth {
    Faces sheet;
    Edges at; // none: the sheet stays
};
std::optional<std::array<double, 2>> extension_to_meet(const Growth&, const Growth&, double longest = 2);
} // namespace KYR::Shape
