// The axis of a round face, and how tightly any face bends.
#pragma once
#include "host/kernel/curve.h"

std::optional<BV_line> BV_FACE_ask_axis(BV_ENTITY_t face); // of a cylinder or a cone; nothing for other faces
double BV_FACE_ask_tightest_radius(BV_ENTITY_t face, const Point3& near); // endless where it is flat
