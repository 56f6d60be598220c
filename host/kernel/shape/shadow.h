// What a viewer sees of a body.
#pragma once
#include "host/kernel/shape/divide.h"

namespace KYR::Shape {
struct Seen {
    DividedByLines divided; // where faces begin to hide others
    Faces in_sight;
};
Seen seen_along(const Faces&, const gp_Dir& view, double tolerance);
} // namespace KYR::Shape
