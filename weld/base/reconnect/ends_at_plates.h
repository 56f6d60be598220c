// What a weld answers that ends at further plates. One that was put into it is nothing that it rests on: no update
// tells the weld, and none ends it there unasked.
#pragma once

namespace KYR::Weld {
class Surroundings;

class EndsAtPlates {
  public:
    // From the next build on the weld ends at the plates that stand in it now. False: none does.
    virtual bool EndAnew(Surroundings&) = 0;

  protected:
    ~EndsAtPlates() = default;
};
} // namespace KYR::Weld
