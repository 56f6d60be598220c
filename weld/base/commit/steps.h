// The steps of a commit that follow once a weld feature exists, and what must hold before.
#pragma once
#include "weld/base/commit/placement.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/feature/links.h"

namespace KYR::Weld {
[[nodiscard]] int CheckInterpart(); // 3630213 unless features may refer to geometry of other parts
[[nodiscard]] int CheckTolerance(double distance_tolerance); // 674028 unless it is above zero

// Runs a commit, which raises what goes wrong. The codes of the module stay; any other becomes 3630022, with the cause
// in its text.
void WithModuleCodes(const std::function<void()>& commit);

// Runs the update and raises the code of the first of `made` that failed. Only where later steps need the result: the
// update at the end of every commit does the rest.
void Update(std::span<FEATURE_RECORD* const> made);

void WriteCount(FEATURE_RECORD& weld, int n); // "Number of Welds" on the feature and its body
} // namespace KYR::Weld
