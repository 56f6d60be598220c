// From the record of a fill to its solid. The part of the fill must be the work part.
#pragma once
#include "weld/base/geometry/owned.h"
#include "weld/kinds/fill/record.h"

namespace KYR::Weld::Layer {
struct Built {
    Owned body;
    ScratchCurve centre_line; // of a strip, on its faces; null when its middle misses them
    bool lies_in_plate = false;
};
Built Build(const Weld_Fill_s&);
} // namespace KYR::Weld::Layer
