// What was measured of a solid and of its faces, for a copy of it that was written and read.
#pragma once
#include "host/kernel/entity.h"
#include <array>

using BV_measured = std::vector<std::array<double, 5>>;
BV_measured BV_BODY_ask_measured(BV_ENTITY_t solid);
void BV_BODY_keep_measured(BV_ENTITY_t copy, const BV_measured&);
