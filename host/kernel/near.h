// Whether bodies come near each other: far quicker than to ask how near.
#pragma once
#include "host/kernel/entity.h"

bool BV_TOPOL_are_near(BV_ENTITY_t body_face_or_edge, BV_ENTITY_t other, double reach); // metres
