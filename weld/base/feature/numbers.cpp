// Keeps the numbers of features in step with the parts.
#include "weld/base/feature/numbers.h"
#include "host/part/occurrence.h"
#include <algorithm>

namespace KYR::Weld {
// The reference stays valid while other parts are added, since a map does not move its entries,
// but its contents may change with the next call. Asking for an unknown part creates an empty
// list.
const std::vector<int>& UsedNumbers::Of(tag_t part, int among) {
    Refresh();
    return m_numbers[{among, part}];
}
std::vector<int> UsedNumbers::ShownIn(tag_t part, int among) { // few of its components have any
    Refresh();
    std::vector<int> all;
    // Keys are ordered by category and then by part, so the walk starts at the category's first
    // part and ends where the next category begins.
    for (auto i = m_numbers.lower_bound({among, 0}); i != m_numbers.end() && i->first.first == among; ++i) {
        const auto& [of_part, numbers] = *i;
        if (numbers.empty() || OCC_ask_part_occs_in_part(part, of_part.second).empty()) continue;
        const auto before = static_cast<std::ptrdiff_t>(all.size());
        std::ranges::copy(numbers, std::back_inserter(all));
        // Both runs are ascending, so merging suffices: 2, 5 and 3, 9 become 2, 3, 5, 9. Equal
        // numbers are all kept.
        std::inplace_merge(all.begin(), all.begin() + before, all.end());
    }
    return all;
}

void UsedNumbers::Refresh() {
    OM::Set changed;
    // A change may concern a piece of a feature, a holder or something deleted; each is traced to
    // its feature. All are collected before any is read, because Read alters m_features, which
    // this search uses. The set also saves reading a feature once per holder.
    for (const tag_t t : m_changes.take()) {
        OM::Object* o = OM::find(t);
        const tag_t top = o ? o->ask_top()->ask_tag() : t;
        const auto held = m_features.find(top);
        changed.insert(held == m_features.end() ? top : held->second);
    }
    for (const tag_t t : changed) Read(t);
}

void UsedNumbers::Read(tag_t t) {
    // The old entry must go first, through the stored list, because the feature may have been
    // deleted or changed its category. One occurrence is erased, so from 4, 7, 7 a 7 remains for
    // the other feature.
    if (const auto old = m_known.extract(t)) {
        const auto& [numbers, entry] = old.mapped();
        numbers->erase(std::ranges::lower_bound(*numbers, entry.number));
        for (const tag_t holder : entry.holders) m_features.erase(holder);
    }
    auto* f = OM::find_as<FEATURE_RECORD>(t);
    auto entry = f ? m_read(*f) : std::nullopt;
    if (!entry) return;
    std::vector<int>& numbers = m_numbers[{entry->among, f->ask_part()}];
    numbers.insert(std::ranges::upper_bound(numbers, entry->number), entry->number);
    for (const tag_t holder : entry->holders) m_features[holder] = t;
    // The pointer relies on entries of m_numbers never being erased. The holders must be recorded
    // before the entry is moved away here.
    m_known.emplace(t, Known{&numbers, std::move(*entry)});
}
} // namespace KYR::Weld
