// What a groove weld takes out of one plate. The build of its body makes these, and applying the feature uses them up.
// In metres.
#pragma once
#include "host/math/math.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld::Groove {
struct Cut {
    BV_ENTITY_t plate;
    OwnedList cutters;
    std::vector<Point3> in_groove; // air afterwards
    std::vector<Point3> beside{};  // as it was
};
} // namespace KYR::Weld::Groove
