// Lines across the faces of a weld, by which it is told from the plates on the screen.
#pragma once
#include "host/om/object.h"

namespace KYR::Weld {
// Their distance follows from the size of the weld and the preferences; without one the body has none.
void HatchWeld(tag_t body, double weld_size);
void HatchWeld(tag_t body, double weld_size, double along, double at_ends); // in weld sizes from line to line
} // namespace KYR::Weld
