// What was measured of a solid and of its faces is kept, also for a copy of it that was written and read.
#pragma once
#include "host/kernel/entity.h"
#include <array>

using BV_measured = std::vector<std::array<double, 5>>;
BV_measured BV_BODY_ask_measured(BV_ENTITY_t solid);
void BV_BODY_keep_measured(BV_ENTITY_t copy, const BV_measured&);
double BV_BODY_ask_volume(BV_ENTITY_t solid); // without the areas of its faces, which take as long

// What takes long to find out of a face, until its body, or what is noted on that, changes.
double BV_FACE_ask_once(BV_ENTITY_t face, double (*find_out)(BV_ENTITY_t));
