// What only a few kinds of feature have to say. Their parameters derive from these, beside their base.
#pragma once
#include "host/feature/record.h"
#include <optional>

namespace KYR {
struct ActsWhileSuppressed { // is called in place of its build
    virtual void UpdateSuppressed(FEATURE_RECORD&) = 0;

  protected:
    ~ActsWhileSuppressed() = default;
};

struct ActsOnFailure { // is told that an update has failed, once what that did was taken back
    virtual void BuildFailed(FEATURE_RECORD&) = 0;

  protected:
    ~ActsOnFailure() = default;
};

struct FollowsAnotherPart {                    // which may have changed while it was not open
    virtual bool HasLostItsReason() const = 0; // what it was made for has gone from there, and so it goes as well
    // That it is built by, beside geometry. None: that part is not open.
    virtual std::optional<std::vector<double>> AskValuesThere() const = 0;

  protected:
    ~FollowsAnotherPart() = default;
};

struct HasProxyObjects {                       // what stands for the feature when a window highlights or picks it
    using Filter = std::function<bool(tag_t)>; // empty: takes all
    virtual std::vector<tag_t> AskProxyObjects(const Filter& = {}) const = 0;

  protected:
    ~HasProxyObjects() = default;
};
} // namespace KYR
