// Surface welds whose panel was made anew: they rest on that alone, and no plate beside it tells where they belong.
#pragma once
#include "host/feature/record.h"

namespace KYR::WeldJA {
// Takes the panel that lies there now, on the side that the weld was on. False: that lies farther away, which has to be
// accepted.
bool TakeOwnPanelAgain(FEATURE_RECORD& weld, bool accept_doubts);
} // namespace KYR::WeldJA
