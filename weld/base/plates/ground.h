// Where the plates of a weld were, for a weld whose own faces do not lie on them.
#pragma once
#include "weld/base/geometry/owned.h"

namespace KYR::Weld {
class KnowsItsGround {
  public:
    // For each plate a sheet that looks at it, in metres, in the space of the weld's part. None: only its faces tell.
    virtual OwnedList AskGround() const = 0;

  protected:
    ~KnowsItsGround() = default;
};
} // namespace KYR::Weld
