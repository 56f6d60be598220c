// Where a line meets faces. Its edges, which BV_BODY_pick_topols finds as well, take many times as long.
#pragma once
#include "host/kernel/measure.h"

std::vector<BV_pick> BV_BODY_pick_faces(BV_span bodies, const Point3& p, const Vector3& direction);
