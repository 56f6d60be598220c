// Keeps the design features of welds up to date with what the welds tell of themselves.
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/design_tracker.h"

namespace KYR::Weld {
namespace {
const struct Tracker : DesignTracker {
    Tracker() { installed = this; }
    void Built(FEATURE_RECORD& weld, const DesignMetaData& data) const override {
        RefreshDesignFeature(CpdGetWeldFeatureObjects(weld), data, WhenNone::create);
    }
    void AlertsChanged(const FEATURE_RECORD& weld) const override { CpdNotifyDesignFeatureAlertUpdated(&weld); }
    void TakeAlong(const FEATURE_RECORD& weld, OM::Set& deleting) const override {
        TakeDesignObjectsAlong(weld, deleting);
    }
} tracker;
} // namespace
} // namespace KYR::Weld
