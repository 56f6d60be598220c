// What fills and surface welds answer. They rest on their panel alone, so no update tells them of plates that came,
// went or grew there.
#pragma once
#include "host/math/math.h"
#include <array>
#include <optional>

namespace KYR::Weld {
class CoversPanel {
  public:
    virtual bool FitsItsPanel() = 0; // a new build would leave it as it is
    // From a place on the panel to one above it, as it was built last: a thin one may have moved to its other side.
    virtual std::optional<std::array<Point3, 2>> AskWayOut() const { return {}; }

  protected:
    ~CoversPanel() = default;
};
} // namespace KYR::Weld
