// "QVOpen.ICurve": what scripts measure on curves and edges; on those of a component as the assembly shows them.
#include "host/geometry/curve.h"
#include "host/jam/describe.h"

#define JA_PREFIX HOST_ICURVE
NAMED_CLASS(void, "QVOpen.ICurve", "QVOpen.IQVObject", 0, tag)
METHOD(GetLength, DIE_ADD_ask_arc_length, result("length"))
METHOD(GetStartPoint, ([](tag_t t) { return SWEEP_ask_ky_endpoints(t).start; }), result("point"))
METHOD(GetEndPoint, ([](tag_t t) { return SWEEP_ask_ky_endpoints(t).end; }), result("point"))
METHOD(GetPointAt, ([](tag_t t, double length) { return DIE_ADD_eval_at_arc_length(t, length).point; }), in("length"),
       result("point"))
