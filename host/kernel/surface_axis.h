// The axis of a round face.
#pragma once
#include "host/kernel/curve.h"

std::optional<BV_line> BV_FACE_ask_axis(BV_ENTITY_t face); // of a cylinder or a cone; nothing for other faces
