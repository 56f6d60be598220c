// Intermittent welds: how the segments that were there are used for those that an edit asks for.
#pragma once
#include "weld/base/characteristics/builder.h"

namespace KYR::Weld {
struct SegmentPlan {
    struct Step {
        FEATURE_RECORD* member; // null: to be made
        int index;              // which segment it becomes
    };
    std::vector<Step> steps;
    std::vector<FEATURE_RECORD*> surplus; // to be deleted
};
// n: the segments wanted, 0 for a continuous weld; before: how many there were; keep: a member that must stay, or null.
// An unchanged number leaves each member the segment that `index` answers for it, unless all are to be made anew.
template <class IndexOf> SegmentPlan PlanSegments(std::vector<FEATURE_RECORD*> members, int n, int before,
                                                  bool recreate, const FEATURE_RECORD* keep, IndexOf index) {
    const std::size_t want = n > 0 ? static_cast<std::size_t>(n) : 1;
    for (std::size_t i = want; i < members.size(); ++i)
        if (members[i] == keep) std::swap(members[i], members[want - 1]);
    recreate = recreate || n != before;

    SegmentPlan plan;
    const std::size_t steps = recreate ? want : std::min(want, members.size());
    for (std::size_t i = 0; i < steps; ++i) {
        FEATURE_RECORD* m = i < members.size() ? members[i] : nullptr;
        plan.steps.push_back({m, m && !recreate ? index(*m) : static_cast<int>(i)});
    }
    if (steps < members.size())
        plan.surplus.assign(members.begin() + static_cast<std::ptrdiff_t>(steps), members.end());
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
