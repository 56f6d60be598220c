// For the parameters of a feature that is no weld, but has a kind when users pick it.
// KindOf asks this before it asks a weld.
#pragma once

namespace KYR::Weld {
class CountedKind {
  public:
    virtual int CountsAs() const = 0;

  protected:
    ~CountedKind() = default;
};
} // namespace KYR::Weld
