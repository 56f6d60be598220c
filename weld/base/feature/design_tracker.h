// What a weld tells whoever keeps its design feature. The weld itself knows nothing of design features.
#pragma once
#include "host/weld/generic.h"

namespace KYR::Weld {
struct DesignTracker {
    virtual ~DesignTracker() = default;
    virtual void Built(FEATURE_RECORD&, const DesignMetaData&) const = 0;
    virtual void AlertsChanged(const FEATURE_RECORD&) const = 0;
    virtual void TakeAlong(const FEATURE_RECORD&, OM::Set& deleting) const = 0; // what goes with a weld

    static inline const DesignTracker* installed = nullptr; // once, when the module is loaded
};
} // namespace KYR::Weld
