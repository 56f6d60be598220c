// What a weld answers when a mirrored or translated copy of it is to become a weld of its own.
#pragma once
#include "host/feature/parms.h"

namespace KYR::Weld {
class Carry;

class Carriable { // all welds that can be copied so derive from it too
  public:
    virtual FEATURE_PARMS& Carried(Carry&) = 0; // new parameters that give the body of the copy

  protected:
    ~Carriable() = default;
};
} // namespace KYR::Weld
