// What datums and planned points answer: they stay where they were put until somebody wants them on their plates.
#pragma once
#include "host/geometry/objects.h"

namespace KYR::Weld {
class MovesOntoPlates {
  public:
    // Faces, or edges of an opening, as the assembly shows them; none: those that it has. The caller works in the part
    // of the weld.
    virtual void MoveOnto(tag_span picked) = 0;

  protected:
    ~MovesOntoPlates() = default;
};
} // namespace KYR::Weld
