// What a weld tells whoever keeps its design feature. The weld itself knows nothing of design features.
#pragma once
#include "host/weld/generic.h"

namespace KYR::Weld {
struct DesignTracker {
    virtual ~DesignTracker() = default;
    virtual void Built(FEATURE_RECORD&, const DesignMetaData&) const = 0;
    virtual void AlertsChanged(const FEATURE_RECORD&) const = 0;
    virtual std::vector<tag_t> AskObjectsThatGoWith(const FEATURE_RECORD&) const = 0; // when the weld is deleted

    static inline const DesignTracker* installed = nullptr; // once, when the module is loaded
};
} // namespace KYR::Weld
