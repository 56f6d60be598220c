// A rounding between two sheets.
#pragma once
#include "host/kernel/shape/sheet.h"

namespace KYR::Shape {
// The sheets need not touch: they are extended until they meet. Empty: no such rounding fits between them.
Faces rounding_between(const Faces& a, const Faces& b, double radius, const gp_Pnt& near);
} // namespace KYR::Shape
