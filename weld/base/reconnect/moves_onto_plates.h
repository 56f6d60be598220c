// What datums and planned points answer: they stay where they were put until somebody wants them on their plates.
#pragma once
#include "host/geometry/objects.h"

namespace KYR::Weld {
class MovesOntoPlates {
  public:
    virtual void MoveOnto(tag_span picked) = 0; // faces, or edges of an opening, as the assembly shows them

  protected:
    ~MovesOntoPlates() = default;
};
} // namespace KYR::Weld
