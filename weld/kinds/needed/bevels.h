// A plate that was modelled with a bevel stands on another one: a groove weld fills what is open below it.
#pragma once
#include "weld/kinds/needed/plate.h"
#include "weld/kinds/needed/plate_pairs.h"

namespace KYR::Weld::Needed {
// Takes the corners below bevels of the first plate from those of the pair: a fillet would lie in their root. Over a
// broken edge it reaches up to the side of the plate.
void LeaveBevelsToGrooves(PlatePair&, const Plate&, const Plate& other, const Fit&);
} // namespace KYR::Weld::Needed
