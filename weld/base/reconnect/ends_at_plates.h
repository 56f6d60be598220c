// What a weld answers that ends at further plates, and remembers them. One that was put into it later is nothing that
// it rests on, so it does not end there unasked.
#pragma once

namespace KYR::Weld {
class EndsAtPlates {
  public:
    virtual void LookAround() = 0; // the next build does, as the first one did

  protected:
    ~EndsAtPlates() = default;
};
} // namespace KYR::Weld
