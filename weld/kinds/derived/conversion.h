// Turns transform welds into welds of their own, which no longer need the welds that they copied.
#pragma once
#include "host/geometry/objects.h"

namespace KYR::Weld {
// Of features, their bodies or their design features; anything else is passed over. One that cannot be converted stays
// as it is, and a message says why. One that has lost its root ends the call with 3630268.
void ConvertTransformWelds(tag_span objects);
} // namespace KYR::Weld
