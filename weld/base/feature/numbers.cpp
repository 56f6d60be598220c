// Keeps the numbers of features in step with the parts.
#include "weld/base/feature/numbers.h"

namespace KYR::Weld {
const std::vector<int>& UsedNumbers::Of(tag_t part, int among) {
    OM::Set changed;
    for (const tag_t t : m_changes.take()) {
        OM::Object* o = OM::find(t);
        const tag_t top = o ? o->ask_top()->ask_tag() : t;
        const auto held = m_features.find(top);
        changed.insert(held == m_features.end() ? top : held->second);
    }
    for (const tag_t t : changed) Read(t);
    return m_numbers[{part, among}];
}

void UsedNumbers::Read(tag_t t) {
    if (const auto old = m_known.extract(t)) {
        const auto& [numbers, entry] = old.mapped();
        numbers->erase(std::ranges::lower_bound(*numbers, entry.number));
        for (const tag_t holder : entry.holders) m_features.erase(holder);
    }
    auto* f = OM::find_as<FEATURE_RECORD>(t);
    auto entry = f ? m_read(*f) : std::nullopt;
    if (!entry) return;
    std::vector<int>& numbers = m_numbers[{f->ask_part(), entry->among}];
    numbers.insert(std::ranges::upper_bound(numbers, entry->number), entry->number);
    for (const tag_t holder : entry->holders) m_features[holder] = t;
    m_known.emplace(t, Known{&numbers, std::move(*entry)});
}
} // namespace KYR::Weld
