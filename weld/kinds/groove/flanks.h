// The flanks of a flared groove, such as two round bars side by side, end at its bottom: where they touch or cross each
// other, or else come nearest, seen from the side that is filled.
#pragma once
#include "weld/kinds/groove/level_stretch.h"
#include "weld/kinds/groove/record.h"

namespace KYR::Weld::Groove {
// Members of real models run into each other by hundredths, and lie a little askew. Where their flanks cross, the
// bottom of the groove would lie millimetres higher: one is moved to run beside the other, as it is meant to.
void LayFlanksAsMeant(std::array<Side, 2>&);

bool IsFlatSecond(const std::array<Side, 2>&); // beside a round one. What follows wants a plate before its bar
struct FlareLine {
    std::deque<Station> stations; // from one end to the other
    Station within;               // where there is room for the groove
    bool is_level;                // the flanks may go on at its ends, with less room
};
// Bars side by side have a groove on either side. The first pick tells which is meant; one that lies right on the
// bottom, or behind it, tells nothing. Then the upper groove is taken, or the only one beside the second pick. Raises
// 3630046, and 3630029 with the depth that fits.
FlareLine FindFlareLine(const Flanks&, const std::array<Side, 2>&, const GWELD_appl_data_s&);
// Both help points move into the groove, and both flanks are cut off at its bottom, unless they end there already.
void EndFlanksAtBottom(std::array<Side, 2>&, const GWELD_appl_data_s&);
} // namespace KYR::Weld::Groove
