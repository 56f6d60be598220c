// Tolerances in the units of the work part.
#include "host/geometry/tolerance.h"
#include "host/part/context.h"

PART_scale pxsfac() { return PART_ask_bv_scale_factors(CONTEXT_ask_work_part()); }
double TOLER_ask_distance_tol() { return pxsfac().tol(); }
