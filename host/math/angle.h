// The angle between two directions whose sense counts, as that of a path which turns back.
#pragma once
#include "host/math/math.h"

// DEGREES, 0 to 180. DFM_abs_angle_between_vecs is the one between lines, 0 to 90.
double VEC3_angle_with_sense(const Vector3&, const Vector3&);

// Both in the same unit. An angle that equals the limit is within it, wherever the part lies and rounding errors fall.
inline bool is_within(double angle, double limit) { return angle <= limit * (1 + 1e-5); }
