// The table from the inputs of a feature to its outputs.
#include "host/feature/track_table.h"

// Keeps the pairs in two lists of equal length, where a shared index joins a source to its target;
// Set replaces both lists, and AskTargets walks them side by side.
OM_REGISTER(KYR::TRACK_label_table, 0, 0, "host", 1)

namespace KYR {
void TRACK_label_table::Set(std::span<const Entry> entries) {
    std::vector<OM::Tag> sources, targets;
    for (const Entry& e : entries) {
        sources.emplace_back(e.source);
        targets.emplace_back(e.target);
    }
    set(m_sources, std::move(sources));
    set(m_targets, std::move(targets));
}
std::vector<tag_t> TRACK_label_table::AskTargets(tag_t source) const {
    std::vector<tag_t> targets;
    // One source may stand in several pairs, so the walk goes on after a match.
    for (std::size_t i = 0; i < m_sources.size(); ++i)
        if (tag_t{m_sources[i]} == source && OM::find(m_targets[i])) targets.push_back(m_targets[i]);
    return targets;
}
} // namespace KYR
