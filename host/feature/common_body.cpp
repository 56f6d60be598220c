// Copies of the two bodies are intersected.
#include "host/feature/common_body.h"
#include "host/kernel/modify.h"
#include "host/part/body.h"

// Makes a new body of what two others share, working on copies because the boolean changes its
// target and uses up its tool.
OM_REGISTER(KYR::META_PARMS, 0, KYR::OM::parameters, "host", 1)

KYR::BodyResult KYR::META_PARMS::CreateBody(FEATURE_RECORD&, BuildMode) {
    const BV_ENTITY_t target = PX_ask_ptag_of_ky_eid(m_target.tag), tool = PX_ask_ptag_of_ky_eid(m_tool.tag);
    if (target == BV_ENTITY_null || tool == BV_ENTITY_null) return {Fault::inputs_give_nothing};
    const BV_ENTITY_t common = BV_ENTITY_copy(target), used_up = BV_ENTITY_copy(tool);
    BV_BODY_boolean_2(common, used_up, {BV_intersect});
    // Without an overlap no target is left, which is reported as a failure.
    if (!BV_ENTITY_is(common)) return {Fault::inputs_give_nothing};
    return {0, common};
}
