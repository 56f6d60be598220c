// An axis of a point and a direction, which commands move about. It is never shown, and stays while somebody uses it.
#pragma once
#include "host/geometry/objects.h"

namespace KYR {
class AXIS : public POINT_AND_DIRECTION {
    OM_BEGIN(AXIS, POINT_AND_DIRECTION)
    OM_JOURNAL_CLASS("QVOpen.Axis")
    OM_PUBLIC
    ES_type entity_type() const override { return {330, 0}; }
    bool is_displayable() const override { return false; }
    bool is_auxiliary() const override { return true; }
};
} // namespace KYR

KYR::AXIS& AXIS_create(tag_t part, const Point3&, const Vector3&); // raises for a direction without length
