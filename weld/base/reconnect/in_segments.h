// What an intermittent weld answers. On plates of another length a row with fixed distances has another number of
// segments, and that many only an edit lays.
#pragma once
#include "host/builder/jax_builder.h"

namespace KYR::Weld {
class InSegments {
  public:
    virtual void LayOutAnew() = 0; // all of its row, as an edit that changes nothing does

  protected:
    ~InSegments() = default;
};
template <class Builder> void EditUnchanged(FEATURE_RECORD& weld) {
    Builder* const builder = OM::Factory<Builder>::Create(nullptr, &weld);
    const std::shared_ptr<void> afterwards(nullptr, [builder](void*) { builder->Destroy(); });
    builder->Commit();
}
} // namespace KYR::Weld
