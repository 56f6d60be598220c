// The inner build of B-curves.
#pragma once
#include "host/kernel/curve.h"

// A copy whose knots are stretched evenly onto the interval; of a periodic curve a plain copy.
BV_ENTITY_t BV_BCURVE_with_knots_within(BV_ENTITY_t bcurve, BV_interval);
