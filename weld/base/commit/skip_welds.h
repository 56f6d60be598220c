// Intermittent welds: how the segments that were there are used for those that an edit asks for.
#pragma once
#include "weld/base/characteristics/builder.h"
#include <algorithm>
#include <set>

namespace KYR::Weld {
struct SegmentPlan {
    struct Step {
        FEATURE_RECORD* member; // null: to be made
        int index;              // which segment it becomes
    };
    std::vector<Step> steps;
    std::vector<FEATURE_RECORD*> surplus; // to be deleted
};
// Each member keeps its place in the row, and with it what is written on it. `n`: the segments wanted, 0 for a
// continuous weld; `fills_row`: places without a member get a new one; `keep`: a member that must stay, or null;
// `place`: which segment a member has been.
template <class PlaceOf> SegmentPlan PlanSegments(const std::vector<FEATURE_RECORD*>& members, int n, bool fills_row,
                                                  const FEATURE_RECORD* keep, PlaceOf place) {
    const std::size_t want = n > 0 ? static_cast<std::size_t>(n) : 1;
    std::vector<FEATURE_RECORD*> staying = members;
    std::ranges::stable_sort(staying, {}, [&](FEATURE_RECORD* m) { return std::pair(m != keep, place(*m)); });
    if (staying.size() > want) staying.resize(want);

    std::set<int> free;
    for (std::size_t i = 0; i < want; ++i) free.insert(static_cast<int>(i));
    std::vector<FEATURE_RECORD*> moved; // their places are gone
    SegmentPlan plan;
    for (FEATURE_RECORD* m : members)
        if (!std::ranges::count(staying, m))
            plan.surplus.push_back(m);
        else if (free.erase(place(*m)))
            plan.steps.push_back({m, place(*m)});
        else
            moved.push_back(m);
    for (FEATURE_RECORD* m : moved) plan.steps.push_back({m, free.extract(free.begin()).value()});
    if (fills_row)
        for (const int i : free) plan.steps.push_back({nullptr, i});
    return plan;
}
// Of a weld in a design part of its own the data management would know one segment only: raises 3630022 for more.
void CheckMayHaveSegments(const FEATURE_RECORD& weld, int segments);
// Each weld of a set has collectors and sections of its own: every later segment gets copies in its record.
void CopyInputs(std::initializer_list<tag_t*> inputs);
// The set holds these links and welds from now on. What hangs on a surplus weld goes to the first one that stays.
void ReplaceSegments(FEATURE_RECORD& set, std::span<FEATURE_RECORD* const> links,
                     std::span<FEATURE_RECORD* const> welds, std::span<FEATURE_RECORD* const> surplus);
// Those that an edit has `added` get all that the others have, not only what was changed.
void WriteOnSegments(WeldJA::CharacteristicsBuilder&, std::span<FEATURE_RECORD* const> welds,
                     std::span<FEATURE_RECORD* const> added);
} // namespace KYR::Weld
