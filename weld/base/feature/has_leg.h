// What a weld answers that has legs, also when it is sized by its throat.
#pragma once

namespace KYR::Weld {
class HasLeg {
  public:
    virtual double AskLeg() const = 0; // on its first plate, in the units of its part

  protected:
    ~HasLeg() = default;
};
} // namespace KYR::Weld
