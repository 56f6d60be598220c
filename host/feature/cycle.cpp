// Time stamps rise along the order of the features.
#include "host/feature/cycle.h"
#include "host/feature/order.h"
#include <algorithm>

// Finds the following feature by a binary search over time stamps, which relies on the part's
// order being sorted by them.
tag_t ES_cycle_frecs(tag_t part, tag_t before) {
    const auto stamp = [](tag_t t) { return KYR::OM::find(t)->time_stamp(); };
    if (before && !KYR::OM::find_as<FEATURE_RECORD>(before)) return 0;
    const std::vector<tag_t>& order = KYR::FeatureOrder::of(part);
    // In the stamps 2, 4, 7, the one after 4 is 7.
    const auto next = before ? std::ranges::upper_bound(order, stamp(before), {}, stamp) : order.begin();
    return next == order.end() ? 0 : *next;
}
