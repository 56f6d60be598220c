// Values of a weld whose formula names a measurement.
#pragma once
#include "weld/base/terms/formula.h"

namespace KYR::Weld {
// A formula that is nothing but the name of a measurement becomes its present value, in its expression too.
void DropMeasurement(Formula&);

namespace Utils {
bool IsMeasureExpression(const EXP_expression*); // false for null
}
} // namespace KYR::Weld
