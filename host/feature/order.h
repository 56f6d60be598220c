// Inside of host/feature: the order of the features of a part.
#pragma once
#include "host/feature/record.h"

namespace KYR {
struct FeatureOrder {
    static const std::vector<tag_t>& of(tag_t part);
    static FEATURE_RECORD* current(tag_t part);
    static void make_current(FEATURE_RECORD&);
    static void enter(FEATURE_RECORD&); // behind the current feature, which it becomes
    // Copies of the features of another part, in their order; `behind` was the current feature before they came.
    static void take_in(std::span<FEATURE_RECORD* const>, FEATURE_RECORD* behind);
    static void leave(FEATURE_RECORD&); // the one before it becomes the current one
    static void move(const FEATURE_RECORD& before, std::span<FEATURE_RECORD* const> moved);
    static void forget(tag_t part); // the records changed without these functions

  private:
    static void arrange(const std::vector<tag_t>& order, std::size_t first, std::size_t count);
};
} // namespace KYR
