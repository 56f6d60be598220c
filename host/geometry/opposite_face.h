// The other side of a plate or a thin wall.
#pragma once
#include "host/kernel/entity.h"

// The face through which one leaves the solid who enters it square to this one. Null: there is none but itself.
BV_ENTITY_t SMD_ask_opposite_face(BV_ENTITY_t face);
