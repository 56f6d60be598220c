// What only some kinds of weld say of how they are shown. Their parameters derive from these, beside their base.
#pragma once
#include "host/math/math.h"

namespace KYR::Weld {
struct MayBeFixed { // a weld that stays as it was built has another colour than one that follows its plates
    virtual bool FollowsPlates() const = 0;

  protected:
    ~MayBeFixed() = default;
};

struct HasSectionAtEnd { // the view that shows it suits a drawing best: the symbol ends on the border of that end
    virtual Point3 AskPlaceAtEnd() const = 0; // near it

  protected:
    ~HasSectionAtEnd() = default;
};

struct HasViewDirection { // a drawing looks along it; at other welds it looks onto their first face
    virtual Vector3 AskViewDirection() const = 0;

  protected:
    ~HasViewDirection() = default;
};
} // namespace KYR::Weld
