// What fills and surface welds answer. They rest on their panel alone, so no update tells them of plates that came,
// went or grew there.
#pragma once

namespace KYR::Weld {
class CoversPanel {
  public:
    virtual bool FitsItsPanel() = 0; // a new build would leave it as it is

  protected:
    ~CoversPanel() = default;
};
} // namespace KYR::Weld
